import type { NamedBytes } from '#bridge/native';
import { isDxfName } from '#core/file-kinds';
import { withoutExtension } from '#core/file-names';
import { DXFParser, drawnPointsPerInch } from '#engines/dxf';
import { notShownNotice } from '#features/dxf-workbench';
import { hasPdfSignature, imageBytesToPDF, isImageName } from '#platform/image-pdf';

/** Such a file becomes a PDF on the way in, and is never saved over. */
export const isConvertedKind = (name: string): boolean => isDxfName(name) || isImageName(name);

const pdfNameFor = (name: string): string => `${withoutExtension(name)}.pdf`;

interface ConvertedFile extends NamedBytes {
  /** What the PDF does not show of a drawing; empty when it shows all. */
  caveat?: string;
  /** The scale of a drawing's page. */
  calPtsPerInch?: number;
}

export async function drawingAsPdf(
  { name, bytes }: NamedBytes,
  sheet?: Parameters<DXFParser['toVectorPDFBytes']>[0],
): Promise<ConvertedFile> {
  const drawing = new DXFParser(bytes).parse();
  return {
    name: pdfNameFor(name),
    bytes: await drawing.toVectorPDFBytes(sheet),
    caveat: notShownNotice(drawing),
    calPtsPerInch: drawnPointsPerInch(drawing, sheet),
  };
}

/**
 * The file as a PDF. The recent list knows a converted file under its PDF name and its original path,
 * so the path counts too, unless the bytes already are a PDF.
 */
export async function asPdf({ name, bytes }: NamedBytes, path?: string | null): Promise<ConvertedFile> {
  const source = isConvertedKind(name) ? name : (path ?? '');
  if (isDxfName(source) && !hasPdfSignature(bytes)) return drawingAsPdf({ name, bytes });
  if (isImageName(source)) return { name: pdfNameFor(name), bytes: await imageBytesToPDF(bytes, source) };
  return { name, bytes };
}
