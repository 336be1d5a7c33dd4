/**
 * Cancels the browser's own response to an event once the page's listeners have had it, also when one of them stops
 * it on the way. Cancelling first would look to them as if somebody had handled it.
 */
export function cancelAfterPage<Type extends 'keydown' | 'contextmenu' | 'dragover' | 'drop'>(
  type: Type,
  applies: (event: WindowEventMap[Type]) => boolean,
): void {
  const watch = (event: WindowEventMap[Type]) => {
    if (!applies(event)) return;
    const dispatch = new AbortController();
    const cancelAtLastStop = () => {
      const isBackAtWindow = event.currentTarget === window && event.eventPhase !== Event.CAPTURING_PHASE;
      if (event.cancelBubble || isBackAtWindow) event.preventDefault();
    };
    cancelAtLastStop();
    for (const stop of event.composedPath()) {
      stop.addEventListener(type, cancelAtLastStop, { signal: dispatch.signal });
      stop.addEventListener(type, cancelAtLastStop, { signal: dispatch.signal, capture: true });
    }
    setTimeout(() => dispatch.abort());
  };
  window.addEventListener(type, watch, { capture: true });
}
