import { clamp } from '#core/geometry';
import {
  DEFAULT_TEXT_HEIGHT,
  DEFAULT_WIDTH_FACTOR,
  type DXFEntity,
  type TextEntity,
  type Vertex,
} from '../model/entities';
import {
  ATTACHMENT_COLUMNS,
  ATTACHMENT_ROWS,
  LINE_SPACING_UNIT,
  TextAlign,
  TextMirror,
  VERTICAL_MODES,
} from '../model/format';
import { type DXFTextStyle, findStyle, STANDARD_STYLE } from '../model/tables';
import { textAsRead } from '../text/clean';
import { isGdtFont } from '../text/gdt-font';
import { extractMTextFormatting } from '../text/mtext-codes';
import {
  carry,
  type Defaults,
  headingOf,
  isMirrored,
  layerOf,
  negatedIf,
  planarPoint,
  raised,
  withOwnStyle,
} from './common';
import { leaderThrough } from './polylines';
import type { RecordCursor } from './records';

export type TextStyles = ReadonlyMap<string, DXFTextStyle>;

const MIN_WIDTH_FACTOR = 0.35;
const MAX_WIDTH_FACTOR = 2;
const MIN_FIT_WIDTH = 0.0001;
const MIRROR_BITS = TextMirror.backwards | TextMirror.upsideDown;
const ATTRIBUTE_TAG = 2;
const MIN_SPACING_FACTOR = 0.25;
const MAX_SPACING_FACTOR = 4;
/** The slant. */
const TEXT_GROUPS: Defaults = [[51, 0]];
/** The direction of flow, whether the line spacing is exact, and the background fill. */
const MTEXT_GROUPS: Defaults = [[72, 1], [73, 1], [90, 0], [63], [421], [45], [441]];

/** Where and how large a multi-line text stands; MTEXT and multileaders keep this in different groups. */
export interface Paragraph {
  rawText: string;
  anchor: Vertex;
  height: number;
  rotation: number;
  /** 1 to 9. */
  attachment: number;
  boxWidth: number;
}

/** A text at the origin, left-aligned on its baseline. Its height is 0 while neither record nor style gives one. */
function startText(
  record: RecordCursor,
  styles: TextStyles,
  rawText: string,
  height: number,
  isMText = false,
): TextEntity | undefined {
  const textStyle = record.name(7) || STANDARD_STYLE;
  const style = findStyle(styles, textStyle);
  const usesGdtFont = isGdtFont(style?.font);
  const text = textAsRead({ rawText, isMText, usesGdtFont });
  if (!text) return undefined;
  return withOwnStyle<TextEntity>(record, {
    type: 'TEXT',
    isMText,
    layer: layerOf(record),
    textStyle,
    usesGdtFont: usesGdtFont || undefined,
    x: 0,
    y: 0,
    x2: record.number(11),
    y2: record.number(21),
    height: height > 0 ? height : Math.max(0, style?.fixedHeight ?? 0),
    rotation: 0,
    hAlign: record.whole(72) ?? 0,
    vAlign: record.whole(73) ?? 0,
    hMode: 'left',
    vMode: 'baseline',
    widthFactor: style?.widthFactor ?? DEFAULT_WIDTH_FACTOR,
    rawWidthFactor: isMText ? undefined : Math.max(0, record.number(41)),
    fitWidth: 0,
    boxWidth: 0,
    lineSpacing: LINE_SPACING_UNIT,
    text,
    rawText,
    space: 0,
    color: null,
    trueColor: null,
    linetype: null,
    lineweight: null,
    _id: undefined,
    _cachedBBox: undefined,
  });
}

function fitBetweenPoints(text: TextEntity, record: RecordCursor): void {
  const [x1, y1] = planarPoint(record, 10);
  const [x2, y2] = planarPoint(record, 11);
  text.x = (x1 + x2) / 2;
  text.y = (y1 + y2) / 2;
  text.hMode = 'center';
  text.fitWidth = Math.hypot(x2 - x1, y2 - y1);
  // The points have the last word on the direction.
  if (text.fitWidth > MIN_FIT_WIDTH) text.rotation = headingOf([negatedIf(isMirrored(record), x2 - x1), y2 - y1]);
}

function alignOnPoint(text: TextEntity, record: RecordCursor): void {
  const { hAlign = 0, vAlign = 0 } = text;

  // Some programs write a second point of 0, 0 where they mean none. A text that starts close by does mean it.
  const isAtOrigin =
    record.hasPoint(11) && Math.hypot(record.number(10), record.number(20)) <= (text.text.length + 1) * text.height;
  const usesSecondPoint =
    (hAlign > 0 || vAlign > 0) && (record.number(11) !== 0 || record.number(21) !== 0 || isAtOrigin);
  [text.x, text.y] = planarPoint(record, usesSecondPoint ? 11 : 10);
  text.hMode = hAlign === TextAlign.middle ? 'center' : (ATTACHMENT_COLUMNS[hAlign] ?? 'left');
  text.vMode = hAlign === TextAlign.middle ? 'middle' : (VERTICAL_MODES[vAlign] ?? 'baseline');
}

