/*
 * Draws one comment as a card and connects it to the document: a click or Enter on the card shows
 * the comment on its page, while the footer buttons start the changes. The card holds no state of
 * its own, so what it shows is only as fresh as the comment and the `selected` flag of the last
 * rendering.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { classMap } from 'lit-html/directives/class-map.js';
import { styleMap } from 'lit-html/directives/style-map.js';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { isResolved, statusOf } from '../annotations/notes';
import type { PdfComment } from '../document/comment';
import { currentDocument } from '../document/state';
import { selectComment } from '../tools/comments';
import { goto } from '../view/navigation';
import { delC, editC, replyTo, toggleRes } from './actions';

function show(comment: PdfComment): void {
  // The page is turned only when the comment lies on another one, and the selection does not wait
  // for the turn to finish.
  if (comment.page !== currentDocument().cur) void goto(comment.page);
  selectComment(comment);
}

function actionsView(comment: PdfComment): TemplateResult {
  const action = (label: string, run: (comment: PdfComment) => unknown) =>
    button({ label: t(label), className: 'btn small quiet', command: () => run(comment) });
  // Answering and resolving belong to the comment that began the thread, so a reply offers only
  // Edit and Delete.
  return html`<footer>
    ${comment.irt ? nothing : action('Reply', replyTo)}
    ${action('Edit', editC)}
    ${comment.irt ? nothing : action(isResolved(comment) ? 'Reopen' : 'Resolve', toggleRes)}
    ${action('Delete', delC)}
  </footer>`;
}

export function card(comment: PdfComment, selected: boolean): TemplateResult {
  const { irt, type, page, author, date, contents, color } = comment;
  const resolved = isResolved(comment);
  const onClick = ({ target }: Event): void => {
    // Clicks on the footer buttons bubble up to the card. Without this check, Delete would also
    // turn to the comment it is removing.
    if (!(target instanceof Element && target.closest('button'))) show(comment);
  };
  const onKey = (event: KeyboardEvent): void => {
    // Enter on a focused button bubbles up as well, so only a key pressed on the card itself
    // counts.
    if (event.key === 'Enter' && event.target === event.currentTarget) show(comment);
  };
  return html`<article
    class="card comment ${classMap({ reply: irt !== null, resolved, on: selected })}"
    style=${styleMap({ '--comment-color': color })}
    tabindex="0"
    aria-current=${selected}
    @click=${onClick}
    @keydown=${onKey}
  >
    <header>
      <b>${t(irt ? 'Reply' : type)}</b>
      <span>p.${page + 1}</span>
      <span class="truncate">${author || t('Unknown')}</span>
      <time>${date}</time>
      ${comment.state ? html`<span class="badge ${resolved ? 'tone-success' : ''}">${t(statusOf(comment))}</span>` : nothing}
    </header>
    <p class="selectable" dir="auto">${contents || html`<i class="muted">${t('(no text)')}</i>`}</p>
    ${actionsView(comment)}
  </article>`;
}
