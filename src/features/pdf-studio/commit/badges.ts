import type { PDFDocument } from '@cantoo/pdf-lib';
import { boxesOverlap, boxToRect, type Rect, rectToBox } from '#core/geometry';
import { readBadges, writeBadges } from '#engines/pdf/badges';
import { authorName } from '../annotations/author';
import { badgeOf } from '../annotations/badges';
import { type Ann, hasPinNote } from '../annotations/types';
import { writePlaceNote } from '../comments/write';
import { PIN_COLOUR } from '../paint/badges';
import { paintedBox } from '../paint/paint-shape';
import type { Surroundings } from '../paint/painter';

/** What a badge states leaves the file along with the badge. */
export const isRedacted = (reach: Rect, list: readonly Ann[]): boolean =>
  list.some((ann) => ann.t === 'redact' && boxesOverlap(rectToBox(reach), rectToBox(ann)));

/** Keeps what the badges among the records say, once these have been drawn into the page. */
export function keepWords(writer: PDFDocument, index: number, list: readonly Ann[], surroundings: Surroundings): void {
  const page = writer.getPage(index);
  const drawn = list.flatMap((ann) => {
    const badge = badgeOf(ann);
    const reach = boxToRect(paintedBox(ann, surroundings));
    return badge && !isRedacted(reach, list) ? { ann, badge: { ...badge, reach } } : [];
  });
  if (drawn.length > 0) writeBadges(page, [...readBadges(page), ...drawn.map(({ badge }) => badge)]);
  for (const { ann, badge } of drawn) {
    if (!hasPinNote(ann)) continue;
    const { text, author = authorName(), color = PIN_COLOUR } = ann;
    writePlaceNote(writer, index, badge.place, { author, text: `Pin #${badge.number}: ${text}`, color });
  }
}
