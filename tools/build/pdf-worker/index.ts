/** The worker of the PDF renderer, with what it leaves out or draws wrongly put right. */
import { readFileSync } from 'node:fs';
import { minifySync } from 'vite';
import { ANCHORS } from './anchors.ts';

const WORKER = '../../../node_modules/pdfjs-dist/legacy/build/pdf.worker.mjs';

const read = (path: string): string => readFileSync(new URL(path, import.meta.url), 'utf8');

export function workerSource(): string {
  let source = read(WORKER);
  for (const [found, changed] of ANCHORS) {
    const parts = source.split(found);
    if (parts.length !== 2) throw new Error(`The PDF renderer has changed: it has no single "${found}".`);
    source = parts.join(changed);
  }
  const licence = source.slice(0, source.indexOf('*/') + 2);
  const joined = [source, read('drawing.js'), read('text.js')].join('\n');
  return `${licence}\n/* Changed for Orvane Pro. */\n${minifySync('pdf.worker.mjs', joined, { module: true }).code}`;
}
