/** Facts of the file format that reading and writing must agree on. */

export const COMMENT = 999;

/**
 * The comment on whatever was made up only because the format demands it: a block for a reference that has none, knots
 * for a spline that is merely smoothed, swapped axes for an ellipse. Reading takes it back. A CAD program drops comments
 * when it saves, and from then on what was made up counts as real.
 */
export const STAND_IN = 'Orvane Pro stand-in';

/** Group 44 of an MTEXT counts in this many font sizes. */
export const LINE_SPACING_UNIT = 1.2;

/** Group 72 of a TEXT. */
export const TextAlign = { left: 0, center: 1, right: 2, aligned: 3, middle: 4, fit: 5 } as const;

/** In the order of a TEXT's group 73. */
export const VERTICAL_MODES = ['baseline', 'bottom', 'middle', 'top'] as const;

/** The attachment point of an MTEXT counts from 1 along these columns and down these rows. */
export const ATTACHMENT_COLUMNS = ['left', 'center', 'right'] as const;
export const ATTACHMENT_ROWS = ['top', 'middle', 'bottom'] as const;

/** In the order of the low three bits of a DIMENSION's group 70. */
const DIMENSION_KINDS = ['rotated', 'aligned', 'angular', 'diameter', 'radius', 'angular3Point', 'ordinate'] as const;

export type DimensionKind = (typeof DIMENSION_KINDS)[number];

export const dimensionKind = (flags: number): DimensionKind => DIMENSION_KINDS[flags & 7] ?? 'rotated';

/** With a block of its own and a text placed by hand. */
export const drawnDimensionFlags = (kind: DimensionKind): number => DIMENSION_KINDS.indexOf(kind) | 32 | 128;

/** The style of what is drawn here, under which a CAD program letters it as this one does. */
export const DRAWN_DIMENSION_STYLE = 'ORVANE';

/** Stands for the measured value in a dimension's text; an empty text means the same. */
export const MEASUREMENT_MARK = '<>';

/** Group 70 of a polyline. */
export const PolylineFlag = { closed: 1, spatial: 8, polygonMesh: 16, polyfaceMesh: 64, unbrokenDashes: 128 } as const;

/** Their codes in a dimension style, and where a single record overrides it. */
export const DimensionVariable = {
  scale: 40,
  arrowSize: 41,
  textPlace: 77,
  textGap: 147,
  decimals: 271,
  leaderArrow: 341,
} as const;

/** The header variables that bear on how a drawing is drawn or plotted, with the codes of their values. */
export const CARRIED_VARIABLES = {
  $LTSCALE: 40,
  $PSLTSCALE: 70,
  $LWDISPLAY: 290,
  $FILLMODE: 70,
  $PDMODE: 70,
  $PDSIZE: 40,
  $MEASUREMENT: 70,
};

/** Group 72 of a hatch edge. */
export const EdgeType = { line: 1, arc: 2, ellipse: 3, spline: 4 } as const;

export const SOLID_PATTERN = 'SOLID';

/** Group 71 of a single line of text. */
export const TextMirror = { backwards: 2, upsideDown: 4 } as const;