/** After an attribute's tag, group 71 tells whether it has several lines. */
function mirrorFlagsOf(record: RecordCursor): number {
  if (!record.has(71)) return 0;
  const position = record.seek([71]);
  const isAttributeKind = record.has(100) && record.seek([ATTRIBUTE_TAG]) < position;
  return isAttributeKind ? 0 : (record.wholeAt(position) ?? 0) & MIRROR_BITS;
}

/** TEXT, and an attribute of one line. */
export function readText(record: RecordCursor, styles: TextStyles): TextEntity | undefined {
  const text = startText(record, styles, record.text(1), record.number(40));
  if (!text) return undefined;
  text.height ||= DEFAULT_TEXT_HEIGHT;
  text.rotation = record.number(50);
  const mirrorFlags = mirrorFlagsOf(record) ^ (isMirrored(record) ? TextMirror.backwards : 0);
  if (mirrorFlags) text.mirrorFlags = mirrorFlags;
  // An attribute's group 73 is its field length.
  if (record.type !== 'TEXT') text.vAlign = record.whole(74) ?? 0;
  if (record.number(41) > 0) text.widthFactor = clamp(record.number(41), MIN_WIDTH_FACTOR, MAX_WIDTH_FACTOR);
  const isFitted = text.hAlign === TextAlign.aligned || text.hAlign === TextAlign.fit;
  if (isFitted && record.hasPoint(11)) fitBetweenPoints(text, record);
  else alignOnPoint(text, record);
  text.rotation = negatedIf(isMirrored(record), text.rotation);
  if (record.has(51)) carry(record, text, TEXT_GROUPS);
  return raised(record, text);
}

export function paragraphText(record: RecordCursor, styles: TextStyles, paragraph: Paragraph): TextEntity | undefined {
  const text = startText(record, styles, paragraph.rawText, paragraph.height, true);
  if (!text) return undefined;
  const { height, widthFactor } = extractMTextFormatting(paragraph.rawText, text.height, text.widthFactor);
  const cell = clamp(paragraph.attachment, 1, 9) - 1;
  if (height !== text.height) text.rawHeight = text.height;
  [text.x, text.y] = paragraph.anchor;
  text.height = height || DEFAULT_TEXT_HEIGHT;
  text.widthFactor = widthFactor;
  text.rotation = paragraph.rotation;
  text.hMode = ATTACHMENT_COLUMNS[cell % 3];
  text.vMode = ATTACHMENT_ROWS[Math.floor(cell / 3)];
  text.boxWidth = Math.max(0, paragraph.boxWidth);
  return text;
}

/** A long value comes in pieces, in file order. */
function joinedText(record: RecordCursor, codes: readonly number[]): string {
  let text = '';
  for (let at = record.seek(codes); at < record.length; at = record.seek(codes, at + 1)) text += record.rawAt(at);
  return text.trim();
}

function paragraphOf(record: RecordCursor, textCodes: readonly number[]): Paragraph {
  return {
    rawText: joinedText(record, textCodes),
    anchor: record.point(10),
    height: record.number(40),
    rotation: record.has(50) ? record.number(50) : headingOf(record.point(11)),
    attachment: record.whole(71) ?? 1,
    boxWidth: record.number(41),
  };
}

/** `record` gives the layer, colour and style, and `body` the groups of an MTEXT. */
export function readMText(record: RecordCursor, styles: TextStyles, body = record): TextEntity | undefined {
  const text = paragraphText(record, styles, paragraphOf(body, [1, 3]));
  const spacing = body.number(44);
  if (!text) return undefined;
  if (spacing > 0) text.lineSpacing = clamp(spacing, MIN_SPACING_FACTOR, MAX_SPACING_FACTOR) * LINE_SPACING_UNIT;
  carry(body, text, MTEXT_GROUPS);
  raised(body, text, false);
  if (!isMirrored(body)) return text;
  // Its place and its direction are in drawing coordinates, so only its lines run the other way. An angle is not.
  text.mirrorFlags = TextMirror.upsideDown;
  if (body.has(50)) text.rotation = 180 - body.number(50);
  return text;
}

/** An attribute of several lines carries a whole MTEXT. Its own value is then empty, or only the first line. */
export function readAttribute(record: RecordCursor, styles: TextStyles): TextEntity | undefined {
  const body = record.embedded();
  return (body && readMText(record, styles, body)) ?? readText(record, styles);
}

/** A multileader without context data, as simple exporters write it: bare vertices and a note in the groups of an MTEXT. */
export function readFlatMultileader(record: RecordCursor, styles: TextStyles): (DXFEntity | undefined)[] {
  const paragraph = paragraphOf(record, [1, 3, 304]);
  if (record.hasPoint(12)) paragraph.anchor = record.point(12);
  return [leaderThrough(record, record.points(10)), paragraphText(record, styles, paragraph)];
}
