/*
 * Splits the viewport between Rev A and Rev B at a divider that is dragged or moved by arrow keys.
 * Both inputs go through moveDivider, which stores the place in CMP.curtain as a percentage of the
 * viewport's width, then updates the clip and emits compareChanged. Rev A's pixels are copied to
 * their canvas only when the analysis changes, so moving the divider does not copy them again.
 */
import { html, type TemplateResult } from 'lit-html';
import { clamp } from '#core/geometry';
import { contextOf } from '#platform/canvas';
import { toImageData } from '#platform/pixel-diff';
import type { PageAnalysis } from '../analysis/results';
import { compareChanged } from '../events';
import { CMP } from '../state';
import { resizeCanvas, sheetElements } from './elements';
import { composeSharpCurtain } from './sharp-layer';
import { viewportPointOf, viewportSize } from './viewport';
import { visibleParts } from './visible-part';

const EDGE_MARGIN = 20;
const KEY_STEP = 24;

/** The analysis whose Rev A the backing canvas holds. */
let backed: PageAnalysis | null = null;

function fillBacking(analysis: PageAnalysis | null): void {
  // Compares by identity: a new analysis object refills the canvas, and null shrinks it to 0 × 0.
  if (analysis === backed) return;
  const { cvA } = sheetElements();
  backed = analysis;
  // Must come before putImageData, since a change of size wipes the canvas.
  resizeCanvas(cvA, analysis?.W ?? 0, analysis?.H ?? 0);
  if (analysis) contextOf(cvA).putImageData(toImageData(analysis.A), 0, 0);
  visibleParts().underCurtain.renew(analysis?.isDarkSubstrate ?? false);
}

/** The sheet holds Rev B; cut off at the divider, it lets Rev A show from underneath. */
export function updateCurtainClip(): void {
  fillBacking(CMP.curtain.active ? CMP.cur : null);
  // At 25 percent the left quarter of Rev B is cut away.
  sheetElements().lv.style.clipPath = backed ? `inset(0 0 0 ${CMP.curtain.percent}%)` : '';
  if (backed) composeSharpCurtain();
}

function moveDivider(x: number): void {
  const width = Math.max(1, viewportSize().width);
  // Keeps the handle within reach: in a viewport 800 wide, x = 0 becomes 20, which is 2.5 percent.
  CMP.curtain.percent = (clamp(x, EDGE_MARGIN, width - EDGE_MARGIN) / width) * 100;
  updateCurtainClip();
  compareChanged.emit();
}

function grab(event: PointerEvent): void {
  event.stopPropagation();
  if (event.currentTarget instanceof Element) event.currentTarget.setPointerCapture(event.pointerId);
}

function drag(event: PointerEvent): void {
  // Capture is taken in grab and ends by itself when the pointer is released, so mere hovering
  // moves nothing and no release handler is needed.
  if (event.currentTarget instanceof Element && event.currentTarget.hasPointerCapture(event.pointerId)) {
    moveDivider(viewportPointOf(event).x);
  }
}

function stepByKey(event: KeyboardEvent): void {
  if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return;
  event.stopPropagation();
  // Turns the percentage back into pixels for the step: at 50 percent of 800, the right arrow
  // gives 424, or 53 percent.
  moveDivider((viewportSize().width * CMP.curtain.percent) / 100 + (event.key === 'ArrowLeft' ? -KEY_STEP : KEY_STEP));
}

export const curtainHandle = (): TemplateResult => html`
  <div id="qv-curtain-handle" role="slider" tabindex="0" aria-label="Curtain divider"
    aria-valuenow=${Math.round(CMP.curtain.percent)} ?hidden=${!CMP.curtain.active || !CMP.cur}
    style="left: ${CMP.curtain.percent}%" @pointerdown=${grab} @pointermove=${drag} @keydown=${stepByKey}>
    <span class="curtain-tag slot-a">REV A</span>
    <span class="curtain-knob">◀ ┃ ▶</span>
    <span class="curtain-tag slot-b">REV B</span>
  </div>`;
