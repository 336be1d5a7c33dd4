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
    openUrl: async () => undefined,
    quit: async () => undefined,
  });
  window.print = () => undefined;
  // The page is still laid out, but not painted after every step, which would take most of the time.
  document.documentElement.style.opacity = '0';
}

interface Outcome {
  faults: string[];
  /** The titles of the dialogs that could have been accepted. */
  asked: string[];
}

/** Runs in the page. Answers what a control brought up, waits for its work to end, and tells what went wrong. */
async function comeToRest(answer: 'cancel' | 'accept'): Promise<Outcome> {
  const patienceMs = 40_000;
  const deadline = performance.now() + patienceMs;
  const isShown = (element: Element) => element.checkVisibility();
  const topmost = (selector: string) => [...document.querySelectorAll(selector)].findLast(isShown);
  const faults = new Set<string>();
  const asked: string[] = [];
  const reply = (question: Element): void => {
    const title = question.querySelector('h2')?.textContent ?? '';
    const accept = [...question.querySelectorAll<HTMLElement>('.btn.primary:enabled')].at(-1);
    // One that is still there has refused its defaults.
    const isNew = accept !== undefined && !asked.includes(title);
    if (isNew) asked.push(title);
    if (isNew && answer === 'accept') accept.click();
    else question.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  };
  for (let isAtRest = false; !isAtRest; ) {
    await new Promise((resolve) => setTimeout(resolve));
    for (const notice of document.querySelectorAll('#qv-toast, #st, #est')) {
      if (/^Error:|^Could not | failed: /.test(notice.textContent)) faults.add(notice.textContent);
    }
    const question = topmost('dialog, .menu');
    if (question) reply(question);
    const inTheWay = question ?? topmost('#busy');
    isAtRest = !inTheWay && !window.isCommandRunning();
    if (!isAtRest && performance.now() > deadline) {
      return { faults: [inTheWay ? `#${inTheWay.id} stays up` : 'The command does not end'], asked };
    }
  }
  return { faults: [...faults, ...window.diagnostics.splice(0).map(({ message }) => message)], asked };
}

/** Runs in the page. Answers which places hold a document. */
function returnToView(view: Scene['view']): boolean[] {
  const { CMP, DXFState, QE } = window;
  if (document.body.dataset.view !== view) window.setView(view);
  return [CMP.A, CMP.B, QE.E.bytes, DXFState.parsedA, DXFState.parsedB].map(Boolean);
}

/**
 * Works one control after another, and starts the scene afresh when one has spoilt it. The steps are
 * dispatched in the page, being many; whether a pointer can reach a control is for the features' own tests.
 */
export class Walker {
  private steps = 0;
  private documents: boolean[] = [];

  private constructor(
    readonly app: App,
    private readonly scene: Scene,
  ) {}

  static async enter(app: App, scene: Scene): Promise<Walker> {
    const walker = new Walker(app, scene);
    await walker.setScene();
    return walker;
  }

  /** A dialog is first cancelled, then called up again and accepted with its defaults. */
  async step(name: string, action: () => Promise<unknown>): Promise<void> {
    this.steps++;
    const asked = await this.attempt(name, action, 'cancel');
    if (asked.length > 0) await this.attempt(`${name}, accepted`, action, 'accept');
  }

  async restart(): Promise<void> {
    await this.app.start();
    await this.setScene();
  }

  /** A selector that has gone stale finds nothing, and nothing would then fail. */
  expectSteps(atLeast: number): void {
    expect(this.steps).toBeGreaterThanOrEqual(atLeast);
  }

  private async attempt(name: string, action: () => Promise<unknown>, answer: 'cancel' | 'accept'): Promise<string[]> {
    const { app, scene } = this;
    await action();
    const { faults, asked } = await app.page.evaluate(comeToRest, answer);
    if (faults.length > 0) expect.soft(faults, name).toEqual([]);
    if (this.isSpoilt(await app.page.evaluate(returnToView, scene.view))) await this.restart();
    return asked;
  }

  /** An empty scene must stay empty; any other must keep its documents, and may gain more. */
  private isSpoilt(documents: readonly boolean[]): boolean {
    if (!this.scene.open) return documents.includes(true);
    return this.documents.some((wasOpen, place) => wasOpen && !documents[place]);
  }

  private async setScene(): Promise<void> {
    const { app, scene } = this;
    await app.page.evaluate(standInForDesktop);
    await app.page.evaluate(returnToView, scene.view);
    await scene.open?.(app);
    await app.page.evaluate(comeToRest, 'cancel' as const);
    this.documents = await app.page.evaluate(returnToView, scene.view);
  }
}
