import type { Point } from '#core/geometry';
import type { ApertureType, Polarity } from '../formats/gerber/types';
import type { Interpolation } from '../geometry/arc';
import type { ShapePart } from '../geometry/shape';

/** Where a feature is, in inches; Rev B's carry its offset. */
export interface Extent {
  xIn: number;
  yIn: number;
  minXIn: number;
  maxXIn: number;
  minYIn: number;
  maxYIn: number;
  /** Half the feature's extent, for sizing a mark. */
  rIn: number;
}

export interface Ends {
  x1In: number;
  y1In: number;
  x2In: number;
  y2In: number;
}

/** An aperture as it is used, load scale included. */
export interface ApertureForm {
  shape: ApertureType;
  /** Empty for a standard aperture. */
  macroName: string;
  rotDeg: number;
  mirror: string;
  wIn: number;
  hIn: number;
  holeIn: number;
  /** Of a standard polygon, else 0. */
  vertices: number;
  /** The picture of a macro aperture, neither turned nor mirrored. */
  macroParts?: ShapePart[];
}

export interface FlashPrimitive extends Extent, ApertureForm {
  kind: 'FLASH';
  polarity: Polarity;
}

export interface DrawPrimitive extends Extent, Ends {
  kind: 'DRAW';
  mode: Interpolation['mode'];
  polarity: Polarity;
  iIn: number;
  jIn: number;
  wIn: number;
  /** Only when the aperture is not a plain circle. */
  pen?: ApertureForm;
}

export interface RegionPrimitive extends Extent {
  kind: 'REGION';
  polarity: Polarity;
  contours: Point[][];
}

export interface HitPrimitive extends Extent {
  kind: 'DRILL_HIT';
  dIn: number;
  plated?: boolean;
}

export interface SlotPrimitive extends Extent, Ends {
  kind: 'DRILL_SLOT';
  dIn: number;
  plated?: boolean;
}

export interface NodePrimitive extends Extent {
  kind: 'IPC_NODE';
  net: string;
  refDes: string;
  pin: string;
  holeIn: number;
  plated: boolean;
}

export type GerberPrimitive = FlashPrimitive | DrawPrimitive | RegionPrimitive;

/** One feature as it is compared. */
export type CAMPrimitive = GerberPrimitive | HitPrimitive | SlotPrimitive | NodePrimitive;

export type ChangedPrimitive = CAMPrimitive & {
  /** Of its shape and its place as its own file has them, so that no alignment and no tolerance alters it. */
  fingerprint: number;
};

export interface PrimitiveDiff {
  /** Only in Rev B. */
  added: ChangedPrimitive[];
  /** Only in Rev A. */
  removed: ChangedPrimitive[];
  unchangedCount: number;
  totalDiffs: number;
}
