import type { Size } from '#core/geometry';
import { pageView } from './page-layers';
import { refit } from './zoom';

const WINDOW_PAUSE_MS = 100;
const VIEW_PAUSE_MS = 60;
const JITTER = 3;
const WIDTH_CHANGE = 4;
/** A bar that comes and goes above the page must not make the page jump. */
const HEIGHT_CHANGE = 90;

/** Keeps a fitted page fitted while the window or the panels beside the page change size. */
export function followViewSize(): void {
  const view = pageView();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let counted: Size | undefined;

  const refitAfter = (ms: number): void => {
    clearTimeout(timer);
    timer = setTimeout(() => view.offsetWidth > 0 && refit(), ms);
  };

  window.addEventListener('resize', () => refitAfter(WINDOW_PAUSE_MS));
  new ResizeObserver(() => {
    const size = { width: view.offsetWidth, height: view.offsetHeight };
    const across = counted ? Math.abs(size.width - counted.width) : Infinity;
    const down = counted ? Math.abs(size.height - counted.height) : Infinity;
    if (across <= JITTER && down <= JITTER) return;
    counted = size;
    if (across > WIDTH_CHANGE || down > HEIGHT_CHANGE) refitAfter(VIEW_PAUSE_MS);
  }).observe(view);
}
