/** Marks that say how the drawing is being looked at. */

import type { Context2D } from '#core/context-2d';
import type { Slot } from '#core/slots';
import { drawingName } from '#features/dxf-workbench';
import { StudioState } from '../document/state';
import { canvasSize } from '../view/canvas';
import { project } from '../view/projection';
import { get3DPivot, paneOf, paneWidth, worldProjection } from '../view/viewport';
import {
  drawLabel,
  drawShape,
  EMERALD,
  GUIDE_DASHES,
  labelWidth,
  MONOSPACE,
  plate,
  SKY,
  shifted,
  traceCircle,
  traceCross,
  tracePath,
} from './marks';
import { isDarkBackground, revisionColor } from './style';

const FONT = `bold 11px ${MONOSPACE}`;
/**
 * `share` is the part of the shorter canvas side that the ring's radius takes; the other three are
 * fixed sizes that do not follow the zoom.
 */
const GIMBAL = { minRadius: 76, share: 0.28, dot: 4, cross: 8 };
const CAPTION = { inset: 10, padding: 6, width: 165, height: 22, baseline: 15, nameLength: 16 };
const UNNAMED: Record<Slot, string> = { A: 'Base.dxf', B: 'RevB.dxf' };

export function drawOrbitGimbal(ctx: Context2D): void {
  const { width, height } = canvasSize();
  const centre = project(worldProjection(), get3DPivot());
  // On a canvas of 1000 by 600 the radius is 0.28 × 600 = 168. Once the shorter side falls below
  // about 271, the minimum of 76 takes over.
  const radius = Math.max(GIMBAL.minRadius, GIMBAL.share * Math.min(width, height));
  const ring = { stroke: 'rgba(16, 185, 129, 0.65)', width: 1.4, dashes: GUIDE_DASHES };
  drawShape(ctx, ring, () => traceCircle(ctx, centre, radius));
  drawShape(ctx, { fill: EMERALD }, () => {
    // Each pass sets one dot on the horizontal axis and one on the vertical, so two passes mark
    // the four quarter points of the ring.
    for (const reach of [-radius, radius]) {
      traceCircle(ctx, shifted(centre, reach, 0), GIMBAL.dot);
      traceCircle(ctx, shifted(centre, 0, reach), GIMBAL.dot);
    }
  });
  drawShape(ctx, { stroke: SKY, width: ring.width }, () => traceCross(ctx, centre, GIMBAL.cross));
  // Rounding is for the readout alone: the angles in the state keep their fractions. Math.round
  // ignores the index that `map` also hands it.
  const [yaw, pitch, roll] = [StudioState.yaw, StudioState.pitch, StudioState.roll].map(Math.round);
  const readout = `3D ORBIT · Yaw ${yaw}° · Pitch ${pitch}° · Roll ${roll}°`;
  drawLabel(ctx, readout, shifted(centre, -135, radius + 18), { font: FONT, color: SKY });
}

function drawCaption(ctx: Context2D, slot: Slot): void {
  const corner = { x: paneOf(slot).minX + CAPTION.inset, y: CAPTION.inset };
  // An empty name falls back too, because of `||`. The cut to 16 characters keeps a long file name
  // from stretching the plate.
  const text = `REV ${slot}: ${(drawingName(slot) || UNNAMED[slot]).slice(0, CAPTION.nameLength)}`;
  // The plate is 165 wide until the text needs more: a label of 170 gives 170 + 2 × 6 = 182.
  const width = Math.max(CAPTION.width, labelWidth(ctx, text, FONT) + 2 * CAPTION.padding);
  const fill = isDarkBackground() ? plate(0.85) : StudioState.background;
  drawShape(ctx, { fill }, () => ctx.rect(corner.x, corner.y, width, CAPTION.height));
  drawLabel(ctx, text, shifted(corner, CAPTION.padding, CAPTION.baseline), { font: FONT, color: revisionColor(slot) });
}

export function drawSideBySideFrame(ctx: Context2D): void {
  drawCaption(ctx, 'A');
  drawCaption(ctx, 'B');
  // The divider stands one pane's width from the left edge and runs the full height of the canvas.
  // It is drawn after the captions, so it lies over a plate that reaches that far.
  const top = { x: paneWidth(), y: 0 };
  drawShape(ctx, { stroke: SKY, width: 2 }, () => tracePath(ctx, [top, shifted(top, 0, canvasSize().height)]));
}
