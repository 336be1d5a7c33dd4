/**
 * The editable records of a page. Geometry is in points of the page as shown: origin top left, y down.
 *
 * Records, page lists and page maps are values: an edit puts a changed copy in the old one's place (see `store.ts`),
 * so an undo step is just the two maps of the moment and shares everything that did not change.
 */

import type { Dash } from '#core/dash';
import type { Run } from '#engines/pdf/text-runs';

export const TEXT_ALIGNS = ['left', 'center', 'right', 'justify'] as const;
export type TextAlign = (typeof TEXT_ALIGNS)[number];

export const MARKUP_LAYERS = ['General', 'Electrical', 'Mechanical', 'DFM', 'QA'] as const;
export type MarkupLayer = (typeof MARKUP_LAYERS)[number];
export type LayerFilter = MarkupLayer | 'all';

export type Vertex = readonly [x: number, y: number];

export interface AnnStyle {
  /** "#rrggbb". */
  readonly color?: string;
  /** Stroke width; the font size of a text; the edge of a badge. */
  readonly size?: number;
  /** 0.1 to 1. */
  readonly op?: number;
  readonly dash?: Dash;
  /** A record without a layer shows on every layer. */
  readonly layer?: MarkupLayer;
  /** Ties a whiteout to the text that replaces the page's own text under it. */
  readonly g?: string;
  /** The page is turned into a picture when this record is burnt in. */
  readonly flat?: boolean;
}

