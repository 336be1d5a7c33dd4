import { type App, expect } from '#tests/driver';
import type { Scene } from './scenes';

/** Runs in the page. Whatever would wait for the desktop is answered at once: opens are cancelled, saves succeed. */
function standInForDesktop(): void {
  Object.assign(window.native, {
    openFiles: async () => [],
    pickFolder: async () => null,
    saveFile: async ({ name }: { name: string }) => name,
    saveMany: async () => 'folder',
    writeFile: async (path: string) => path,
    copyText: async () => undefined,
    quit: async () => undefined,
  });
  window.print = () => undefined;
  // The page is still laid out, but not painted after every step, which would take most of the time.
  document.documentElement.style.opacity = '0';
}

/** Runs in the page. Dismisses what a control brought up, waits for its work to end, and answers what went wrong. */
async function comeToRest(): Promise<string[]> {
  const patienceMs = 40_000;
  const deadline = performance.now() + patienceMs;
  const isShown = (element: Element) => element.checkVisibility();
  const shown = (selector: string) => [...document.querySelectorAll(selector)].find(isShown);
  const faults = new Set<string>();
  for (let waitingOn: Element | undefined = document.body; waitingOn; ) {
    await new Promise((resolve) => setTimeout(resolve));
    for (const notice of document.querySelectorAll('#qv-toast, #est')) {
      if (/^Error:| failed: /.test(notice.textContent)) faults.add(notice.textContent);
    }
    const question = shown('dialog, .menu');
    question?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    waitingOn = question ?? shown('#busy');
    if (waitingOn && performance.now() > deadline) return [`#${waitingOn.id} stays up`];
  }
  return [...faults, ...window.diagnostics.splice(0).map(({ message }) => message)];
}

/** Runs in the page. Answers which places hold a document. */
function returnToView(view: Scene['view']): string {
  const { CMP, DXFState, QE } = window;
  if (document.body.dataset.view !== view) window.setView(view);
  return [CMP.rawBytes.A, CMP.rawBytes.B, QE.E.bytes, DXFState.parsedA, DXFState.parsedB].map(Boolean).join();
}

/**
 * Works one control after another, and starts the scene afresh when one has opened or closed a document. The steps are
 * dispatched in the page, being many; whether a pointer can reach a control is for the features' own tests.
 */
export class Walker {
  private steps = 0;
  private documents = '';

  private constructor(
    readonly app: App,
    private readonly scene: Scene,
  ) {}

  static async enter(app: App, scene: Scene): Promise<Walker> {
    const walker = new Walker(app, scene);
    await walker.setScene();
    return walker;
  }

  async step(name: string, action: () => Promise<unknown>): Promise<void> {
    const { app, scene } = this;
    await action();
    const faults = await app.page.evaluate(comeToRest);
    if (faults.length > 0) expect.soft(faults, name).toEqual([]);
    this.steps++;
    if ((await app.page.evaluate(returnToView, scene.view)) === this.documents) return;
    await app.start();
    await this.setScene();
  }

  /** A selector that has gone stale finds nothing, and nothing would then fail. */
  expectSteps(atLeast: number): void {
    expect(this.steps).toBeGreaterThanOrEqual(atLeast);
  }

  private async setScene(): Promise<void> {
    const { app, scene } = this;
    await app.page.evaluate(standInForDesktop);
    await app.page.evaluate(returnToView, scene.view);
    await scene.open?.(app);
    await app.page.evaluate(comeToRest);
    this.documents = await app.page.evaluate(returnToView, scene.view);
  }
}
