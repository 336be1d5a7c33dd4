/** Tells when the rows of a page are not to be trusted, in a row of its own that stays open when all are approved. */
import { SLOTS } from '#core/slots';
import { shareOfInkIn } from '#engines/raster';
import { isScan, lieApart, lieAskew } from '../../alignment/scanned-pages';
import { editableContent } from '../../slots/document';
import { type Finder, isByPixels, type PagePair } from './finder';
import { wholeSheetRegion } from './rows';

const MISPLACED = 'The two scans do not lie on each other. Align them, or approve this row by itself.';
/** A scan's lines are softer and paler than drawn ones: much hangs together in one row, and fine lines can be missed. */
const ONE_SCAN = 'Only one revision is a scan, which can hide small changes.';
const OUT_OF_ORDER =
  'These two pages hardly match, and one revision has more of them. Put them in one order in PDF Studio, or approve this row by itself.';
/** Of the ink: the edges of a frame or a board that lies a little askew hang together. */
const ASKEW_SHARE = 0.25;

function doubtOn(pair: PagePair): [doubt: string, remedy?: string] | undefined {
  const { A, B } = pair.layout;
  if (!A || !B || !isByPixels(pair)) return undefined;
  const scans = SLOTS.filter((slot) => isScan(pair, slot));
  // A sheet that came or went in between has all behind it compared with their neighbours.
  if (scans.length === 0)
    return A.document.numPages !== B.document.numPages && lieApart(pair) ? [OUT_OF_ORDER] : undefined;
  if (scans.length === 1) {
    return [ONE_SCAN, `${B.pose.onto ? 'Look' : 'Align it, look'} over the sheet, and approve this row by itself.`];
  }
  const [largest] = pair.regions.toSorted((p, q) => q.w * q.h - p.w * p.h);
  const isAskew = !B.pose.onto && largest !== undefined && shareOfInkIn(pair, largest) > ASKEW_SHARE;
  return isAskew || lieAskew(pair) ? [MISPLACED] : undefined;
}

export const findDoubts: Finder = (pair, found) => {
  const doubt = doubtOn(pair);
  if (!doubt) return undefined;
  const notice = doubt.join(' ');
  // Whoever has looked over the sheet has to do so again once a drawing on it was edited.
  const content = editableContent(SLOTS.map((slot) => pair.layout[slot]?.document));
  const fingerprint = [doubt[0], content].filter(Boolean).join(' ');
  const row = { ...wholeSheetRegion(notice, pair), fingerprint, standsAlone: true };
  return { notice, rows: [row, ...found] };
};
