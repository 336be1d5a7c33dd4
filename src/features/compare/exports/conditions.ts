/** What decides the results besides the pixel settings. A report that left it out would certify more than it says. */
import { SLOTS, type Slot } from '#core/slots';
import { describeScannedPage } from '../alignment/scanned-pages';
import { slotPose } from '../analysis/job';
import { compareParams } from '../params';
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

/** Empty while both revisions lie as their files have them. */
export const describeAlignment = (): string[] => [
  ...SLOTS.flatMap(describePose),
  ...Object.keys(CMP.scanned).map((n) => `Page ${n}: ${describeScannedPage(Number(n))}`),
];

export const describeSessionSettings = (): string[] =>
  sheetSessions.all().flatMap((session) => session.describeSettings());

/** Empty for a slot that is named after its one file. */
export function describeComparedFiles(slot: Slot): string[] {
  const files = sheetSessions.all().flatMap((session) => session.comparedFiles?.(slot) ?? []);
  return files.length > 1 ? files : [];
}
