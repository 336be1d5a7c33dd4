/*
 * Paints check marks, crosses, numbered pins and numbered balloons. The first two are strokes
 * stretched over the record's box, while the other two draw a disc with a number in it. Painters
 * whose drawing can leave the box also have `overhang`, which returns the extra boxes. `paint` and
 * `overhang` take the disc and the tag from the same helpers, so a change to the layout reaches
 * both.
 */
import { inkOnPin } from '#core/colour';
import type { Context2D } from '#core/context-2d';
import type { Point, Size } from '#core/geometry';
import { textWidth, widestLine } from '#platform/fonts/metrics';
import { centredOn, centreOf, PIN_HEAD_LEVEL, PIN_HEAD_RADIUS, pinBox } from '../annotations/geometry';
import type { AnnOf, Vertex } from '../annotations/types';
import { wrapLines } from '../fonts/wrap';
import type { Painter } from './painter';
import {
  boxOfTag,
  circlePath,
  drawTag,
  fillAndOutline,
  fillCentredText,
  layOutTag,
  strokePolylines,
  type Tag,
  type TagLook,
} from './primitives';

export const PIN_COLOUR = '#f59e0b';
export const BALLOON_COLOUR = '#dc2626';
export const BALLOON_SIZE = 24;
const TAG_GAP = 4;
const TAG_INK = '#f8fafc';

/** `strokes` are in fractions of the mark's box. */
function paintMark(context: Context2D, mark: AnnOf<'checkmk' | 'crossmk'>, colour: string, strokes: Vertex[][]): void {
  context.strokeStyle = mark.color || colour;
  // The stroke is 14% of the box's width but never thinner than 2.5: a box 30 wide gets 4.2, one
  // 10 wide gets 2.5 instead of 1.4.
  context.lineWidth = Math.max(2.5, 0.14 * mark.w);
  // Width and height scale separately, so a box that is not square stretches the mark. In a box of
  // 20 by 10 at (100, 200), the fraction [0.15, 0.55] lands on (103, 205.5).
  const place = ([across, down]: Vertex): Point => ({ x: mark.x + across * mark.w, y: mark.y + down * mark.h });
  strokePolylines(context, ...strokes.map((stroke) => stroke.map(place)));
}

export const checkPainter: Painter<'checkmk'> = {
  paint: (context, mark) =>
    paintMark(context, mark, '#059669', [
      [
        [0.15, 0.55],
        [0.42, 0.82],
        [0.88, 0.18],
      ],
    ]),
};

export const crossPainter: Painter<'crossmk'> = {
  paint: (context, mark) =>
    paintMark(context, mark, '#e11d48', [
      [
        [0.18, 0.18],
        [0.82, 0.82],
      ],
      [
        [0.82, 0.18],
        [0.18, 0.82],
      ],
    ]),
};

interface Disc {
  readonly centre: Point;
  readonly radius: number;
}

/**
 * What runs off the page is lost in saving. A tag that does not fit to the right of its disc goes to the roomier side,
 * in as many lines as it takes.
 */
function tagBeside({ centre, radius }: Disc, text: string, page: Size, look: TagLook): Tag {
  // `left` is where a tag on the left would end and, measured from the page's edge at 0, also the
  // room on that side.
  const [left, right] = [centre.x - radius - TAG_GAP, centre.x + radius + TAG_GAP];
  const usual = layOutTag(text, { x: right, y: centre.y }, 'left', look);
  const roomAtRight = page.width - right;
  if (usual.box.w <= roomAtRight) return usual;
  // The padding comes off before wrapping because it is added to the widest line again below. With
  // a page 600 wide, a disc of radius 12 at x = 560 and padding 10, the left has 544 and the right
  // 24, so lines wrap at 534.
  const room = Math.max(left, roomAtRight) - look.padding;
  const lines = wrapLines(text, room, (line) => textWidth(look.font, line)).map((line) => line.trim());
  const [w, h] = [widestLine(look.font, lines) + look.padding, lines.length * look.height];
  // Moves a tall tag up from the bottom edge. The outer `Math.max` wins, so a tag taller than the
  // page starts at the top and runs off below.
  const y = Math.max(0, Math.min(usual.box.y, page.height - h));
  // This must choose the side by the same comparison that gave `room`. On a tie the tag stays on
  // the right.
  return { lines, look, box: { x: left > roomAtRight ? left - w : right, y, w, h } };
}

