/*
 * Places the marks that need a single press: pins, tally badges, balloons and stamps.
 * `oneClickTool` wraps each placing function, drops the repeat press of a double-click and runs
 * the rest through `perform`; pending points are not used. Pins and badges are placed at once,
 * while balloons and stamps wait for other work first and so note their page before the wait.
 * Pins, balloons and stamps are handed to `placeAnnotation`, whereas a badge goes into the tally
 * and pushes its own undo step.
 */
import type { Point } from '#core/geometry';
import { counted } from '#core/text';
import { STAMP_SIZE, type StampType } from '#engines/measure';
import { CMP, CompareHistory, reviewedCount, tracked } from '#features/compare';
import { safeGet } from '#platform/storage';
import { perform } from '#ui/commands';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { pageFingerprint } from '../fingerprint';
import { askForBalloon, balloonText, characteristicAt } from '../notes/balloon';
import { BALLOON_COLOR } from '../paint/markups';
import { followRefit, placeAnnotation, presentPlace } from '../records/edits';
import { notePlaced } from '../records/placed';
import { shownDpi, shownPageNumber } from '../sheet';
import { QV_MEASURE } from '../state';
import { setActiveTool } from './selection';
import type { MarkupTool } from './tool';

const BALLOON_SIZE = 24;

/** A double-click places one mark. */
const oneClickTool = (place: (point: Point) => unknown): MarkupTool => ({
  // `void` makes the press answer undefined, so no drag follows, and the placing function is not
  // awaited here.
  press: (point, isRepeat) => void (isRepeat || perform(() => place(point), 'The tool')),
});

function placePin({ x, y }: Point): void {
  const { pinSize: size, nextPinNum: pinNum, strokeColor: color, opacity } = QV_MEASURE;
  placeAnnotation('Place pin marker', { kind: 'pin', x, y, size, pinNum, color, opacity, label: `Pin #${pinNum}` });
  // Raised only after the record is placed. The label, the record and the toast all use the
  // `pinNum` read at the top.
  QV_MEASURE.nextPinNum++;
  showToast(`Placed Inspection Pin #${pinNum} (${size}px).`);
}

export const pinTool = oneClickTool(placePin);

/**
 * The default label is worked out at the call, before `addItem` runs, so it shows `nextNum` as it
 * stood before this badge.
 */
export function placeBadge({ x, y }: Point, label = `BOM Item #${QV_MEASURE.tally.nextNum}`): void {
  const { tally } = QV_MEASURE;
  // Pushed before the tally changes, so that the step holds the state without the new badge.
  CompareHistory.push('Add BOM badge');
  const badge = tally.addItem(x, y, shownPageNumber(), label, shownDpi());
  QV_MEASURE.uncommittedTallies.push(badge.id);
  notePlaced(badge);
  followRefit();
  showToast(`Placed Inspection Badge #${badge.number} at (${Math.round(x)}, ${Math.round(y)}).`);
}

export const tallyTool = oneClickTool(placeBadge);

async function placeBalloon({ x, y }: Point): Promise<void> {
  const { faiManager } = QV_MEASURE;
  // Read before the first await. The user may turn the page during the search or the dialog, and
  // the balloon must stay on the page that was clicked.
  const place = presentPlace();
  const { page } = place;
  const proposal = await tracked(whileBusy(() => characteristicAt({ x, y })));
  const answer = await askForBalloon(faiManager.nextBalloon, proposal, 'Place FAI Balloon');
  // Dismissing the dialog ends here, before `addBalloon`, so nothing has been added to
  // `faiManager`.
  if (!answer) return;
  const { charNo, requirement } = faiManager.addBalloon(x, y, page, answer.requirement, answer.zone);
  const look = { size: BALLOON_SIZE, color: BALLOON_COLOR };
  placeAnnotation('Place FAI balloon', {
    ...place,
    kind: 'fai',
    x,
    y,
    charNo,
    ...look,
    ...balloonText(charNo, answer),
  });
  showToast(`Placed AS9102 FAI Balloon #${charNo}${requirement && ` (${requirement})`}.`);
}

export const balloonTool = oneClickTool(placeBalloon);

/** An APPROVED stamp approves no difference of its sheet. */
function describeOpenDifferences(stampType: StampType): string {
  // Counted only for APPROVED while a comparison is present: 12 regions with 9 reviewed leave 3.
  // In other cases the count is 0 and the reminder is empty.
  const open = stampType === 'APPROVED' && CMP.cur ? CMP.cur.regions.length - reviewedCount(CMP.cur) : 0;
  return open > 0 ? ` The sheet still has ${counted(open, 'difference')} that nobody has approved.` : '';
}

/** Stamps the page that is on screen now, even if another is by the time its fingerprint is known. */
export async function placeStamp(centre: Point, stampType: StampType): Promise<void> {
  const reminder = describeOpenDifferences(stampType);
  // Properties are evaluated in order, so the page and the time are read before the await in
  // `docHash`. Moving `docHash` above them would let a later page slip in. `x` and `y` are shifted
  // by half the stamp size to centre it on the press.
  placeAnnotation(`Stamp ${stampType}`, {
    ...presentPlace(),
    kind: 'stamp',
    x: centre.x - STAMP_SIZE.width / 2,
    y: centre.y - STAMP_SIZE.height / 2,
    stampType,
    reviewer: safeGet('author') || 'Lead Engineer',
    placedAt: Date.now(),
    docHash: await tracked(pageFingerprint()),
  });
  showToast(`Stamped [${stampType}] with SHA-256 verification hash.${reminder}`);
}

/**
 * The tool turns itself off before stamping, so each choice of the stamp tool gives one stamp.
 */
export const stampTool = oneClickTool((point) => {
  setActiveTool(null);
  return placeStamp(point, QV_MEASURE.stampType);
});
