/** A timer would be held back by 4 ms, and a worker's own frames stop while the window is hidden. */
function afterPendingMessages(work: () => void): void {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    port1.close();
    work();
  };
  port2.postMessage(null);
}

/** The renderer builds its colour filters (soft masks, transfer functions) from SVG, which only a real page has. */
function createElement(tag: string): OffscreenCanvas {
  if (tag !== 'canvas') throw new Error(`A worker has no <${tag}> element.`);
  return new OffscreenCanvas(1, 1);
}

/** Gives a worker the little that drawing a PDF needs of a page, so that the same code draws in both. */
export function installStandInPage(baseURI: string): void {
  const fonts = 'fonts' in self ? self.fonts : undefined;
  Object.assign(self, {
    window: self,
    document: { baseURI, fonts, createElement },
    requestAnimationFrame: afterPendingMessages,
  });
}
