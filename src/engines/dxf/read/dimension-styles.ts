import type { ArrowHead, Vertex } from '../model/entities';
import { DimensionVariable } from '../model/format';
import type { RecordCursor } from './records';

/** The value of a variable by its code. */
type Variables = (code: number) => string;

/** What a style that does not state its arrow size means. */
const DEFAULT_SIZE = 0.18;
/** Ahead of the value of an overridden variable, its code. */
const VARIABLE_CODE = 1070;
const NOTE_IS_TEXT = 0;

/** The variables that a record sets otherwise than its dimension style. */
function overridesIn(record: RecordCursor): Map<number | undefined, string> {
  const overrides = new Map<number | undefined, string>();
  const opening = record.seekText(1000, 'DSTYLE') + 1;
  for (let at = opening + 1; at + 1 < record.length && record.codeAt(at) === VARIABLE_CODE; at += 2)
    overrides.set(record.wholeAt(at), record.textAt(at + 1));
  return overrides;
}

/** A scale of 0 is left to the layout, which this drawing is not shown on. */
const scaleIn = (variables: Variables): number => Number(variables(DimensionVariable.scale)) || 1;

/** What the tables of a file say of the heads of leaders and the values of dimensions. */
export class DimensionStyles {
  private readonly styles = new Map<string, Map<number, string>>();
  /** By the handles of their records. */
  private readonly blockNames = new Map<string, string>();

  noteTableEntry(record: RecordCursor): void {
    if (record.type === 'BLOCK_RECORD') this.blockNames.set(record.text(5), record.name(2));
    if (record.type !== 'DIMSTYLE') return;
    const variables = Object.values(DimensionVariable).map((code): [number, string] => [code, record.text(code)]);
    this.styles.set(record.name(2).toUpperCase(), new Map(variables));
  }

  private variablesOf(record: RecordCursor): Variables {
    const style = this.styles.get(record.name(3).toUpperCase());
    const overrides = overridesIn(record);
    return (code) => overrides.get(code) ?? style?.get(code) ?? '';
  }

  /** Of the lengths that the dimension may show. */
  decimalsOf(record: RecordCursor): number {
    return Number(this.variablesOf(record)(DimensionVariable.decimals)) || 0;
  }

  /** For a leader or a multileader, which states its own. */
  arrowHeadOf(record: RecordCursor): ArrowHead | undefined {
    if (record.type !== 'LEADER') return record.has(140) ? this.head(record.number(140), record.text(342)) : undefined;
    if (!this.styles.has(record.name(3).toUpperCase())) return undefined;
    const variables = this.variablesOf(record);
    const size = Number(variables(DimensionVariable.arrowSize) || DEFAULT_SIZE) * scaleIn(variables);
    return this.head(size, variables(DimensionVariable.leaderArrow));
  }

  /** A leader that ends below its note, or below the first line of that, goes on under it by this much. */
  underlineOf(record: RecordCursor): Vertex | undefined {
    const variables = this.variablesOf(record);
    const width = record.number(41);
    const isBelow = record.whole(73) === NOTE_IS_TEXT && record.whole(75) === 1;
    if (!isBelow || !(width > 0) || !Number(variables(DimensionVariable.textPlace))) return undefined;
    const length = width + Number(variables(DimensionVariable.textGap)) * scaleIn(variables);
    const [x, y] = record.hasPoint(211) ? record.point(211) : [1, 0];
    const reach = record.whole(74) === 0 ? length : -length;
    return [reach * x, reach * y];
  }

  private head(size: number, block: string): ArrowHead | undefined {
    return size > 0 ? { size, blockName: this.blockNames.get(block) ?? '' } : undefined;
  }
}
