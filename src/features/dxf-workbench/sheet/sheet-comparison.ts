import type { Point } from '#core/geometry';
import {
  commonShift,
  compareDXFEntities,
  type DXFCompareOptions,
  type DXFEntity,
  type DXFEntityDiff,
  type DXFParser,
  findUnseenChanges,
  ownsMarks,
  type UnseenChange,
} from '#engines/dxf';
import { comparisonOptions } from '../state/entity-diff';

const idsOf = (entities: readonly DXFEntity[]): Set<string> => new Set(entities.flatMap(({ _id }) => _id ?? []));

interface Shifted {
  shift: Point;
  comparison: SheetComparison;
}

/** The comparison that the sheet shows. It keeps the settings it was made with while the dialogs change theirs. */
export class SheetComparison {
  /** The ids of the entities that each side draws as changed. */
  readonly changedIds: { A: Set<string>; B: Set<string> };
  readonly unseenChanges: UnseenChange[];
  /** Most entities found no partner, as when a drawing was moved as a whole. */
  readonly isMisplaced: boolean;
  private result: DXFEntityDiff;
  private shifted?: Shifted & { key: string };

  constructor(
    readonly revA: DXFParser,
    readonly revB: DXFParser,
    readonly options: DXFCompareOptions = comparisonOptions(revA, revB),
  ) {
    this.result = compareDXFEntities(revA, revB, options);
    const { removed, added, unchangedCount } = this.result;
    this.changedIds = { A: idsOf(removed), B: idsOf(added) };
    this.unseenChanges = findUnseenChanges(revA, revB, options);
    this.isMisplaced = unchangedCount < Math.min(removed.length, added.length);
  }

  /** The comparison with Rev B moved on by about `nudge`. Both that and its precision, `reach`, are in Rev A's unit. */
  shiftedBy(nudge: Point, reach: number): Shifted {
    const key = JSON.stringify([nudge, reach]);
    if (this.shifted?.key !== key) {
      const shift = commonShift(this.withMarks(), nudge, reach);
      const { dx = 0, dy = 0 } = this.options.offsetB ?? {};
      const options = { ...this.options, offsetB: { dx: dx + shift.x, dy: dy + shift.y } };
      this.shifted = { key, shift, comparison: new SheetComparison(this.revA, this.revB, options) };
    }
    return this.shifted;
  }

  /** The result, with its marks back on the entities if another comparison has run since. */
  withMarks(): DXFEntityDiff {
    if (!ownsMarks(this.result)) this.result = compareDXFEntities(this.revA, this.revB, this.options);
    return this.result;
  }
}
