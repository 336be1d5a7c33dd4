import type { ArrowHead } from '../model/entities';
import { DimensionVariable } from '../model/format';
import type { RecordCursor } from './records';

interface DimensionStyle {
  decimals: number;
  size: number;
  scale: number;
  /** The handle of the block record. */
  block: string;
}

/** What a style that does not state its arrow size means. */
const DEFAULT_SIZE = 0.18;
/** Ahead of the value of an overridden variable, its code. */
const VARIABLE_CODE = 1070;

/** The variables that a record sets otherwise than its dimension style. */
function overridesIn(record: RecordCursor): Map<number | undefined, string> {
  const overrides = new Map<number | undefined, string>();
  const opening = record.seekText(1000, 'DSTYLE') + 1;
  for (let at = opening + 1; at + 1 < record.length && record.codeAt(at) === VARIABLE_CODE; at += 2)
    overrides.set(record.wholeAt(at), record.textAt(at + 1));
  return overrides;
}

/** What the tables of a file say of the heads of leaders and the values of dimensions. */
export class DimensionStyles {
  private readonly styles = new Map<string, DimensionStyle>();
  /** By the handles of their records. */
  private readonly blockNames = new Map<string, string>();

  noteTableEntry(record: RecordCursor): void {
    if (record.type === 'BLOCK_RECORD') this.blockNames.set(record.text(5), record.name(2));
    if (record.type !== 'DIMSTYLE') return;
    this.styles.set(record.name(2).toUpperCase(), {
      decimals: record.number(DimensionVariable.decimals),
      size: record.number(DimensionVariable.arrowSize, DEFAULT_SIZE),
      scale: record.number(DimensionVariable.scale),
      block: record.text(DimensionVariable.leaderArrow),
    });
  }

  /** Of the lengths that the dimension may show. */
  decimalsOf(record: RecordCursor): number {
    const style = this.styles.get(record.name(3).toUpperCase());
    return Number(overridesIn(record).get(DimensionVariable.decimals) ?? style?.decimals) || 0;
  }

  /** For a leader or a multileader, which states its own. */
  arrowHeadOf(record: RecordCursor): ArrowHead | undefined {
    if (record.type !== 'LEADER') return record.has(140) ? this.head(record.number(140), record.text(342)) : undefined;
    const style = this.styles.get(record.name(3).toUpperCase());
    if (!style) return undefined;
    const overrides = overridesIn(record);
    // A scale of 0 is left to the layout, which this drawing is not shown on.
    const scale = Number(overrides.get(DimensionVariable.scale) ?? style.scale) || 1;
    const size = Number(overrides.get(DimensionVariable.arrowSize) ?? style.size) * scale;
    return this.head(size, overrides.get(DimensionVariable.leaderArrow) ?? style.block);
  }

  private head(size: number, block: string): ArrowHead | undefined {
    return size > 0 ? { size, blockName: this.blockNames.get(block) ?? '' } : undefined;
  }
}
