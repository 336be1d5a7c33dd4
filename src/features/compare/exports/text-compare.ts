/*
 * Compares the text of the two open drawings and shows the removed and added lines in a dialog
 * that offers them as a file. The analysis is brought up to date first, then the texts are
 * compared with redacted lines withheld. That one result feeds both the dialog and the file, which
 * share summary and caveats, but only the dialog cuts the list short.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { counted, encodeUtf8 } from '#core/text';
import type { LineChange } from '#engines/raster';
import { dialog } from '#ui/dialog/dialog';
import { qvProgress, whileBusy } from '#ui/progress';
import { bringUpToDate } from '../analysis/up-to-date';
import { CMP } from '../state';
import { setCompareStatus } from '../status';
import { compareTexts, type PageTextChanges, pagesNamed, type TextComparison } from './document-text';
import { withoutRedactedLines } from './redacted-lines';
import { namedAfterRevA, saveExport } from './save-export';
import './results.css';

/** The dialog shows no more lines than this; the file has them all. */
const MOST_LINES_SHOWN = 2000;

const SIGNS = { r: '-', a: '+' };
const TONES = { r: 'tone-removed', a: 'tone-added' };

function summaryOf({ pages, removed, added, textless, pageCount }: TextComparison): string {
  // Has to come first: without readable text there are no changes either, and the next line would
  // report no differences on 0 pages.
  if (textless.length === pageCount) return 'Neither drawing has text that can be read.';
  if (pages.length === 0) return `No text differences on ${counted(pageCount - textless.length, 'page')}.`;
  return `${counted(removed, 'line')} removed and ${added} added, on ${counted(pages.length, 'page')} of ${pageCount}.`;
}

function caveatOf({ textless, reordered }: TextComparison): string {
  const caveats = [
    reordered.length > 0 &&
      `Some lines stand in another order on ${pagesNamed(reordered)}: values may have changed places.`,
    textless.length > 0 &&
      `There is no text to compare on ${pagesNamed(textless)}. Scanned or outlined lettering shows only in the visual comparison.`,
  ];
  // A condition that fails leaves `false` in the list. With none met the result is an empty
  // string, which both the dialog and the file leave out.
  return caveats.filter(Boolean).join(' ');
}

/**
 * Spends one allowance across the pages in order. With 1500 and 800 changes, the second page shows
 * its first 500, and later pages drop out along with their headings.
 */
function firstLines(pages: readonly PageTextChanges[]): PageTextChanges[] {
  let room = MOST_LINES_SHOWN;
  return pages.flatMap(({ n, changes }) => {
    const shown = changes.slice(0, room);
    room -= shown.length;
    return shown.length > 0 ? [{ n, changes: shown }] : [];
  });
}

const lineView = ({ kind, text }: LineChange) =>
  html`<div class="text-change mono ${TONES[kind]}"><b class="toned">${SIGNS[kind]}</b><span>${text}</span></div>`;

function resultView(comparison: TextComparison): TemplateResult {
  const caveat = caveatOf(comparison);
  // Zero or less when everything fits, and then no note appears; 2300 changes give 300 more lines.
  const unshown = comparison.removed + comparison.added - MOST_LINES_SHOWN;
  return html`<div class="stack export-results">
    <p>${summaryOf(comparison)}</p>
    ${caveat ? html`<p class="notice tone-warning">${caveat}</p>` : nothing}
    <div class="export-results-list selectable" tabindex="0" ?hidden=${comparison.pages.length === 0}>
      ${firstLines(comparison.pages).map(({ n, changes }) => html`<h3 class="section-label">Page ${n}</h3>${changes.map(lineView)}`)}
    </div>
    ${unshown > 0 ? html`<p class="muted">The exported file has ${counted(unshown, 'more line')}.</p>` : nothing}
  </div>`;
}

function fileText(comparison: TextComparison): string {
  const head = [`--- ${CMP.names.A}`, `+++ ${CMP.names.B}`, summaryOf(comparison), caveatOf(comparison)];
  const pages = comparison.pages.map(({ n, changes }) =>
    [`Page ${n}`, ...changes.map(({ kind, text }) => `${SIGNS[kind]} ${text}`)].join('\n'),
  );
  return `${[head.filter(Boolean).join('\n'), ...pages].join('\n\n')}\n`;
}

/** Shows the lines of text that were removed and added, and offers them as a file. */
export async function showTextDifferences(): Promise<void> {
  await whileBusy(bringUpToDate);
  // Read after the wait, so that a slot filled or emptied meanwhile counts as it is now.
  const { A, B } = CMP;
  if (!A || !B) {
    setCompareStatus('Open A and B first.');
    return;
  }
  const comparison = await whileBusy(() =>
    compareTexts(A, B, {
      // Counts finished pages: page 1 of 4 stands at 0 and page 4 at 0.75.
      onPage: (n, count) => qvProgress(`Comparing the text of page ${n} of ${count}`, (n - 1) / count),
      censor: withoutRedactedLines,
    }),
  );
  // Both are made before the dialog opens, so the file matches the comparison shown even if the
  // drawings change while it is open.
  const [name, text] = [namedAfterRevA('text_differences.txt'), fileText(comparison)];
  const wanted = await dialog(
    'Text differences',
    [{ type: 'html', content: resultView(comparison) }],
    'Export as text',
  );
  if (wanted) await saveExport(name, encodeUtf8(text));
}
