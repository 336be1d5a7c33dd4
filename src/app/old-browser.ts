import { html } from 'lit-html';
import { button } from '#ui/controls';
import { openModal } from '#ui/modal';

const PROBLEM = 'This browser is too old to open PDFs. Orvane Pro needs Chromium, Chrome or Edge 119 or later.';

/** Without `Promise.withResolvers` the PDF renderer fails on every file, as if none was valid. */
export function warnOfOldBrowser(): void {
  if ('withResolvers' in Promise) return;
  // For automated runs, which print it.
  console.error(PROBLEM);
  openModal({
    id: 'old-browser',
    title: 'Please update the browser',
    insistent: true,
    body: () => html`<p>${PROBLEM}</p>`,
    footer: ({ close }) => button({ label: 'OK', className: 'btn primary', command: close }),
  });
}
