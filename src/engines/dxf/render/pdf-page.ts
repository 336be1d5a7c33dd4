import { PDFDocument, PDFName, StandardFonts } from '@cantoo/pdf-lib';
import type { Size } from '#core/geometry';
import { PDFSurface } from './pdf-surface';
import { FONT_NAME, PDFTextSetter } from './pdf-text';

/** A document of one page, `size` in points, showing what `paint` draws. Load this module only when it is needed. */
export async function writePDFPage(size: Size, paint: (surface: PDFSurface) => void): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const textSetter = new PDFTextSetter(font);
  const surface = new PDFSurface(textSetter);
  paint(surface);

  const { node } = pdf.addPage([size.width, size.height]);
  node.setFontDictionary(PDFName.of(FONT_NAME), font.ref);
  for (const { name, pngBytes } of textSetter.sprites.values()) {
    node.setXObject(PDFName.of(name), (await pdf.embedPng(pngBytes)).ref);
  }
  node.addContentStream(pdf.context.register(pdf.context.flateStream(surface.content)));
  return pdf.save();
}
