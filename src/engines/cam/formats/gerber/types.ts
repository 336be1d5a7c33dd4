import type { Point } from '#core/geometry';
import type { Interpolation } from '../../geometry/arc';
import type { Bounded } from '../../geometry/bounds';
import type { CoordType, ZeroMode } from '../parse-options';

export type Polarity = 'DARK' | 'CLEAR';

/** Circle, rectangle, obround, polygon. */
export type ApertureType = 'C' | 'R' | 'O' | 'P';

/** An evaluated macro primitive, in file units; `rot` is in radians about the macro's origin. */
export type MacroPrimitive = { exposure: boolean; rot: number } & (
  | { code: 1; r: number; cx: number; cy: number }
  | { code: 4; pts: Point[] }
  | { code: 5; nSides: number; cx: number; cy: number; r: number }
  | { code: 7; cx: number; cy: number; outerR: number; innerR: number; gap: number }
  | { code: 20; w: number; x1: number; y1: number; x2: number; y2: number }
  | { code: 21; w: number; h: number; cx: number; cy: number }
);

/** Shared by the aperture map and every command drawn with it. */
export interface ApertureDef {
  code: number;
  /** For a macro aperture, a guess from its name and text. */
  type: ApertureType;
  macroName: string | null;
  macroPrimitives: MacroPrimitive[] | null;
  /** As the definition lists them, never empty; for a macro, the width and height of its picture. */
  params: number[];
  holeDia: number;
  /** Of a standard polygon. */
  rotDeg: number;
  flashes: number;
  draws: number;
}

/** An aperture with the load scale, rotation and mirroring that were in force. */
export interface ApertureUse {
  /** The D-code; null when none had been selected. */
  aperture: number | null;
  apertureDef: ApertureDef;
  scale: number;
  rotDeg: number;
  /** "N", "X", "Y" or "XY". */
  mirror: string;
}

export interface DrawCommand extends ApertureUse, Interpolation {
  op: 'DRAW';
  polarity: Polarity;
}

export interface FlashCommand extends ApertureUse, Point {
  op: 'FLASH';
  polarity: Polarity;
}

export interface RegionCommand {
  op: 'REGION';
  polarity: Polarity;
  /** The first contour. */
  points: Point[];
  /** Each of at least three points; arcs are flattened. */
  contours: Point[][];
}

/** In file units and absolute coordinates. */
export type GerberCommand = DrawCommand | FlashCommand | RegionCommand;

export interface GerberFormat {
  zeroSuppression: ZeroMode;
  coordType: CoordType;
  xInt: number;
  xDec: number;
  yInt: number;
  yDec: number;
}

/** What reading a Gerber file yields. */
export interface GerberLayer extends Bounded {
  /** The last unit statement governs every number of the file. */
  units: 'IN' | 'MM';
  hasExplicitUnits: boolean;
  hasExplicitFormat: boolean;
  /** A stop code follows the last thing drawn. Without one the file may be cut off. */
  hasEndMark: boolean;
  format: GerberFormat;
  apertures: Map<number, ApertureDef>;
  /** Each macro's text, under its name as written and in upper case. */
  macros: Map<string, string>;
  commands: GerberCommand[];
  layerPolarity: Polarity;
  /** What the picture depends on and does not show: statements that are not applied, and sizes that are guessed. */
  passedOver: Set<string>;
}
