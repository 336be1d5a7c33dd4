/** Reads annotations from the file itself: the renderer tells too little of them, not even which stamp a stamp is. */
import { PDFArray, PDFDict, PDFNumber, type PDFObject, PDFRawStream, PDFStream } from '@cantoo/pdf-lib';
import { boxOfPoints } from '#core/geometry';
import { fnv1a } from '#core/hash';
import { fixed } from '#core/numbers';
import { loadPdf } from '#engines/pdf/load-save';
import { dictAt, dictsAt, numbersAt, textAt, textOf, valueAt } from '#engines/pdf/objects';
import { streamBytes } from '#engines/pdf/page-content';
import type { SlotAnnotation } from './document';

const FLAG = { invisible: 1, hidden: 2, print: 4, noView: 32 };
const OFF_SCREEN = FLAG.invisible | FLAG.hidden | FLAG.noView;

/** What an annotation says besides its picture. Its author, dates and identifiers change with a mere save. */
const MESSAGE_KEYS = ['Contents', 'RC', 'State', 'OverlayText', 'FS', 'Sound', 'OC'];
/** What a viewer makes its picture from. */
const LOOK_KEYS = [
  ...['AP', 'AS', 'Name', 'Sy', 'MK', 'DA', 'DS', 'Q', 'Rotate', 'C', 'IC', 'CA', 'BS', 'Border', 'BE', 'RD'],
  ...['L', 'LE', 'LL', 'LLE', 'Cap', 'CL', 'Vertices', 'InkList', 'Path', 'QuadPoints'],
];
/** How an object is stored, and its ways back to the rest of the file. */
const BOOKKEEPING =
  /^(?:Length|Filter|DecodeParms|DL|Type|Params|Parent|P|PieceInfo|Metadata|LastModified|StructParents?)$/;
const TEXT_MARKUP = ['Highlight', 'Underline', 'Squiggly', 'StrikeOut'];
/** Where those have their shape that the renderer draws also when they bring no picture. */
const SHAPE_KEYS: Record<string, string> = {
  Line: 'L',
  PolyLine: 'Vertices',
  Polygon: 'Vertices',
  Ink: 'InkList',
  ...Object.fromEntries(TEXT_MARKUP.map((subtype) => [subtype, 'QuadPoints'])),
};
const DECIMALS = 2;

type Digest = (value: PDFObject | undefined) => string;

function contentOf(stream: PDFRawStream): Uint8Array {
  try {
    return streamBytes(stream);
  } catch {
    // A picture's own encoding, which a save leaves as it is.
    return stream.contents;
  }
}

/** Equal for objects that hold the same, however they are numbered, ordered and compressed. */
function createDigest(layersOff: readonly PDFDict[]): Digest {
  const known = new Map<PDFObject, string>();

  function spelledOut(value: PDFObject): string {
    if (value instanceof PDFNumber) return fixed(value.asNumber(), DECIMALS);
    if (value instanceof PDFArray) return `[${value.asArray().map((_, index) => digest(value.lookup(index)))}]`;
    if (value instanceof PDFRawStream) return `${digest(value.dict)}${fnv1a(contentOf(value))}`;
    if (!(value instanceof PDFDict)) return textOf(value) || String(value);
    const keys = value.keys().map(textOf);
    const entries = keys.flatMap((key) => (BOOKKEEPING.test(key) ? [] : `${key}=${digest(valueAt(value, key))}`));
    return `${fnv1a(entries.sort().join())}${layersOff.includes(value) ? ' off' : ''}`;
  }

  function digest(value: PDFObject | undefined): string {
    if (!value) return '';
    if (!known.has(value)) {
      // Ends a circle of references.
      known.set(value, '');
      known.set(value, spelledOut(value));
    }
    return known.get(value) ?? '';
  }
  return digest;
}

/** A link without a border marks nothing, and a pop-up is only the window of another annotation. */
function isMark(annotation: PDFDict): boolean {
  const subtype = textAt(annotation, 'Subtype');
  if (subtype !== 'Link') return subtype !== 'Popup';
  return (borderWidth(annotation) ?? 0) > 0;
}

function borderWidth(annotation: PDFDict): number | undefined {
  const style = dictAt(annotation, 'BS');
  const width = valueAt(style, 'W');
  return width instanceof PDFNumber ? width.asNumber() : (numbersAt(annotation, 'Border').at(2) ?? (style && 1));
}

function hasPicture(annotation: PDFDict, subtype: string, flags: number): boolean {
  if (flags & OFF_SCREEN || (TEXT_MARKUP.includes(subtype) && !valueAt(annotation, 'QuadPoints'))) return false;
  const normal = valueAt(dictAt(annotation, 'AP'), 'N');
  const appearance = normal instanceof PDFDict ? valueAt(normal, textAt(annotation, 'AS')) : normal;
  // CAD programs put an empty frame over lettering that is drawn in strokes, to make it searchable.
  return appearance instanceof PDFStream || (subtype === 'Square' && borderWidth(annotation) === 0);
}

function isDrawnByShape(annotation: PDFDict, subtype: string, flags: number): boolean {
  if (flags & OFF_SCREEN) return false;
  if (subtype !== 'Square' && subtype !== 'Circle') return Boolean(valueAt(annotation, SHAPE_KEYS[subtype] ?? ''));
  return (borderWidth(annotation) ?? 0) > 0 || numbersAt(annotation, 'IC').length > 0;
}

/** A form field's value may stand with the field, of which the annotation is one place on a page. */
function fieldValue(annotation: PDFDict): PDFObject | undefined {
  const value = valueAt(annotation, 'V') ?? valueAt(dictAt(annotation, 'Parent'), 'V');
  // A signature leads on to the whole file.
  return value instanceof PDFDict ? valueAt(value, 'Name') : value;
}

function readAnnotation(annotation: PDFDict, digest: Digest): SlotAnnotation {
  const subtype = textAt(annotation, 'Subtype');
  const written = valueAt(annotation, 'F');
  const flags = written instanceof PDFNumber ? written.asNumber() & (OFF_SCREEN | FLAG.print) : 0;
  const pictured = hasPicture(annotation, subtype, flags);
  const keys = pictured ? MESSAGE_KEYS : [...MESSAGE_KEYS, ...LOOK_KEYS];
  const value = fieldValue(annotation);
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbersAt(annotation, 'Rect');
  const name = subtype === 'Stamp' && !pictured ? valueAt(annotation, 'Name') : undefined;
  return {
    subtype,
    box: boxOfPoints([
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]),
    text: [name, valueAt(annotation, 'Contents'), value].map(textOf).filter(Boolean).join(' '),
    isDrawn: pictured || isDrawnByShape(annotation, subtype, flags),
    content: JSON.stringify([subtype, flags, digest(value), keys.map((key) => digest(valueAt(annotation, key)))]),
  };
}

/** Answers the annotations of any page. */
export async function annotationReader(
  bytes: Uint8Array,
  password: string | undefined,
): Promise<(pageNumber: number) => SlotAnnotation[]> {
  const document = await loadPdf(bytes, password);
  const digest = createDigest(dictsAt(dictAt(dictAt(document.catalog, 'OCProperties'), 'D'), 'OFF'));
  const pages = document.getPages();
  return (pageNumber) =>
    dictsAt(pages[pageNumber - 1].node, 'Annots')
      .filter(isMark)
      .map((annotation) => readAnnotation(annotation, digest));
}
