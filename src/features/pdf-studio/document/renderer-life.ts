import type { PDFDocumentProxy } from 'pdfjs-dist';

const lives = new WeakMap<PDFDocumentProxy, AbortController>();

function lifeOf(renderer: PDFDocumentProxy): AbortController {
  const life = lives.get(renderer) ?? new AbortController();
  lives.set(renderer, life);
  return life;
}

export function destroyRenderer(renderer: PDFDocumentProxy): void {
  lifeOf(renderer).abort();
  renderer.loadingTask.destroy().catch(() => undefined);
}

/** A destroyed renderer never answers what it was last asked; this turns that silence into a cancellation. */
export function whileAlive<T>(renderer: PDFDocumentProxy, work: Promise<T>): Promise<T> {
  const { signal } = lifeOf(renderer);
  return new Promise((resolve, reject) => {
    const cancel = (): void => reject(signal.reason);
    signal.addEventListener('abort', cancel);
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', cancel));
  });
}
