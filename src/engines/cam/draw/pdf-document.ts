/*
 * Turns page requests into the bytes of one PDF. For each page the operators are generated first,
 * and pads too long to repeat inline come back through a callback, which registers them as form
 * objects. The page's resources are built after that, since they must name the forms that the
 * operators run.
 */
import { PDFDocument, PDFName, type PDFRef, StandardFonts } from '@cantoo/pdf-lib';
import { encodeUtf8 } from '#core/text';
import { FAINT_STROKE, pageOperators, TITLE_FONT } from './pdf-page';
import type { PageRequest, PdfSettings } from './pdf-request';

/**
 * Applied as `CA`, which in PDF affects strokes and leaves fills opaque.
 */
const EXTENTS_OPACITY = 0.35;
/** A form is clipped to its box; this one holds any pad that shows on a page. */
const FORM_BOX = [-10_000, -10_000, 10_000, 10_000];

/** Nothing is compressed: the document goes straight to the renderer. */
export async function writeLayerPdf(pages: readonly PageRequest[], settings: PdfSettings): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.HelveticaBold);
  const { context } = pdf;
  for (const request of pages) {
    // Names start again at `Pad0` on each page, because each page has resources of its own.
    const forms: Record<string, PDFRef> = {};
    const operators = pageOperators(request, settings, (pad) => {
      const name = `Pad${Object.keys(forms).length}`;
      const form = { Type: 'XObject', Subtype: 'Form', BBox: FORM_BOX };
      forms[name] = context.register(context.stream(encodeUtf8(pad), form));
      return `/${name} Do`;
    });
    const { node } = pdf.addPage([settings.sheet.width, settings.sheet.height]);
    const resources = {
      Font: { [TITLE_FONT]: font.ref },
      ExtGState: { [FAINT_STROKE]: { CA: EXTENTS_OPACITY } },
      XObject: forms,
    };
    node.set(PDFName.Resources, context.obj(resources));
    node.set(PDFName.Contents, context.register(context.stream(encodeUtf8(operators))));
  }
  return pdf.save();
}
