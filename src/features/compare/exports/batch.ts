/*
 * Compares two folders of PDFs pair by pair and shows the verdicts in a dialog that can save them
 * as CSV. compareFolders runs the whole course: two folder pickers, pairing by pairFiles, one
 * compareFilePair call after another under the busy display, then the dialog built by resultView.
 * The same list of FileComparison records feeds the table on screen and the saved rows, so both
 * show the same results in the same order.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { csvBytes } from '#core/csv';
import type { Slot } from '#core/slots';
import { counted } from '#core/text';
import { native } from '#platform/native';
import { dialog } from '#ui/dialog/dialog';
import { qvProgress, whileBusy } from '#ui/progress';
import { compareFilePair, type FileComparison, type FileVerdict, pairFiles } from './folder-compare';
import { announce, saveExport } from './save-export';
import './results.css';

/**
 * Heads both the table and the CSV. The order must match the cells in rowView and the row arrays
 * in compareFolders, and a heading that begins with "Lines" gets the numeric class in resultView.
 */
const HEADINGS = ['File', 'Result', 'Lines removed', 'Lines added', 'Details'];
const FOLDER_HEADINGS = ['Folder A', 'Folder B'];

/** Only a file that is the same byte for byte gets the colour of all being well. */
const TONES: Record<FileVerdict, string> = {
  Identical: 'tone-success',
  'Same text': 'tone-neutral',
  'No text': 'tone-neutral',
  'Text moved': 'tone-changed',
  'Text differs': 'tone-changed',
  'Pages differ': 'tone-changed',
  'Only in A': 'tone-info',
  'Only in B': 'tone-info',
  'Not compared': 'tone-danger',
};

const rowView = ({ name, verdict, removed, added, detail }: FileComparison) => html`<tr>
  <td>${name}</td>
  <td><span class="badge ${TONES[verdict]}">${verdict}</span></td>
  <td class="numeric">${removed}</td>
  <td class="numeric">${added}</td>
  <td class="muted">${detail}</td>
</tr>`;

function resultView(files: readonly FileComparison[], folders: Record<Slot, string>): TemplateResult {
  const identical = files.filter(({ verdict }) => verdict === 'Identical').length;
  // One such verdict is enough to bring up the notice that equal text does not prove equal
  // geometry.
  const unsure = files.some(({ verdict }) => verdict === 'Same text' || verdict === 'No text');
  return html`<div class="stack export-results">
    <p>${counted(files.length, 'drawing')}, ${identical} of them identical.</p>
    <p class="muted">A, the original: ${folders.A}<br>B, the revised: ${folders.B}</p>
    ${unsure ? html`<p class="notice tone-warning">Only text is compared here. A file marked "Same text" or "No text" is not identical: open the pair to compare its geometry.</p>` : nothing}
    <div class="export-results-list selectable" tabindex="0">
      <table class="table">
        <thead><tr>${HEADINGS.map((heading) => html`<th class=${heading.startsWith('Lines') ? 'numeric' : nothing}>${heading}</th>`)}</tr></thead>
        <tbody>${files.map(rowView)}</tbody>
      </table>
    </div>
  </div>`;
}

/** Compares the text of the equally named PDFs of two folders, and offers the results as a CSV file. */
export async function compareFolders(): Promise<void> {
  const original = await native.pickFolder({ title: 'Choose the folder of the original drawings', mode: 'pdf' });
  // The second picker opens only after the first gave a folder; cancelling either one ends the
  // command without a message.
  const revised =
    original && (await native.pickFolder({ title: 'Choose the folder of the revised drawings', mode: 'pdf' }));
  if (!original || !revised) return;
  const folders = { A: original.dir, B: revised.dir };
  if (folders.A === folders.B) {
    announce('Both are the same folder. Choose two folders to compare.');
    return;
  }
  const pairs = pairFiles(original, revised);
  if (pairs.length === 0) {
    announce('Neither folder holds a PDF drawing.');
    return;
  }
  const files: FileComparison[] = [];
  await whileBusy(async () => {
    for (const pair of pairs) {
      // files.length is the number already finished, so with 4 pairs the third reads "3 of 4" at a
      // fraction of 0.5. Pairs are awaited one by one, which keeps this count right and the
      // results in the order of pairs.
      qvProgress(`Comparing drawing ${files.length + 1} of ${pairs.length}`, files.length / pairs.length, pair.name);
      files.push(await compareFilePair(pair));
    }
  });
  // The comparison is already complete here; leaving the dialog without confirming merely skips
  // the CSV.
  if (!(await dialog('Batch folder compare', [{ type: 'html', content: resultView(files, folders) }], 'Save CSV')))
    return;
  // Both folder paths are repeated in each row, under FOLDER_HEADINGS, so a row still tells its
  // origin when taken out of the file.
  const rows = files.map(({ name, verdict, removed, added, detail }) => [
    ...[name, verdict, removed, added, detail],
    ...[folders.A, folders.B],
  ]);
  await saveExport('batch_compare.csv', csvBytes([[...HEADINGS, ...FOLDER_HEADINGS], ...rows], '\n'));
}
