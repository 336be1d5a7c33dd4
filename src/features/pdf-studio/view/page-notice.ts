/** What the user must know before working on the page shown. It stays for as long as it holds. */
import { html, nothing } from 'lit-html';
import { damagedContentOn } from '#platform/damaged-content';
import { oversizedImageOn } from '#platform/oversized-images';
import { lackOn, undrawnOn } from '#platform/pdf-renderer';
import { pageRendered, type RenderedPage, studioChanged } from '../document/events';
import { currentDocument, type StudioDocument } from '../document/state';
import { knownDamage } from '../document/writer';
import { drawingFailure } from './page-renderer';

/** By version and page number: the renderer forgets a failed image once its page is left. */
const omissions = new WeakMap<Uint8Array, Map<number, string>>();

/**
 * Finds out what is left out of a page just rendered and files one text for it. undrawnOn is asked
 * first, then oversizedImageOn, then damagedContentOn, and lackOn's answer is the last resort; the
 * first to give an answer wins.
 */
async function noteOmission({ page }: RenderedPage): Promise<void> {
  // The bytes are picked up before the awaits, so an answer that comes after the user has turned
  // the page or changed tabs is still filed under the page it belongs to.
  const { doc, docBytes } = currentDocument();
  if (!doc || !docBytes) return;
  const { pageNumber } = page;
  const lack = lackOn(page);
  const undrawn = (await undrawnOn(page)) ?? (await oversizedImageOn(docBytes, pageNumber));
  const omission = undrawn
    ? `${undrawn}. It is in the file, but is not shown here`
    : ((await damagedContentOn(doc, docBytes, pageNumber)) ?? lack);
  if (!omission) return;
  // The inner map is created with the first note for these bytes and extended by later ones, since
  // set returns the map itself.
  omissions.set(docBytes, (omissions.get(docBytes) ?? new Map<number, string>()).set(pageNumber, omission));
  studioChanged.emit();
}

export function watchForOmissions(): void {
  pageRendered.on((rendered) => void noteOmission(rendered));
}

function noticesOf(document: StudioDocument): string[] {
  const { docBytes, cur, n } = document;
  if (!docBytes) return [];
  const damage = knownDamage(docBytes, n);
  // cur is 0-based, while the notes are keyed by the renderer's page number, which starts at 1.
  const omission = omissions.get(docBytes)?.get(cur + 1);
  const failure = drawingFailure(document);
  return [
    damage && `${damage} You can read it, but no markup or change can be saved.`,
    failure && `Page ${cur + 1} could not be drawn: ${failure}`,
    omission && `Page ${cur + 1} ${omission}.`,
  ].filter((text) => text !== undefined);
}

export function pageNoticeView() {
  const notices = noticesOf(currentDocument());
  if (notices.length === 0) return nothing;
  return html`<div id="enotice" role="alert">${notices.map((text) => html`<p class="notice tone-warning">${text}</p>`)}</div>`;
}
