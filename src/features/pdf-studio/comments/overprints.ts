import type { PDFDocument } from '@cantoo/pdf-lib';
import { transformBox } from '#core/matrix';
import { numberAt, numbersAt, textAt } from '#engines/pdf/objects';
import { v2u } from '#engines/pdf/page-frame';
import type { Overprint } from '../document/comment';
import { annotationsOf, HIDDEN_FLAG } from './read';

/** These let the page show through, or, as a sticky note does, lie over the markups on screen too. */
const HARMLESS = new Set(['Link', 'Popup', 'Text', 'Highlight', 'Underline', 'StrikeOut', 'Squiggly']);
/** Mere strokes, unless they have an interior colour. */
const OUTLINES = new Set(['Square', 'Circle', 'Polygon', 'PolyLine', 'Line', 'Ink']);

export const readOverprints = (writer: PDFDocument): Overprint[] =>
  annotationsOf(writer).flatMap(({ page, dict }) => {
    const subtype = textAt(dict, 'Subtype');
    if (HARMLESS.has(subtype) || numberAt(dict, 'F') & HIDDEN_FLAG) return [];
    const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbersAt(dict, 'Rect');
    // An invisible signature is a field without an area.
    if (minX === maxX || minY === maxY) return [];
    const box = transformBox(v2u(writer.getPage(page)).toShown, { minX, minY, maxX, maxY });
    return { page, box, opaque: !OUTLINES.has(subtype) || numbersAt(dict, 'IC').length > 0 };
  });
