/*
 * Masks the text of one page's changed lines where a blacked-out area touches them. Words of both
 * revisions are first placed on the laid-out sheet, so that they share the coordinates of the
 * areas.
 */
import { multiply } from '#core/matrix';
import { SLOTS, type Slot } from '#core/slots';
import { type LineChange, placeWords, type TextLine } from '#engines/raster';
import { presentJob } from '../analysis/job';
import { layOutSheet } from '../analysis/sheet-layout';
import { userToPage } from '../slots/document';
import { REDACTED, redactedBoxesOn, touchesAny } from './findings';

/** A line that a redaction touches still counts as changed, but none of its words are given. */
export async function withoutRedactedLines(
  changes: LineChange[],
  n: number,
  lines: Record<Slot, TextLine[]>,
): Promise<LineChange[]> {
  const layout = await layOutSheet(presentJob(n));
  const areas = redactedBoxesOn({ ...layout, n });
  if (areas.length === 0) return changes;
  const covered = SLOTS.flatMap((slot) => {
    const placed = layout[slot];
    if (!placed) return [];
    const toSheet = multiply(placed.toSheet, userToPage(placed.page));
    return lines[slot].filter(({ runs }) => placeWords(runs, toSheet).some(({ run }) => touchesAny(areas, run)));
  });
  // Changes are matched by text, not by position, so a change with the same wording elsewhere on
  // the page is masked too.
  const secrets = new Set(covered.map(({ text }) => text));
  return changes.map((change) => (secrets.has(change.text) ? { ...change, text: REDACTED } : change));
}
