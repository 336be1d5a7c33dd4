/** The first-article inspection schedule: one row for each balloon on the drawing, pending or burnt in. */
import { encodeUtf8 } from '#core/text';
import { FAIManager } from '#engines/measure';
import { saveFile } from '#ui/save-file';
import { documentReloaded, pagesMoved, recordsBurntIn } from '../document/events';
import { baseName, currentDocument, perDocument, type StudioDocument } from '../document/state';
import { st } from '../document/status';
import { centreOf } from './geometry';
import type { AnnMap, AnnOf } from './types';

interface PlacedBalloon {
  readonly page: number;
  readonly balloon: AnnOf<'fai'>;
}

const schedules = perDocument<{ lastNumber: number; burntIn: readonly PlacedBalloon[] }>(() => ({
  lastNumber: 0,
  burntIn: [],
}));

/** So that undoing a burn-in takes its balloons off the schedule, and redoing it brings them back. */
const burntIntoVersion = new WeakMap<Uint8Array, readonly PlacedBalloon[]>();

const balloonsIn = (markups: AnnMap): PlacedBalloon[] =>
  Object.entries(markups).flatMap(([page, list]) =>
    list.filter((ann) => ann.t === 'fai').map((balloon) => ({ page: Number(page), balloon })),
  );

const numberOf = ({ balloon }: PlacedBalloon): number => balloon.charNo ?? 1;

/** A number is never used twice, also not after balloons came back from the recovery copy. */
export function takeBalloonNumber(document: StudioDocument): number {
  const schedule = schedules(document);
  schedule.lastNumber = Math.max(schedule.lastNumber, ...balloonsIn(document.ann).map(numberOf)) + 1;
  return schedule.lastNumber;
}

const measuredAt = ({ balloon }: PlacedBalloon): string => balloon.actual?.trim() ?? '';

/** A copied balloon marks the same characteristic a second time, and adds a row only for a measurement of its own. */
function scheduledRows(placed: readonly PlacedBalloon[]): PlacedBalloon[] {
  const rows = new Map<string, PlacedBalloon[]>();
  for (const row of placed) {
    const key = `${numberOf(row)} ${row.balloon.reqText}`;
    const others = (rows.get(key) ?? []).filter((other) => measuredAt(other) !== '' || measuredAt(row) === '');
    const isKnown = others.some((other) => measuredAt(row) === '' || measuredAt(other) === measuredAt(row));
    rows.set(key, isKnown ? others : [...others, row]);
  }
  return [...rows.values()].flat().sort((a, b) => numberOf(a) - numberOf(b));
}

export function faiManagerOf(document = currentDocument()): FAIManager {
  const manager = new FAIManager();
  for (const row of scheduledRows([...schedules(document).burntIn, ...balloonsIn(document.ann)])) {
    const { reqText, zone, actual } = row.balloon;
    const { x, y } = centreOf(row.balloon);
    manager.nextBalloon = numberOf(row);
    manager.addBalloon(x, y, row.page + 1, reqText ?? '', zone ?? '', actual);
  }
  return manager;
}

export async function exportSchedule(): Promise<void> {
  const manager = faiManagerOf();
  if (manager.items.length === 0) {
    st('Place at least one FAI Balloon on the drawing first using the "FAI Balloon" tool.');
    return;
  }
  const file = {
    name: `${baseName() || 'drawing'}_AS9102_FAI_Schedule.csv`,
    bytes: encodeUtf8(`\uFEFF${manager.toAS9102CSV()}`),
    filters: [{ name: 'CSV', extensions: ['csv'] }],
  };
  await saveFile(file, { saved: (path) => `Saved ${path}`, report: st });
}

function keepBurntIn(document: StudioDocument, burntIn: readonly PlacedBalloon[]): void {
  schedules(document).burntIn = burntIn;
  if (document.bytes) burntIntoVersion.set(document.bytes, burntIn);
}

function followVersion(document: StudioDocument): void {
  const known = document.bytes && burntIntoVersion.get(document.bytes);
  keepBurntIn(document, known ?? schedules(document).burntIn);
}

function addBurntIn(document: StudioDocument, added: readonly PlacedBalloon[]): void {
  const schedule = schedules(document);
  schedule.lastNumber = Math.max(schedule.lastNumber, ...added.map(numberOf));
  keepBurntIn(document, [...schedule.burntIn, ...added]);
}

/** A balloon goes with its page: to another page number, or off the schedule. */
function followPages(document: StudioDocument, newIndexes: readonly (number | undefined)[]): void {
  const moved = schedules(document).burntIn.flatMap(({ page, balloon }) => {
    const index = newIndexes[page];
    return index === undefined ? [] : [{ page: index, balloon }];
  });
  keepBurntIn(document, moved);
}

export function initSchedule(): void {
  pagesMoved.on(({ document, newIndexes }) => followPages(document, newIndexes));
  documentReloaded.on(followVersion);
  recordsBurntIn.on(({ document, ann }) => addBurntIn(document, balloonsIn(ann)));
}