export interface BoxShape {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export interface SegmentShape {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

export interface PathShape {
  readonly pts: readonly Vertex[];
  readonly closed?: boolean;
}

interface Fillable {
  readonly fill?: boolean;
  readonly bgColor?: string;
}

export interface TextFormat {
  readonly fam?: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly align?: TextAlign;
  /** As a multiple of the font size. */
  readonly lineHeight?: number;
  readonly bgBox?: boolean;
  readonly bgColor?: string;
}

/** A geometric-tolerancing feature control frame. */
export interface GdtSpec {
  readonly symbol?: string;
  readonly diaPrefix?: string;
  readonly tolerance?: string;
  readonly modifier?: string;
  readonly datumA?: string;
  readonly datumB?: string;
  readonly datumC?: string;
  readonly fontSize?: number;
  readonly color?: string;
}

export interface TableSpec {
  readonly rows: number;
  readonly cols: number;
  /** Row 0 is the header. */
  readonly cells: readonly (readonly string[])[];
  readonly colWidths: readonly number[];
  readonly rowHeight: number;
  readonly headerColor: string;
  readonly headerTextColor: string;
  readonly textColor: string;
  readonly borderColor: string;
  readonly zebraColor: string;
  readonly zebra: boolean;
  readonly fontSize: number;
  readonly fontFamily: string;
  readonly align: string;
  readonly borderRadius: number;
}

interface PictureFields {
  /** PNG or JPEG: the lasting form of the picture, also of a signature and a library block. */
  readonly dataUrl?: string;
  /** The decoded `dataUrl`, filled in when it is first needed and never stored. Clear it with a new `dataUrl`. */
  img?: CanvasImageSource;
  /** A formula, a tolerance frame and a table have no picture: they are drawn from their description. */
  readonly equation?: string;
  readonly eqSize?: number;
  readonly gdtSpec?: GdtSpec;
  readonly tableSpec?: TableSpec;
}

interface PinFields {
  readonly pinNum?: number;
  readonly text?: string;
  readonly author?: string;
  readonly date?: string;
}

/** The record holds its whole row of the inspection schedule, so the schedule lists just what is on the drawing. */
interface BalloonFields {
  readonly charNo?: number;
  readonly reqText?: string;
  readonly zone?: string;
  readonly actual?: string;
}

interface TextFields {
  /** The top left of the text box. */
  readonly x: number;
  readonly y: number;
  readonly text: string;
  /** The direction of reading in degrees, clockwise from left-to-right: the box is turned about its top left corner. */
  readonly angle?: number;
  /** The width of its letters as a multiple of the font's. */
  readonly stretch?: number;
  /** Up to what is next on the line. A text that is longer has narrower letters. */
  readonly room?: number;
}

interface MarkupFields {
  text: TextFields & TextFormat;
  rect: BoxShape & Fillable;
  circle: BoxShape & Fillable;
  cloud: BoxShape & { readonly revText?: string };
  highlight: BoxShape;
  /** `over` is the page's own text that an edit has covered. It may lie beside its letters, if these are drawn. */
  whiteout: BoxShape & { readonly over?: Run };
  redact: BoxShape;
  line: SegmentShape;
  /** The head is at the end. */
  arrow: SegmentShape;
  /** The tip is at the start, the text box at the end. */
  leader: SegmentShape & { readonly text?: string };
  draw: PathShape;
  poly: PathShape & Fillable;
  checkmk: BoxShape;
  crossmk: BoxShape;
  /** The needle's tip is the bottom centre of the box. */
  pin: BoxShape & PinFields;
  fai: BoxShape & BalloonFields;
  stamp: BoxShape & { readonly text: string; readonly fs?: number; readonly fam?: string };
  image: BoxShape & PictureFields;
}

interface MeasurementFields {
  meas: SegmentShape;
  area: PathShape;
  /** Start, vertex, end. */
  angle: PathShape;
  /** Three points on a circle. */
  rad3: PathShape;
}

export type CommentToolId = 'chl' | 'cul' | 'cst';

/** These follow the pointer while a tool is at work, and never enter a page's lists. */
interface PreviewFields {
  crect: BoxShape & { readonly kind: CommentToolId };
  cal: SegmentShape;
}

type Fields = MarkupFields & MeasurementFields & PreviewFields;

export type ShapeKind = keyof Fields;
export type AnnKind = keyof MarkupFields | keyof MeasurementFields;

export type AnnOf<K extends ShapeKind> = { [P in K]: { readonly t: P } & AnnStyle & Fields[P] }[K];

export type Ann = AnnOf<AnnKind>;
export type Measurement = AnnOf<keyof MeasurementFields>;
export type TextAnn = AnnOf<'text'>;
export type ImageAnn = AnnOf<'image'>;
/** Whatever can be drawn on the overlay: a record, or a tool's preview. */
export type Shape = AnnOf<ShapeKind>;

/** Records in drawing order by 0-based page; a page without any has no entry or an empty list. */
export type AnnMap = Readonly<Record<number, readonly Ann[]>>;

/** Which of a page's two lists: markups or measurements. */
export type Bucket = 'ann' | 'meas';

export const isMeasurement = (shape: Shape): shape is Measurement =>
  shape.t === 'meas' || shape.t === 'area' || shape.t === 'angle' || shape.t === 'rad3';

/** The text of an edit, or its whiteout: until the file is saved they stand for the page's own text. */
export const standsForPageText = (ann: Ann): boolean => ann.g !== undefined;

/** The whiteout of a text edit, in the colour of the page's own background. */
export const isTextCover = (ann: Ann): ann is AnnOf<'whiteout'> => ann.t === 'whiteout' && ann.g !== undefined;

/** It covers, replaces or removes what the page itself shows, and is no remark of one discipline. */
export const altersPage = (ann: Ann): boolean => ann.t === 'whiteout' || ann.t === 'redact' || standsForPageText(ann);

/** It shows as the pointer comes near, and becomes a comment of the PDF. */
export const hasPinNote = (ann: Ann): ann is AnnOf<'pin'> => ann.t === 'pin' && Boolean(ann.text);

export const bucketOf = (ann: Ann): Bucket => (isMeasurement(ann) ? 'meas' : 'ann');

export const DEFAULT_STROKE = 2;
export const DEFAULT_FONT_SIZE = 14;
export const DEFAULT_LINE_HEIGHT = 1.22;
export const DEFAULT_STAMP_FONT_SIZE = 18;
export const DEFAULT_CALLOUT = 'Callout';
export const DEFAULT_REVISION_TAG = 'Δ Rev 2';
/** A text's first baseline lies this many font sizes below its top. */
export const BASE = 0.85;
