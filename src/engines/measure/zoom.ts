/*
 * Turns whatever number comes in into a zoom or pan that can be worked with: NaN and infinities
 * give way to a default before the range is limited.
 */
import { clamp } from '#core/geometry';

export const MIN_ZOOM = 0.05;
const MAX_ZOOM = 64;
const MAX_PAN = 1e6;

/** A zoom that is no positive number counts as 1. */
export const usableZoom = (zoom: number): number => Math.max(MIN_ZOOM, Number.isFinite(zoom) && zoom > 0 ? zoom : 1);

export const clampZoom = (zoom: number, min = MIN_ZOOM, max = MAX_ZOOM): number =>
  clamp(Math.min(usableZoom(zoom), MAX_ZOOM), min, max);

export const clampPan = (value: number, fallback = 0): number =>
  Number.isFinite(value) ? clamp(value, -MAX_PAN, MAX_PAN) : fallback;