function pinHead(pin: AnnOf<'pin'>): Disc {
  const { x, y, w } = pinBox(pin);
  return { centre: { x: x + w / 2, y: y + PIN_HEAD_LEVEL * w }, radius: PIN_HEAD_RADIUS * w };
}

export const pinPainter: Painter<'pin'> = {
  paint(context, pin, { pixel }) {
    const body = pinBox(pin);
    const { centre, radius } = pinHead(pin);
    context.beginPath();
    // With y pointing down, the arc runs clockwise from the lower left over the top to the lower
    // right. The gap left at the bottom is where the two straight sides run to the tip.
    context.arc(centre.x, centre.y, radius, 0.82 * Math.PI, 0.18 * Math.PI);
    context.lineTo(centre.x, body.y + body.h);
    context.closePath();
    const width = Math.max(1.5 * pixel, 0.07 * body.w);
    const fill = pin.color || PIN_COLOUR;
    fillAndOutline(context, { fill, outline: '#ffffff', width });
    const font = `bold ${Math.max(8 * pixel, 0.95 * radius)}px sans-serif`;
    // Only a missing number becomes 1; a pin numbered 0 shows 0.
    fillCentredText(context, String(pin.pinNum ?? 1), centre, font, inkOnPin(fill));
  },
  overhang(pin) {
    const { centre, radius } = pinHead(pin);
    // The square reaches 1.5 radii from the centre, which leaves half a radius around the head for
    // its outline.
    return [centredOn(centre, 3 * radius, 3 * radius)];
  },
};

/**
 * The radius comes from the width alone; the height only moves the centre.
 */
const balloonDisc = (balloon: AnnOf<'fai'>): Disc => ({ centre: centreOf(balloon), radius: balloon.w / 2 });

function balloonTag(balloon: AnnOf<'fai'>, page: Size): Tag | undefined {
  // Without text there is no tag, and both callers must cope with undefined.
  if (!balloon.reqText) return undefined;
  return tagBeside(balloonDisc(balloon), balloon.reqText, page, {
    font: '700 10px "Segoe UI", system-ui, sans-serif',
    ink: TAG_INK,
    fill: 'rgba(15, 23, 42, 0.94)',
    outline: balloon.color || BALLOON_COLOUR,
    width: 1.2,
    padding: 10,
    height: 17,
    corner: 4.5,
  });
}

export const balloonPainter: Painter<'fai'> = {
  paint(context, balloon, { page }) {
    const { centre, radius } = balloonDisc(balloon);
    const colour = balloon.color || BALLOON_COLOUR;
    circlePath(context, centre, radius);
    fillAndOutline(context, { fill: 'rgba(254, 242, 242, 0.97)', outline: colour, width: 2 });
    // The number grows with the disc but not below 9 px: a balloon 24 wide gets 12.6 px.
    const font = `700 ${Math.max(9, 1.05 * radius)}px "Segoe UI", system-ui, Consolas, sans-serif`;
    fillCentredText(context, String(balloon.charNo ?? 1), centre, font, colour);
    const tag = balloonTag(balloon, page);
    if (tag) drawTag(context, tag);
  },
  // The disc is as tall as the balloon is wide, so it sticks out of a box that is lower than its
  // width. The tag depends on the page's size and has to be laid out for the same page as in
  // `paint`.
  overhang: (balloon, { page }) => [
    centredOn(centreOf(balloon), balloon.w, balloon.w),
    ...boxOfTag(balloonTag(balloon, page)),
  ],
};
