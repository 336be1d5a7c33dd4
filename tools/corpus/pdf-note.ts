/** Notes what the program reads of real PDFs, to hold what a new renderer reads against the note from before. */
import { spawnSync } from 'node:child_process';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { messageOf } from '#core/errors';
import { isPdfName } from '#core/file-kinds';
import type { App } from '#tests/driver/app';
import { PdfStudio } from '#tests/driver/pdf-studio';
import type { Corpus } from './check';
import { checkInTheProgram, openInStudio } from './in-the-program';
import { Expected } from './pdf-facts';

/** The words of the page on screen with their places and faces, the sizes of its pictures, and the marks of the renderer. */
const readPage = (app: App): Promise<string[]> =>
  app.page.evaluate(async () => {
    const { doc, cur, wordItems } = window.QE.E;
    const page = await doc?.getPage(cur + 1);
    const words = wordItems.map(({ str, x, base, w, h, fam, bold, italic, parentItem }) => {
      const place = [x, base, w, h].map(Math.round).join(' ');
      return [str, place, fam, bold && 'bold', italic && 'italic', parentItem?.written && 'plotted'];
    });
    const objects = [...(page?.objs ?? []), ...(page?.commonObjs ?? [])].map(([id, object]) => {
      if (object === null) return ['mark', id.split('_')[0]];
      return object.width ? ['picture', object.width, object.height] : [];
    });
    return [...words, ...objects].map((facts) => facts.filter(Boolean).join('  '));
  });

async function readPdf(app: App, path: string, password?: string): Promise<string[]> {
  await openInStudio(new PdfStudio(app), path, password);
  const lines: string[] = [];
  for (let index = 0; index < (await app.page.evaluate(() => window.QE.E.n)); index++) {
    await app.page.evaluate((page) => window.QE.goto(page), index);
    await app.page.waitForFunction(() => window.QE.E.isRead);
    lines.push(...(await readPage(app)).filter(Boolean));
  }
  return lines;
}

/** Where there is a note already, it is kept, and git says what is read otherwise now. Answers whether nothing is. */
export async function notePdfs({ folder, files, expected }: Corpus, note: string): Promise<boolean> {
  const { pdf } = v.parse(Expected, expected);
  const readable = files.filter((name) => isPdfName(name) && !pdf[name]?.unreadable);
  let text = '';
  await checkInTheProgram(readable, async (app, file) => {
    const lines = await readPdf(app, join(folder, file), pdf[file]?.password).catch((error) => [messageOf(error)]);
    text += [file, ...lines].join('\n  ').concat('\n');
    return [];
  });
  const isFirst = !existsSync(note);
  writeFileSync(isFirst ? note : `${note}.now`, text);
  return (
    isFirst || spawnSync('git', ['diff', '--no-index', '-U0', note, `${note}.now`], { stdio: 'inherit' }).status === 0
  );
}
