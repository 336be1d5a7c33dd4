/*
 * Draws one compared sheet: legend, warning, picture with numbered boxes, and the list of
 * differences. Each block starts at `flow.y` and moves it down, so what stands above the picture
 * must be drawn before the remaining room is measured. The list is measured before it is drawn,
 * because its height decides the scale of the picture. Numbers on the boxes and in the list agree
 * because both follow the order of `page.differences`.
 */
import { boxesOverlap, boxToRect, padBox, type Rect, rectToBox } from '#core/geometry';
import type { Matrix } from '#core/matrix';
import { LETTER, type ReportColor, type ReportWriter, type TextStyle } from '#engines/pdf/report/report-writer';
import { type DiffKind, KIND_LABELS, transformRect, turnedSize } from '#engines/raster';
import type { ReportContent, ReportedPage } from './content';
import { BODY, type Cell, type Column, FOOTER_TOP, MARGIN, type PageFlow, PRINT, reportColor } from './page-flow';
import { countOf, KINDS } from './summary';

const LEGEND: Record<DiffKind, string> = { r: 'removed (only in Rev A)', a: 'added (only in Rev B)', c: 'changed' };
const COLUMNS: readonly Column[] = [
  { heading: 'No.', width: 30 },
  { heading: 'Type', width: 56 },
  { heading: 'Size @ position', width: 186 },
  { heading: 'Note' },
  { heading: 'Status', width: 48 },
];

const GAP_BELOW_PICTURE = 8;
/** Of the room for the picture: a list that needs more begins on a page of its own. */
const MOST_LIST_SHARE = 0.4;

/** In points. A box stands off its difference, so that it hides nothing. */
const BOX_MARGIN = 1;
const TAG_HEIGHT = 6;
const TAG_TEXT: TextStyle = { size: 4.8, bold: true, color: PRINT.white, align: 'centre' };

function drawLegend(flow: PageFlow, page: ReportedPage, colors: Record<DiffKind, ReportColor>): void {
  const entries = KINDS.map((kind) => ({
    text: `${countOf(page.differences, kind)} ${LEGEND[kind]}`,
    fill: colors[kind],
  }));
  if (page.ignored.length > 0) entries.push({ text: `${page.ignored.length} ignored (dashed)`, fill: PRINT.muted });
  let x = MARGIN;
  flow.y -= 8;
  for (const { text, fill } of entries) {
    flow.writer.box({ x, y: flow.y, w: 6, h: 6 }, { fill });
    flow.writer.text(text, x + 10, flow.y, BODY);
    // The 26 points are the 10 between swatch and text, plus 16 before the next entry.
    x += flow.writer.widthOf(text, BODY) + 26;
  }
  flow.y -= 10;
}

/** Takes the first place at a corner of the box that no other tag has; in a crowd, the first of all. */
function placeTag(box: Rect, w: number, taken: readonly Rect[]): Rect {
  // Heights count upward on the page, so the top edge is `y + h` and a place below the box is `y -
  // h`.
  const [right, top, h] = [box.x + box.w, box.y + box.h, TAG_HEIGHT];
  const places = [
    { x: box.x, y: top, w, h },
    { x: box.x - w, y: top - h, w, h },
    { x: box.x, y: box.y - h, w, h },
    { x: right, y: top - h, w, h },
    { x: right - w, y: top, w, h },
    { x: right - w, y: box.y - h, w, h },
  ];
  const isFree = (place: Rect) => !taken.some((other) => boxesOverlap(rectToBox(place), rectToBox(other)));
  return places.find(isFree) ?? places[0];
}

function drawNumberedBoxes(writer: ReportWriter, numbered: readonly { boxes: Rect[]; color: ReportColor }[]): void {
  // All outlines are drawn before the first tag, so that no later box runs across a number. A
  // difference with several boxes gets one tag, at its first box, so `boxes` must not be empty.
  for (const { boxes, color } of numbered) {
    for (const box of boxes) writer.box(box, { border: color, borderWidth: 0.5 });
  }
  const tags: Rect[] = [];
  for (const [index, { boxes, color }] of numbered.entries()) {
    const number = String(index + 1);
    const tag = placeTag(boxes[0], writer.widthOf(number, TAG_TEXT) + 2, tags);
    tags.push(tag);
    writer.box(tag, { fill: color });
    writer.text(number, tag.x + tag.w / 2, tag.y + 1.3, TAG_TEXT);
  }
}

const rowsOf = ({ differences }: ReportedPage, colors: Record<DiffKind, ReportColor>): Cell[][] =>
  differences.map(({ kind, place, note, status }, index) => [
    String(index + 1),
    { text: KIND_LABELS[kind], color: colors[kind] },
    place,
    note,
    status,
  ]);

/** The sheet as large as the page and a short list allow, with a numbered box around each difference, and their list. */
export async function drawSheetPage(
  flow: PageFlow,
  page: ReportedPage,
  picture: Uint8Array,
  { kindColors }: ReportContent,
): Promise<void> {
  const { writer } = flow;
  const colors = { r: reportColor(kindColors.r), a: reportColor(kindColors.a), c: reportColor(kindColors.c) };
  // A sheet wider than it is high gets a landscape page; a square one stays upright.
  flow.begin(page.title, turnedSize(LETTER, page.W > page.H ? 90 : 0));
  drawLegend(flow, page, colors);
  if (page.problem !== null) flow.notice(`This page could not be compared whole: ${page.problem}`, PRINT.warning);

  const rows = rowsOf(page, colors);
  const room = flow.y - FOOTER_TOP;
  const listHeight = flow.heightOfTable(COLUMNS, rows) + GAP_BELOW_PICTURE;
  // With 500 points of room, a list of 150 leaves 350 for the picture. A list of 250 exceeds the
  // 200 allowed, so the picture may take all 500 and the list goes on to the next page. Where the
  // width sets the scale, the list starts in whatever is left below the picture.
  const scale = Math.min(
    flow.width / page.W,
    (listHeight > MOST_LIST_SHARE * room ? room : room - listHeight) / page.H,
  );
  // Raster rows count down and page heights count up, hence the negative scale: row 0 lands at
  // `flow.y` and row H at `flow.y - H * scale`. The horizontal offset centres the sheet between
  // the margins.
  const toPage: Matrix = [scale, 0, 0, -scale, MARGIN + (flow.width - page.W * scale) / 2, flow.y];
  const frame = transformRect(toPage, { x: 0, y: 0, w: page.W, h: page.H });
  writer.image(await writer.embedJpeg(picture), frame);
  writer.box(frame, { border: PRINT.rule, borderWidth: 0.75 });
  for (const area of page.ignored) {
    writer.box(transformRect(toPage, area), { border: PRINT.muted, borderWidth: 0.6, dash: [3, 2] });
  }
  // The margin is added after the change to page units, so it stays 1 point at every scale.
  const numbered = page.differences.map(({ boxes, kind }) => ({
    boxes: boxes.map((box) => boxToRect(padBox(rectToBox(transformRect(toPage, box)), BOX_MARGIN))),
    color: colors[kind],
  }));
  drawNumberedBoxes(writer, numbered);

  // `frame.y` is the lower edge of the picture. When the list was given its own room, it now ends
  // right at `FOOTER_TOP`, which is why `table` tolerates a rounding error.
  flow.y = frame.y - GAP_BELOW_PICTURE;
  flow.table(COLUMNS, rows);
}
