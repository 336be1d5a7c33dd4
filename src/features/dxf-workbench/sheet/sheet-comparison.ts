import {
  type DXFCompareOptions,
  type DXFEntity,
  type DXFEntityDiff,
  type DXFParser,
  findUnseenChanges,
  type UnseenChange,
} from '#engines/dxf';
import { compareDrawings, comparisonOptions, ownsMarks } from '../state/entity-diff';

const idsOf = (entities: readonly DXFEntity[]): Set<string> => new Set(entities.flatMap(({ _id }) => _id ?? []));

/** The comparison that the sheet shows. It keeps the settings it was made with while the dialogs change theirs. */
export class SheetComparison {
  /** The ids of the entities that each side draws as changed. */
  readonly changedIds: { A: Set<string>; B: Set<string> };
  readonly unseenChanges: UnseenChange[];
  readonly options: DXFCompareOptions;
  private result: DXFEntityDiff;

  constructor(
    readonly revA: DXFParser,
    readonly revB: DXFParser,
  ) {
    this.options = comparisonOptions(revA, revB);
    this.result = compareDrawings(revA, revB, this.options);
    const { removed, added } = this.result;
    this.changedIds = { A: idsOf(removed), B: idsOf(added) };
    this.unseenChanges = findUnseenChanges(revA, revB, this.options);
  }

  /** The result, with its marks back on the entities if another comparison has run since. */
  withMarks(): DXFEntityDiff {
    if (!ownsMarks(this.result)) this.result = compareDrawings(this.revA, this.revB, this.options);
    return this.result;
  }
}
