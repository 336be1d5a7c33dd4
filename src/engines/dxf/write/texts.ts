/*
 * Writes a text entity into a DXF as TEXT or MTEXT, chosen by its isMText flag. A TEXT gets its
 * insertion and alignment points from alignmentOf, and an MTEXT gets its value and height together
 * from paragraphOf, then its attachment and its value in pieces. Both prefer the value that
 * uneditedValue returns over one rebuilt from the plain text. Groups are written in a fixed order,
 * since subclass markers and repeated group 3 depend on what stands before them.
 */
import { toRadians } from '#core/geometry';
import { determinant } from '#core/matrix';
import { textPlacement } from '../geometry/text-frame';
import { DEFAULT_TEXT_HEIGHT, DEFAULT_WIDTH_FACTOR, type TextEntity, type Vertex } from '../model/entities';
import { ATTACHMENT_COLUMNS, ATTACHMENT_ROWS, LINE_SPACING_UNIT, TextAlign, VERTICAL_MODES } from '../model/format';
import { findStyle, STANDARD_STYLE } from '../model/tables';
import { cleanDXFText, uneditedValue } from '../text/clean';
import { escapeFormatting, singleLine } from '../text/escape';
import { extractMTextFormatting, withRelativeHeights } from '../text/mtext-codes';
import { type Destination, startEntity, startShape } from './entity-start';

const WIDTH_FACTOR_DECIMALS = 3;
const CHUNK_LENGTH = 250;
/** The share by which rounding may part a height from the one that the codes state. */
const HEIGHT_SLACK = 1e-4;

/**
 * An empty style name falls back to the standard style, just as a missing one does.
 */
export const styleNameOf = (text: TextEntity): string => text.textStyle || STANDARD_STYLE;

/** For the text of a dimension, in which codes count as they do in several lines. */
export function formattedValue(text: string): string {
  const value = singleLine(text);
  const escaped = escapeFormatting(value);
  // The raw value stays when cleaning reads it the same with and without escapes, so escapes
  // appear only where some character would otherwise count as a code.
  return cleanDXFText(escaped) === cleanDXFText(value) ? value : escaped;
}

/** Backslashes and braces stand for themselves; a caret starts a code. */
const singleLineValue = (text: string): string => singleLine(text).replaceAll('^', '^ ');

/**
 * The start goes to group 10 and the end to group 11; they differ only for a text that is fitted
 * between two points.
 */
interface Alignment {
  horizontal: number;
  vertical: number;
  start: Vertex;
  end: Vertex;
}

function alignmentOf(text: TextEntity): Alignment {
  const { x, y, fitWidth = 0, hAlign, hMode = 'left', vMode = 'baseline' } = text;
  // For a fitted text x and y are the middle of its baseline. With x = 10, a fitWidth of 6 and no
  // rotation, it runs from 7 to 13.
  if (fitWidth > 0) {
    const angle = toRadians(text.rotation ?? 0);
    const dx = (fitWidth / 2) * Math.cos(angle);
    const dy = (fitWidth / 2) * Math.sin(angle);
    const horizontal = hAlign === TextAlign.aligned ? hAlign : TextAlign.fit;
    return { horizontal, vertical: 0, start: [x - dx, y - dy], end: [x + dx, y + dy] };
  }
  // This alignment has a horizontal code of its own and needs vertical 0. It holds only while both
  // modes still say center and middle; otherwise the modes decide.
  const isMiddle = hAlign === TextAlign.middle && hMode === 'center' && vMode === 'middle';
  return {
    horizontal: isMiddle ? hAlign : TextAlign[hMode],
    vertical: isMiddle ? 0 : VERTICAL_MODES.indexOf(vMode),
    start: [x, y],
    end: [x, y],
  };
}

function writeSingleLine(to: Destination, text: TextEntity): void {
  const { horizontal, vertical, start, end } = alignmentOf(text);
  const out = startShape(to, 'TEXT', 'AcDbText', text)
    .point(10, start, text.elevation)
    .real(40, text.height || DEFAULT_TEXT_HEIGHT)
    .text(1, uneditedValue(text) ?? singleLineValue(text.text));
  if (text.rotation) out.angle(50, text.rotation);
  // A raw factor of 0 also wins over widthFactor, and then no group 41 is written.
  const widthFactor = text.rawWidthFactor ?? text.widthFactor;
  if (widthFactor) out.real(41, widthFactor, WIDTH_FACTOR_DECIMALS);
  out.groups(text.carried).text(7, styleNameOf(text));
  if (text.mirrorFlags) out.whole(71, text.mirrorFlags);
  // Readers place a text that is not left on its baseline by group 11, so that point must
  // accompany any alignment other than 0 and 0.
  if (horizontal || vertical) out.whole(72, horizontal).point(11, end, text.elevation);
  // A TEXT carries this marker twice, and group 73 belongs after the second one.
  out.subclass('AcDbText');
  if (vertical) out.whole(73, vertical);
}

