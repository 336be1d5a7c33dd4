/*
 * Renders the strip of open documents and turns clicks on it into switching, closing and a context
 * menu. Each render asks anew for the open documents, the current one and whether a further one is
 * being opened, so the strip holds no state of its own. Clicks on a tab run through perform, while
 * the menu's entries hand their actions to showCtx.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { native } from '#platform/native';
import { perform } from '#ui/commands';
import { showCtx } from '#ui/menu';
import { isOpeningNewTab } from '../document/open';
import { currentDocument, type StudioDocument } from '../document/state';
import { closeOtherTabs, closeTab, hasUnsavedWork, openDocuments, switchTo } from '../document/tabs';

const MIDDLE_BUTTON = 1;

function showTabMenu(event: MouseEvent, document: StudioDocument): void {
  event.preventDefault();
  const { path } = document;
  showCtx(event.clientX, event.clientY, [
    { l: 'Close tab', ic: 'x', a: () => closeTab(document) },
    { l: 'Close other tabs', dis: openDocuments().length < 2, a: () => closeOtherTabs(document) },
    '-',
    { l: 'Show in folder', ic: 'folder', dis: !path, a: () => path && native.reveal(path) },
  ]);
}

function tabView(document: StudioDocument): TemplateResult {
  // While a new tab is opening, the "..." placeholder is the lit one, so the current document's
  // tab gives up its highlight.
  const on = document === currentDocument() && !isOpeningNewTab();
  const close = (event: Event): void => {
    // The close button lies inside the tab, so a click left to bubble would also run switchTo on
    // the document being closed.
    event.stopPropagation();
    void perform(() => closeTab(document));
  };
  return html`<div
    class="tab${on ? ' on' : ''}"
    role="tab"
    aria-selected=${on}
    title=${document.path ?? document.name}
    @click=${() => perform(() => switchTo(document))}
    @auxclick=${(event: MouseEvent) => event.button === MIDDLE_BUTTON && close(event)}
    @contextmenu=${(event: MouseEvent) => showTabMenu(event, document)}
  ><span class="truncate">${document.name}${hasUnsavedWork(document) ? ' •' : ''}</span><button
    type="button"
    class="x"
    title="Close (Ctrl+W)"
    aria-label="Close"
    @click=${close}
  >×</button></div>`;
}

/** One document needs no tabs. A document still being opened stands as "...". */
export function tabBarView(): TemplateResult {
  const opening = isOpeningNewTab();
  // The placeholder counts as a tab: one open document plus one being opened makes 2 and shows the
  // strip, one alone makes 1 and hides it.
  return html`<div id="etabs" class="tabs" role="tablist" ?hidden=${openDocuments().length + Number(opening) < 2}>
    ${openDocuments().map(tabView)}${opening ? html`<div class="tab on" role="tab" aria-selected="true">...</div>` : nothing}
  </div>`;
}
