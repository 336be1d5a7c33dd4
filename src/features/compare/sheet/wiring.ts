/*
 * Connects the events of the sheet to the layers that must follow it. A move of the view and a
 * paint both redraw the screen layers at most once a frame, while the sharp layer is handled at
 * once by `kick` or `followPaint`.
 */
import { oncePerFrame } from '#platform/scheduling';
import { painted, renderCacheCleared, sheetMoved } from '../events';
import { updateCurtainClip } from './curtain';
import { setEnhanced } from './filters';
import { markers } from './markers';
import { qvRedrawOverlay } from './overlay';
import { listenToPointer } from './pointer';
import { followPaint, kick, qvCancelSharpen } from './sharp-layer';
import { watchViewportSize } from './viewport';
import { visibleParts } from './visible-part';
import './sheet.css';

const SHARPEN_AFTER_MOVE_MS = 85;

/** Keeps every layer of the stage in step with the sheet and the view. */
export function wireSheet(): void {
  const redrawScreenLayers = oncePerFrame(() => {
    updateCurtainClip();
    for (const part of Object.values(visibleParts())) part.followView();
    markers();
    qvRedrawOverlay();
  });
  sheetMoved.on(() => {
    // Each move restarts the timer, so new crops are drawn once the view has rested this long.
    kick(SHARPEN_AFTER_MOVE_MS);
    redrawScreenLayers();
  });
  painted.on(() => {
    followPaint();
    updateCurtainClip();
    redrawScreenLayers();
  });
  renderCacheCleared.on(qvCancelSharpen);
  listenToPointer();
  watchViewportSize();
  setEnhanced('off', true);
}
