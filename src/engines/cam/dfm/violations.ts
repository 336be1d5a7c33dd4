import type { Point } from '#core/geometry';
import { fixed, roundTo } from '#core/numbers';
import type { DFMRuleSet } from '../rule-presets';
import { MM_PER_MIL } from '../units';

export type DFMCategory =
  | 'MIN_TRACE_WIDTH'
  | 'ACID_TRAP'
  | 'MIN_DRILL_SIZE'
  | 'COINCIDENT_DRILL'
  | 'ANNULAR_RING'
  | 'TRACE_TO_PAD_CLEARANCE'
  | 'TRACE_TO_TRACE_CLEARANCE';

export interface DFMViolation {
  category: DFMCategory;
  severity: 'Warning' | 'Error';
  measuredMils?: number;
  measuredDeg?: number;
  ruleMils?: number;
  /** In the checked file's own coordinates. */
  xIn: number;
  yIn: number;
  description: string;
  /** Set on the last alert of a check that found more than it may list. */
  truncated?: true;
}

/** A value that is missing or 0 takes the IPC class 2 figure. */
export type DFMRules = Partial<DFMRuleSet>;

/** A design rule as it holds for one layer. */
export interface Rule {
  mils: number;
  /** What passes. */
  least: number;
}

/** On a board that is drawn in millimetres 4 mil is 0.1 mm. */
export function ruleOf(mils: number, isMetric: boolean): Rule {
  const rounded = isMetric ? roundTo(mils * MM_PER_MIL, 2) / MM_PER_MIL : mils;
  return { mils, least: Math.min(mils, rounded) - SLACK_MILS };
}

/** Keeps a feature drawn exactly to the rule from failing by rounding. */
export const SLACK_MILS = 0.05;

export const breaksRule = (measuredMils: number, { least }: Rule): boolean => measuredMils < least;

const milsText = (mils: number): string => `${fixed(mils, 2)} mil (${fixed(mils * MM_PER_MIL, 3)} mm)`;

export const belowRuleText = (mils: number, ruleMils: number): string =>
  `${milsText(mils)} < ${fixed(ruleMils, 1)} mil`;

/** The fields of an alert that say where it is and what was measured there. */
export const measuredAt = ({ x, y }: Point, mils: number) => ({ measuredMils: roundTo(mils, 2), xIn: x, yIn: y });

/** "12", or "250+" when a check found more than it may list. */
export const alertCount = (alerts: readonly Pick<DFMViolation, 'truncated'>[]): string =>
  `${alerts.length}${alerts.some(({ truncated }) => truncated) ? '+' : ''}`;
