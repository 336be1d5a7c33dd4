/** What decides the results besides the pixel settings. A report that left it out would certify more than it says. */
import { fixed, MM_PER_INCH } from '#core/numbers';
import { SLOTS, type Slot } from '#core/slots';
import { slotPose } from '../alignment/pose';
import { describeScannedPage } from '../alignment/scanned-pages';
import { compareParams, INITIAL_PARAMS } from '../params';
import { sheetSessions } from '../slots/sessions';
import { CMP } from '../state';

function describePose(slot: Slot): string[] {
  const { deg, mirrorX, mirrorY, rot, dx, dy } = slotPose(slot);
  const steps = [
    deg !== 0 && `turned ${deg}°`,
    mirrorX && 'mirrored left to right',
    mirrorY && 'mirrored top to bottom',
    rot !== 0 && `skewed ${rot}°`,
    (dx !== 0 || dy !== 0) && `shifted (${dx}, ${dy}) px at ${Math.round(compareParams.nudgeDpi)} dpi`,
  ].filter(Boolean);
  return steps.length > 0 ? [`Rev ${slot} ${steps.join(', ')}`] : [];
}

/** How Rev B was moved on one page; empty where it lies as its file has it. */
export const describeShift = (n: number): string =>
  CMP.ownPlaces[n] ? describeScannedPage(n) : describePose('B').join('');

/** Empty while both revisions lie as their files have them. */
export const describeAlignment = (): string[] => [
  ...SLOTS.flatMap(describePose),
  ...Object.keys(CMP.ownPlaces).map((n) => `Page ${n}: ${describeScannedPage(Number(n))}`),
];

export const describeSessionSettings = (): string[] =>
  sheetSessions.all().flatMap((session) => session.describeSettings());

/** A sheet that came or went in between has all behind it compared with their neighbours. */
export function describePageCounts(): string[] {
  const [a = 0, b = 0] = SLOTS.map((slot) => CMP[slot]?.numPages);
  return a > 0 && b > 0 && a !== b ? [`Pages compared by number: Rev A has ${a}, Rev B has ${b}`] : [];
}

/** Empty for a slot that is named after its one file. */
export function describeComparedFiles(slot: Slot): string[] {
  const files = sheetSessions.all().flatMap((session) => session.comparedFiles?.(slot) ?? []);
  return files.length > 1 ? files : [];
}

/** In words and in sizes on paper, what settings coarser than the factory's let pass. Empty for all others. */
export function describeCoarseness(): string {
  const { tol, minpx, edge, dpi } = compareParams;
  const onPaper = (pixels: number): string => `${fixed((pixels / dpi) * MM_PER_INCH, 1)} mm`;
  const passed = [
    // Ink is passed over when there is other ink within the edge radius, on either side.
    edge > INITIAL_PARAMS.edge && `changes thinner than ${onPaper(2 * edge)}`,
    minpx > INITIAL_PARAMS.minpx && `specks smaller than ${onPaper(Math.sqrt(minpx))}`,
    tol > INITIAL_PARAMS.tol && `shades less than ${Math.round((tol / 255) * 100)} % apart`,
  ].filter(Boolean);
  return passed.length > 0 ? `Passed over: ${passed.join(', ')}.` : '';
}