/** An MTEXT has no group for its width factor, and its codes may scale its height: value and height go together. */
function paragraphOf(text: TextEntity, { styles, isResized }: Destination): { value: string; height: number } {
  const styleWidth = findStyle(styles, styleNameOf(text))?.widthFactor ?? DEFAULT_WIDTH_FACTOR;
  const height = text.height || DEFAULT_TEXT_HEIGHT;
  const widthFactor = text.widthFactor || DEFAULT_WIDTH_FACTOR;
  const unedited = uneditedValue(text);
  if (unedited) {
    const baseHeight = text.rawHeight || height;
    const shown = extractMTextFormatting(unedited, baseHeight, styleWidth);
    // Compared as a ratio, so the slack is the same for small and large letters: 2.5002 against
    // 2.5 differs by 0.00008 and passes. Once height or width no longer match, the old codes are
    // dropped and the value is rebuilt below.
    const isAsHigh = Math.abs(shown.height / height - 1) < HEIGHT_SLACK;
    if (isAsHigh && shown.widthFactor === widthFactor)
      return { value: isResized ? withRelativeHeights(unedited, baseHeight) : unedited, height: baseHeight };
  }
  // The style's width applies without a code, so one is written only for a different width, as
  // \W0.8; in a style of width 1.
  const widthCode = widthFactor === styleWidth ? '' : `\\W${widthFactor};`;
  // CAD fonts have the diameter sign only under its code.
  const value = escapeFormatting(text.text).replace(/\r?\n/g, '\\P').replaceAll('⌀', '%%c');
  return { value: widthCode + value, height };
}

/** Never cuts through an escape or a surrogate pair. */
function chunksOf(value: string): string[] {
  if (value.length <= CHUNK_LENGTH) return [value];
  const chunks = [''];
  for (const [piece] of value.matchAll(/\\U\+[\dA-F]{4}|[\\^]?./gsu)) {
    // A piece that no longer fits opens the next chunk whole: after 249 characters, \P would make
    // 251 and so moves on.
    if (chunks[chunks.length - 1].length + piece.length > CHUNK_LENGTH) chunks.push(piece);
    else chunks[chunks.length - 1] += piece;
  }
  return chunks;
}

function attachmentOf({ hMode = 'left', vMode = 'baseline', text }: TextEntity): number {
  // There is no baseline attachment; the edge nearest to the first line stands in.
  const nearestEdge = text.includes('\n') ? 'top' : 'bottom';
  // Group 71 counts from 1, row by row from the top left, so middle and center give 3 * 1 + 1 + 1
  // = 5.
  return (
    3 * ATTACHMENT_ROWS.indexOf(vMode === 'baseline' ? nearestEdge : vMode) + ATTACHMENT_COLUMNS.indexOf(hMode) + 1
  );
}

function writeMultiLine(to: Destination, text: TextEntity): void {
  const { value, height } = paragraphOf(text, to);
  const out = startEntity(to, 'MTEXT', text)
    .subclass('AcDbMText')
    .point(10, [text.x, text.y], text.elevation)
    .real(40, height)
    .real(41, text.boxWidth ?? 0)
    .whole(71, attachmentOf(text));
  // Encoding comes before cutting, because it can change the length and the limit holds for what
  // is written.
  const chunks = chunksOf(out.encode(value));
  // Group 3 holds the chunks before the last and group 1 the last: 300 plain letters become 250
  // and 50. An empty value still gives one empty group 1.
  for (const [i, chunk] of chunks.entries()) out.verbatim(i < chunks.length - 1 ? 3 : 1, chunk);
  out.text(7, styleNameOf(text));
  if (text.mirrorFlags) {
    // An MTEXT is mirrored by being seen from behind.
    const placement = textPlacement(text);
    // The sign of the determinant turns the normal up or down, and group 11 gives the direction of
    // the line in place of the angle in group 50.
    out.point(210, [0, 0], Math.sign(determinant(placement))).point(11, [placement[0], placement[1]]);
  } else if (text.rotation) out.angle(50, text.rotation);
  if (text.lineSpacing && text.lineSpacing !== LINE_SPACING_UNIT) out.real(44, text.lineSpacing / LINE_SPACING_UNIT);
  out.groups(text.carried);
}

export function writeText(to: Destination, text: TextEntity): void {
  if (text.isMText) writeMultiLine(to, text);
  else writeSingleLine(to, text);
}
