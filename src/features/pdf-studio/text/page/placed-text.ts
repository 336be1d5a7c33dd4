/** What a pending edit has set in place of the page's own text. It is read and selected like that. */
import type { PageViewport } from 'pdfjs-dist';
import { groupBy } from '#core/collections';
import { transformPoint } from '#core/matrix';
import type { Run } from '#engines/pdf/text-runs';
import { cssFam } from '#platform/fonts/catalog';
import { element } from '#ui/mount';
import { fontSizeOf, lineHeightOf, measureTextBox, stretchOf, turnOfText } from '../../annotations/geometry';
import { type Ann, BASE, isTextCover, type TextAnn } from '../../annotations/types';
import { BLACK, WHITE } from './ink';
import type { TextItem } from './runs';

export const isPlacedText = (ann: Ann): ann is TextAnn =>
  ann.t === 'text' && ann.g !== undefined && ann.text.trim() !== '';

/** The page's own texts that pending edits stand for. */
export const replacedBy = (records: readonly Ann[]): Run[] =>
  [...groupBy(records.filter(isTextCover), ({ g }) => g).values()].flatMap(([{ over = [] }]) => over);

export function placedText(ann: TextAnn): TextItem {
  const { text, angle, fam = '', bold, italic, color = BLACK, bgColor = WHITE } = ann;
  const size = fontSizeOf(ann);
  const { x, y: base } = transformPoint(turnOfText(ann), { x: ann.x, y: ann.y + BASE * size });
  const place = { x, base, w: measureTextBox(ann).width, h: size, angle };
  return { placed: ann, str: text, ...place, fam, bold, italic, pdfColor: color, pdfBgColor: bgColor };
}

/** Lies on the text as it is painted. The text layer is laid out on the unturned page, and turned as a whole. */
export function spanOver(ann: TextAnn, viewport: PageViewport): HTMLElement {
  const [left, bottom, right, top] = viewport.viewBox;
  const size = fontSizeOf(ann);
  const pitch = ann.text.includes('\n') ? lineHeightOf(ann) : 1;
  const corner = transformPoint(turnOfText(ann), { x: ann.x, y: ann.y - ((pitch - 1) / 2) * size });
  const [x, y] = viewport.convertToPdfPoint(corner.x, corner.y);
  const span = element('span', { textContent: ann.text });
  Object.assign(span.style, {
    left: `${(100 * (x - left)) / (right - left)}%`,
    top: `${(100 * (top - y)) / (top - bottom)}%`,
    fontFamily: cssFam(ann.fam),
    fontWeight: ann.bold ? 'bold' : '',
    fontStyle: ann.italic ? 'italic' : '',
    lineHeight: String(pitch),
    textAlign: ann.align ?? '',
  });
  span.style.setProperty('--font-height', `${size / viewport.userUnit}px`);
  span.style.setProperty('--scale-x', String(stretchOf(ann)));
  span.style.setProperty('--rotate', `${(ann.angle ?? 0) - viewport.rotation}deg`);
  return span;
}
