import * as v from 'valibot';
import { badgeCentre, StoredCalibration, type TallyItem } from '#engines/measure';
import { announceCalibration } from '../scale/calibration';
import { shownDpi } from '../sheet';
import { QV_MEASURE } from '../state';
import {
  AnnotationSchema,
  annotationAt,
  type CompareAnnotation,
  FARTHEST,
  reachOf,
  TallyItemSchema,
} from './annotation';
import { committed } from './commit';
import { followRefit } from './edits';

/** A closer fit can leave a record further beside the sheet than a file may say. At a lower resolution it is not. */
const storableDpi = (reach: number, dpi = shownDpi()): number | undefined =>
  reach > FARTHEST ? (dpi * FARTHEST) / (2 * reach) : undefined;

function storedAnnotation(annotation: CompareAnnotation): CompareAnnotation {
  const dpi = storableDpi(reachOf(annotation), annotation.dpi);
  return committed(dpi ? annotationAt(annotation, dpi) : annotation);
}

function storedBadge(badge: TallyItem): TallyItem {
  const dpi = storableDpi(Math.hypot(badge.x, badge.y), badge.dpi);
  return dpi ? { ...badge, ...badgeCentre(badge, dpi), dpi } : badge;
}

/** What a review session keeps of the markup. */
export function markupsForSession() {
  const { unit, pxPerUnit, calibrated, dpi } = QV_MEASURE.calibrator;
  return {
    annotations: QV_MEASURE.annotations.map(storedAnnotation),
    tallyItems: QV_MEASURE.tally.items.map(storedBadge),
    calibration: calibrated ? { unit, pxPerUnit, calibrated, dpi } : {},
  };
}

/** The same fields as read from a file, not yet checked. */
type SavedMarkups = Partial<Record<keyof ReturnType<typeof markupsForSession>, unknown>>;

/** A scale has to be stated: the stored form would make one up. */
const StatedScale = v.looseObject({ pxPerUnit: v.pipe(v.number(), v.finite(), v.gtValue(0)) });

function soundEntries<Schema extends v.GenericSchema>(schema: Schema, entries: unknown[]): v.InferOutput<Schema>[] {
  return entries
    .map((entry) => v.safeParse(schema, entry))
    .flatMap((result) => (result.success ? [result.output] : []));
}

/** Each answers how many entries it had to leave out. */
function restoreAnnotations(entries: unknown[], dpi: number): number {
  QV_MEASURE.annotations = soundEntries(AnnotationSchema, entries).map((annotation) =>
    committed({ ...annotation, id: crypto.randomUUID(), dpi: annotation.dpi ?? dpi }),
  );
  QV_MEASURE.nextPinNum = 1;
  for (const annotation of QV_MEASURE.annotations) {
    if (annotation.kind === 'pin') {
      QV_MEASURE.nextPinNum = Math.max(QV_MEASURE.nextPinNum, (annotation.pinNum ?? 0) + 1);
    } else if (annotation.kind === 'fai') {
      QV_MEASURE.faiManager.nextBalloon = Math.max(QV_MEASURE.faiManager.nextBalloon, (annotation.charNo ?? 0) + 1);
    }
  }
  return entries.length - QV_MEASURE.annotations.length;
}

function restoreBadges(entries: unknown[], dpi: number): number {
  const { tally } = QV_MEASURE;
  tally.items = soundEntries(TallyItemSchema, entries).map((badge) => ({ ...badge, dpi: badge.dpi ?? dpi }));
  tally.nextNum = tally.items.reduce((highest, { number }) => Math.max(highest, number), tally.items.length) + 1;
  QV_MEASURE.uncommittedTallies = [];
  return entries.length - tally.items.length;
}

/**
 * Takes over what a session holds; a field it lacks stays as it is. `dpi` is the session's, for entries that name
 * none. Call it after the drawings are loaded, which drops a calibration. Answers the number of damaged entries.
 */
export function restoreMarkups({ annotations, tallyItems, calibration }: SavedMarkups, dpi: number): number {
  if (v.is(StatedScale, calibration)) {
    const stored = v.parse(StoredCalibration, calibration);
    Object.assign(QV_MEASURE.calibrator, stored, { dpi: stored.dpi ?? dpi });
    announceCalibration();
  }
  const damagedAnnotations = Array.isArray(annotations) ? restoreAnnotations(annotations, dpi) : 0;
  const damagedBadges = Array.isArray(tallyItems) ? restoreBadges(tallyItems, dpi) : 0;
  QV_MEASURE.rewindBuffer = [];
  followRefit();
  return damagedAnnotations + damagedBadges;
}
