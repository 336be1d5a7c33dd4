/** Watches a review from outside: which rows hold which of the known changes, and what the reviewer has decided. */
import { boxContains, padBox, type Rect, rectToBox } from '#core/geometry';
import { IDENTITY, sequence, transformPoint } from '#core/matrix';
import { POINTS_PER_INCH } from '#core/numbers';
import { pageToSheet } from '#engines/raster';
import { type App, expect } from '#tests/driver';
import { settled } from '#tests/driver/compare';
import type { Change, Pair } from './pairs';

export interface Row extends Rect {
  page: number;
  position: number;
  status: string;
  /** The names of the changes in its box. */
  holds: string[];
  standsAlone: boolean;
}

interface Sighting extends Change {
  rows: Row[];
  isIgnored: boolean;
}

export interface Observation {
  rows: Row[];
  changes: Sighting[];
  /** The sides are turned alike and not moved, so nothing but a change can differ. */
  liesFlush: boolean;
  /** The pages that have a result. */
  compared: number[];
  isEdited: boolean;
}

/** In points. An ignore area this near may cut a change. */
const CHANGE_REACH = 25;
const BOX_SLACK_PX = 3;

const isCleared = ({ status }: Row): boolean => status === 'Approved' || status === 'Ignored';

const readReview = ({ page }: App, changes: Change[]) =>
  page.evaluate((known) => {
    const { CMP, CompareParams, DefectState } = window;
    const compared = [...CMP.scans.keys()].sort();
    const rows = compared.flatMap((page) =>
      (DefectState.byPage.get(page) ?? []).map(({ x, y, w, h, status, regionIndex }, position) => ({
        row: { page, position, x, y, w, h, status },
        says: CMP.scans.get(page)?.regions[regionIndex]?.note ?? '',
      })),
    );
    const isTurnedAlike = CMP.degA === CMP.degB && CMP.mirrorXA === CMP.mirrorXB && CMP.mirrorYA === CMP.mirrorYB;
    return {
      rows,
      compared,
      liesFlush:
        isTurnedAlike &&
        [CompareParams.dx, CompareParams.dy, CMP.rotA, CMP.rotB, Object.keys(CMP.ownPlaces).length].every(
          (by) => by === 0,
        ),
      dpi: CMP.cur?.dpi ?? 0,
      ignore: CMP.ignore,
      ways: known.map(({ page = 1, slot }) => {
        const { size, pose } = CMP.cur?.layout[slot] ?? {};
        const { W = 0, H = 0, dpi = 0 } = CMP.scans.get(page) ?? CMP.cur ?? {};
        return { fit: window.drawingFit(page, slot), size, pose, raster: { W, H, dpi } };
      }),
    };
  }, changes);

export class Witness {
  private readonly cleared = new Set<string>();
  private readonly takenBack = new Set<string>();
  private readonly flagged = new Set<string>();

  constructor(
    private readonly app: App,
    private readonly pair: Pair,
  ) {}

  async observe(): Promise<Observation> {
    await settled(this.app);
    const known = await this.pair.changes(this.app);
    const { ways, dpi, ignore, ...review } = await readReview(this.app, known);
    const rows = review.rows.map(({ row }): Row => ({ ...row, holds: [], standsAlone: false }));
    const tells = (position: number, { says }: Change) =>
      says !== undefined && review.rows[position].says.includes(says);
    const toldRows = new Set(rows.filter((_, position) => known.some((change) => tells(position, change))));
    const changes = known.map((change, index) => {
      const { fit, size, pose, raster } = ways[index];
      const toSheet = size && pose ? pageToSheet(this.pair.pageSize ?? size, pose, raster) : IDENTITY;
      const { x, y } = transformPoint(sequence(fit ?? IDENTITY, toSheet), change.at);
      const liesThere = (row: Row) => boxContains(padBox(rectToBox(row), BOX_SLACK_PX), { x, y });
      const holders = rows.filter(
        (row, position) =>
          row.page === change.page && (toldRows.has(row) ? tells(position, change) : !change.says && liesThere(row)),
      );
      for (const row of holders) {
        row.holds.push(change.name);
        row.standsAlone ||= change.standsAlone === true;
      }
      const inPoints = { x: (x * POINTS_PER_INCH) / dpi, y: (y * POINTS_PER_INCH) / dpi };
      const isIgnored = ignore.some((zone) => boxContains(padBox(rectToBox(zone), CHANGE_REACH), inPoints));
      return { ...change, rows: holders, isIgnored };
    });
    return { ...review, rows, changes, isEdited: (await this.pair.isEdited?.(this.app)) ?? false };
  }

  /** The reviewer has given these rows a status. */
  decide(rows: readonly Row[], status: string, { liesFlush }: Observation): void {
    for (const row of rows) {
      const isAboutOne = liesFlush && row.holds.length === 1;
      for (const name of row.holds) {
        this.flagged.delete(name);
        this.takenBack.delete(name);
        if (isCleared({ ...row, status })) this.cleared.add(name);
        else if (isAboutOne && status === 'Flagged') this.flagged.add(name);
        else if (isAboutOne && isCleared(row)) this.takenBack.add(name);
      }
    }
  }

  /** An undo may take any flag back, and bring back whatever was approved once. */
  allowForUndo(): void {
    this.flagged.clear();
    this.takenBack.clear();
  }

  /** The reviewer has given up all that was decided. */
  forget(): void {
    for (const decided of [this.cleared, this.takenBack, this.flagged]) decided.clear();
  }

  /** Rule 2: no change is cleared but by the reviewer, and no flag comes off by itself. */
  checkStatuses({ changes, liesFlush }: Observation): void {
    for (const { name, rows, isTolerated, isIgnored } of changes) {
      if (rows.length === 0 || isTolerated || isIgnored) continue;
      if (rows.every(isCleared) && (liesFlush || rows.every(({ holds }) => holds.length === 1)))
        expect(this.cleared.has(name) && !this.takenBack.has(name), `the reviewer has cleared the ${name}`).toBe(true);
      if (this.flagged.has(name)) expect(rows.every(isCleared), `the flagged ${name} is cleared`).toBe(false);
    }
  }

  /** Rule 1: every change is listed or owned up to, and nothing else is listed. */
  checkReport(report: string, { rows, changes, liesFlush, isEdited }: Observation): void {
    expect(report).toContain(`Total Defects: ${rows.length} `);
    const leftOut =
      report
        .split('3A. Left Out of the Comparison')
        .at(1)
        ?.split(/3[BC]\. /)[0] ?? '';
    const isReserved = report.includes('was not compared whole');
    const unlisted = changes.filter(({ rows, isTolerated, isIgnored, layer }) => {
      const isNamed = (isIgnored && leftOut.includes('Ignore area')) || (layer && leftOut.includes(layer));
      return rows.length === 0 && !isTolerated && !isNamed && !isReserved;
    });
    expect(unlisted, 'changes that the report passes over').toEqual([]);
    const isCut = changes.some(({ isIgnored }) => isIgnored);
    if (liesFlush && !isCut)
      expect(
        rows.filter(({ holds }) => holds.length === 0),
        'rows about nothing',
      ).toEqual([]);
    if (isEdited || isReserved || this.flagged.size > 0 || !rows.every(isCleared))
      expect(report).not.toContain('APPROVED FOR FAB');
  }
}
