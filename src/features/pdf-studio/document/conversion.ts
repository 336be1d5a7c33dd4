import type { NamedBytes } from '#bridge/native';
import { isDxfName } from '#core/file-kinds';
import { withoutExtension } from '#core/file-names';
import { dxfBytesToPDF } from '#engines/dxf';
import { imageBytesToPDF, isImageName } from '#platform/image-pdf';

/** Such a file becomes a PDF on the way in, and is never saved over. */
export const isConvertedKind = (name: string): boolean => isDxfName(name) || isImageName(name);

export const pdfNameFor = (name: string): string => `${withoutExtension(name)}.pdf`;

/**
 * The file as a PDF. The recent list knows a converted file under its PDF name and its original path,
 * so the path counts too; both converters pass bytes that already are a PDF.
 */
export async function asPdf({ name, bytes }: NamedBytes, path?: string | null): Promise<NamedBytes> {
  const source = isConvertedKind(name) ? name : (path ?? '');
  if (isDxfName(source)) return { name: pdfNameFor(name), bytes: await dxfBytesToPDF(bytes) };
  if (isImageName(source)) return { name: pdfNameFor(name), bytes: await imageBytesToPDF(bytes, source) };
  return { name, bytes };
}
