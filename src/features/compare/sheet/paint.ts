/*
 * Redraws the sheet canvas from `CMP` and `compareParams`, then tells the rest of the stage. A
 * comparison is drawn in the present mode, a lone preview is copied as its raster, and with
 * neither the canvas shrinks to nothing. The canvas gets its size and pixels first, then the
 * smaller copies are marked stale, and the events go out last, so that listeners find a finished
 * picture.
 */
import { type InkStyle, shownWidth } from '#engines/raster';
import { contextOf } from '#platform/canvas';
import { paintSheet, toImageData } from '#platform/pixel-diff';
import { oncePerFrame } from '#platform/scheduling';
import { sheetSubstrate } from '../analysis/render-page';
import { compareChanged, painted } from '../events';
import { compareParams } from '../params';
import { CMP } from '../state';
import { resizeCanvas, sheetElements } from './elements';
import { visibleParts } from './visible-part';

export function inkStyle(): InkStyle {
  const { tintA, tintB, tintC, opA, opB, opC } = CMP;
  const { lA: showA, lB: showB, lC: showC } = compareParams;
  return { tintA, tintB, tintC, opA, opB, opC, showA, showB, showC };
}

/**
 * Decides whether the halved copies lean towards the lighter or the darker pixels, so a wrong
 * answer would make thin lines fade when zoomed out.
 */
function showsDarkGround(): boolean {
  const { cur, preview, mode } = CMP;
  if (cur) return cur.isDarkSubstrate || mode === 'over' || mode === 'diff';
  return preview !== null && sheetSubstrate(preview.layout, { [preview.slot]: preview.image }).isDarkSubstrate;
}

/** Paints the page on screen in the present mode, or blanks the sheet when there is none. */
export function paint(): void {
  const { cv } = sheetElements();
  const { cur, preview, mode } = CMP;
  if (cur) {
    resizeCanvas(cv, shownWidth(mode, cur.W), cur.H);
    paintSheet(contextOf(cv), cur, mode, inkStyle(), CMP.phase);
  } else {
    resizeCanvas(cv, preview?.W ?? 0, preview?.H ?? 0);
    if (preview) contextOf(cv).putImageData(toImageData(preview.image), 0, 0);
  }
  visibleParts().sheet.renew(showsDarkGround());
  painted.emit();
  compareChanged.emit();
}

/** For controls that change many times a second. */
export const requestPaint = oncePerFrame(paint);
