/** The ways by which files come in, and what the program says and holds afterwards. */

import type { NamedBytes } from '#bridge/native';
import type { Slot } from '#core/slots';
import type { App } from '#tests/driver';
import { settled } from '#tests/driver/compare';

export type Road = (app: App, files: readonly NamedBytes[]) => Promise<void>;

export const dialog =
  (control: string): Road =>
  (app, files) =>
    app.choose(files, () => app.press(control));

export const drop: Road = (app, files) => app.drop(files, '.view:visible');

/** As the shell hands over the files of a command line. */
export const external =
  (slot: Slot | null): Road =>
  async ({ page }, files) => {
    for (const { name, bytes } of files) {
      const request = { name, path: '', slot, b64: Buffer.from(bytes).toString('base64') };
      await page.evaluate((file) => window.openExternal(file), request);
    }
  };

/** Drops a pair on Compare, confirms the dialog that it brings up, and waits for the result. */
export async function compareDropped(app: App, files: readonly NamedBytes[], confirm: string): Promise<void> {
  await drop(app, files);
  await app.press(confirm);
  await settled(app);
}

/** From now on, gathers every text that the toast and the status lines show. Answers a way to read them. */
export async function listenToNotices({ page }: App): Promise<() => Promise<string>> {
  const heard = await page.evaluateHandle(() => {
    const texts: string[] = [];
    new MutationObserver((changes) => {
      for (const { target } of changes) {
        const line = (target instanceof Element ? target : target.parentElement)?.closest('#qv-toast, #st, #est');
        if (line) texts.push(line.textContent);
      }
    }).observe(document.body, { subtree: true, childList: true, characterData: true });
    return texts;
  });
  return () => heard.evaluate((texts) => texts.join('\n'));
}

/** What is open in all three views. */
export const openWork = ({ page }: App) =>
  page.evaluate(() => {
    const { CMP, CompareParams, CAMState, DXFState, TABS } = window;
    return {
      compare: [CMP.names, CMP.gen, CMP.cur?.regions.length, CompareParams.dx],
      layers: [...CAMState.layersA, ...CAMState.layersB].map(({ name }) => name),
      parts: CAMState.bomItems.length,
      drawings: [DXFState.parsedA, DXFState.parsedB].map((drawing) => drawing?.entities.length),
      documents: TABS.list.map(({ name, n }) => [name, n]),
    };
  });
