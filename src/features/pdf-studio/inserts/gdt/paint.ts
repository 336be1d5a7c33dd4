/*
 * Lays out and draws a feature control frame: a row of compartments in one rounded box, split by
 * vertical lines. layOutFrame measures each text in the font it is later painted in and places the
 * compartments from left to right; frameDrawing takes its size and its painting from those
 * numbers. The painting steps must keep their order, since the white fill would cover dividers and
 * texts drawn before it.
 */
import { buildGDTControlFrameCompartments } from '#engines/measure';
import { textWidth } from '#platform/fonts/metrics';
import type { GdtSpec } from '../../annotations/types';
import { fillAndOutline, fillCentredText, roundRectPath, strokePolylines } from '../../paint/primitives';
import { DEFAULT_INK, type Drawing, type Rendering, renderDrawing, WHITE } from '../drawing';

export const DEFAULT_FRAME_FONT_SIZE = 15;

/** In points. */
const MIN_FONT_SIZE = 10;
/**
 * Leaves room around the frame for the outer half of the outline, 0.8 of 1.6.
 */
const MARGIN = 4;
const CORNER = 5;
const LINE_WIDTH = 1.6;

/** The characteristic's compartment is a square; the others are at least that wide. */
function layOutFrame(spec: GdtSpec) {
  const fontSize = Math.max(MIN_FONT_SIZE, spec.fontSize || DEFAULT_FRAME_FONT_SIZE);
  const font = `bold ${fontSize}px "Cambria Math", "Segoe UI Symbol", Arial, sans-serif`;
  const height = Math.round(1.9 * fontSize);
  const padding = Math.round(0.55 * fontSize);
  let width = 0;
  const compartments = buildGDTControlFrameCompartments(spec).map((text, index) => {
    // At size 20 the height is 38 and the padding 11: a text 30.4 wide needs 52.4 and gets 53,
    // while one 8 wide gets 38.
    const w = index === 0 ? height : Math.max(height, Math.ceil(textWidth(font, text) + 2 * padding));
    // Taken before width grows: after a square of 38 and a compartment of 53, the third starts at
    // 4 + 91 = 95.
    const x = MARGIN + width;
    width += w;
    return { text, x, w };
  });
  return { font, compartments, frame: { x: MARGIN, y: MARGIN, w: width, h: height } };
}

export function frameDrawing(spec: GdtSpec): Drawing {
  const { font, compartments, frame } = layOutFrame(spec);
  const ink = spec.color || DEFAULT_INK;
  const dividers = compartments.slice(1).map(({ x }) => [frame.y, frame.y + frame.h].map((y) => ({ x, y })));
  return {
    w: frame.w + 2 * MARGIN,
    h: frame.h + 2 * MARGIN,
    paint(context) {
      roundRectPath(context, frame, CORNER);
      fillAndOutline(context, { fill: WHITE, outline: ink, width: LINE_WIDTH });
      strokePolylines(context, ...dividers);
      for (const { text, x, w } of compartments) {
        fillCentredText(context, text, { x: x + w / 2, y: frame.y + frame.h / 2 + 0.5 }, font, ink);
      }
    },
  };
}

export const renderGDTFrameToCanvas = (spec: GdtSpec = {}, scale = 6): Rendering =>
  renderDrawing(frameDrawing(spec), scale);
