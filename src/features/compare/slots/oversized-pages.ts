import { PDFDict, PDFName, PDFNumber, type PDFObject, PDFStream } from '@cantoo/pdf-lib';
import { loadPdf } from '#engines/pdf/load-save';

function sideOf(image: PDFDict, name: string): number {
  const value = image.lookup(PDFName.of(name));
  return value instanceof PDFNumber ? value.asNumber() : 0;
}

/** Looks through forms and patterns, which have resources of their own. */
function holdsOversizedImage(resources: PDFObject | undefined, cap: number, seen: Set<PDFObject>): boolean {
  if (!(resources instanceof PDFDict) || seen.has(resources)) return false;
  seen.add(resources);
  return ['XObject', 'Pattern'].some((kind) => {
    const group = resources.lookup(PDFName.of(kind));
    if (!(group instanceof PDFDict)) return false;
    return group.keys().some((key) => {
      const stream = group.lookup(key);
      if (!(stream instanceof PDFStream)) return false;
      const pixels = sideOf(stream.dict, 'Width') * sideOf(stream.dict, 'Height');
      return pixels > cap || holdsOversizedImage(stream.dict.lookup(PDFName.of('Resources')), cap, seen);
    });
  });
}

/** The numbers of the pages whose resources hold an image of more than `cap` pixels. */
export async function pagesWithOversizedImages(
  bytes: Uint8Array,
  password: string | undefined,
  cap: number,
): Promise<Set<number>> {
  const pages = (await loadPdf(bytes, password)).getPages();
  return new Set(
    pages.flatMap(({ node }, index) => (holdsOversizedImage(node.Resources(), cap, new Set()) ? [index + 1] : [])),
  );
}
