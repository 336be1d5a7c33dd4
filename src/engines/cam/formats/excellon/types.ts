import type { Bounded } from '../../geometry/bounds';
import type { ZeroMode } from '../parse-options';

export interface DrillHit {
  /** Null when no tool had been selected. */
  tool: number | null;
  diameter: number;
  /** Absent when the file does not say. */
  plated?: boolean;
  x: number;
  y: number;
}

/** A G85 slot, or one straight cut of a rout path. */
export interface DrillSlot {
  tool: number | null;
  diameter: number;
  plated?: boolean;
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

export interface ToolUsage {
  id: number;
  diameter: number;
  hits: number;
  slots: number;
}

/** What reading an Excellon file yields, in the file's own unit and absolute coordinates. */
export interface DrillLayer extends Bounded {
  units: 'INCH' | 'METRIC';
  zeroSuppression: ZeroMode;
  intDigits?: number;
  decDigits?: number;
  hasExplicitUnits: boolean;
  hasExplicitFormat: boolean;
  /** An end code follows the last coordinates. Without one the file may be cut off. */
  hasEndMark: boolean;
  /** Diameters by tool number. */
  tools: Map<number, number>;
  toolMeta: Map<number, ToolUsage>;
  hits: DrillHit[];
  slots: DrillSlot[];
  /** Holes that another file of the board drills. They are not among the hits. */
  repeated: DrillHit[];
  /** What the holes depend on and do not show: lines that are not obeyed, and sizes that are guessed. */
  passedOver: Set<string>;
}
