/** The first-article inspection schedule: one row for each balloon on the drawing, pending or part of a page. */
import { encodeUtf8 } from '#core/text';
import { FAIManager } from '#engines/measure';
import { saveFile } from '#ui/save-file';
import { baseName, currentDocument, perDocument, type StudioDocument } from '../document/state';
import { st } from '../document/status';
import { badgesOf, highestNumber, type PlacedBadge } from './badges';
import { centreOf } from './geometry';

const numbersTaken = perDocument(() => ({ last: 0 }));

/** A number is never used twice, also not when its balloon has gone. */
export function takeBalloonNumber(document: StudioDocument): number {
  const taken = numbersTaken(document);
  taken.last = Math.max(taken.last, highestNumber(document, 'fai')) + 1;
  return taken.last;
}

const measuredAt = ({ actual = '' }: PlacedBadge): string => actual.trim();

/** A copied balloon marks the same characteristic a second time, and adds a row only for a measurement of its own. */
function scheduledRows(balloons: readonly PlacedBadge[]): PlacedBadge[] {
  const rows = new Map<string, PlacedBadge[]>();
  for (const row of balloons) {
    const key = `${row.number} ${row.requirement}`;
    const others = (rows.get(key) ?? []).filter((other) => measuredAt(other) !== '' || measuredAt(row) === '');
    const isKnown = others.some((other) => measuredAt(row) === '' || measuredAt(other) === measuredAt(row));
    rows.set(key, isKnown ? others : [...others, row]);
  }
  return [...rows.values()].flat().sort((a, b) => a.number - b.number);
}

export function faiManagerOf(document = currentDocument()): FAIManager {
  const manager = new FAIManager();
  for (const { number, place, page, requirement, zone, actual } of scheduledRows(badgesOf(document, 'fai'))) {
    const { x, y } = centreOf(place);
    manager.nextBalloon = number;
    manager.addBalloon(x, y, page + 1, requirement ?? '', zone ?? '', actual);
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
