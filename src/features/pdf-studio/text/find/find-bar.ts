/*
 * Shows a search bar over the page stage and turns typing, keys and buttons into searches or steps
 * from hit to hit. Typing searches after a pause; Enter and F3 act at once. The query and hits
 * live in `F`, and the bar is drawn anew whenever `findChanged` fires. Closing the bar, or
 * switching documents, also drops the hits.
 */
import { html } from 'lit-html';
import { lazy } from '#core/lazy';
import { debounce } from '#platform/scheduling';
import { perform, registerCommands } from '#ui/commands';
import { type ButtonOptions, button } from '#ui/controls';
import { icon } from '#ui/icons/icon';
import { element, mount } from '#ui/mount';
import { documentSwitched, pagesReplaced } from '../../document/events';
import { inlineEditor } from '../../document/inline-editor';
import { currentDocument, hasDocument } from '../../document/state';
import { OPEN_A_PDF_FIRST, st } from '../../document/status';
import { escapeClosers } from '../../tools/session';
import { pageStage } from '../../view/page-layers';
import { countText, F, findChanged, forgetHits, runFind, stepFind } from './find';
import './find-bar.css';

declare module '#ui/commands' {
  interface Commands {
    find(): void;
    /** Shows the next or the previous hit; opens the find bar when there is no search. */
    findStep(step: number): Promise<void>;
  }
}

/**
 * Each input starts the wait over: letters typed 100 ms apart lead to one search, 250 ms after the
 * last.
 */
const TYPING_PAUSE_MS = 250;

const bar = lazy(() => element('div', { id: 'fbar', className: 'floating-bar', role: 'search', hidden: true }));

/**
 * Made once and reused, so drawing the bar again keeps the typed text and the focus.
 */
const field = lazy(() =>
  element('input', {
    id: 'fq',
    type: 'text',
    ariaLabel: 'Find',
    placeholder: 'Find text across all pages...',
    autocomplete: 'off',
    spellcheck: false,
  }),
);

/** The first hit may be on another page, which must not come up under a text that has been begun meanwhile. */
const searchAfterPause = debounce(() => {
  // A search that comes due while a text is being edited is dropped, not put off; Enter in the
  // field still starts it.
  if (!inlineEditor()) void runFind(field().value);
}, TYPING_PAUSE_MS);

function openFind(): void {
  if (!hasDocument()) {
    st(OPEN_A_PDF_FIRST);
    return;
  }
  // Shown first, since a hidden field cannot take the focus. Selecting its text lets typing
  // replace the last query.
  bar().hidden = false;
  field().focus();
  field().select();
}

function closeFind(): void {
  field().blur();
  bar().hidden = true;
  // A search still waiting would otherwise bring hits back after the bar has closed.
  searchAfterPause.cancel();
  forgetHits();
}

function searchOrStep(step: number): Promise<void> {
  searchAfterPause.cancel();
  // With "cat" searched and still in the field, this steps; once the field says "cats", it
  // searches anew and the direction is not used.
  return field().value === F.q ? stepFind(step) : runFind(field().value);
}

async function findStep(step: number): Promise<void> {
  if (F.hits.length > 0) await stepFind(step);
  else if (bar().hidden) openFind();
  else await searchOrStep(step);
}

function onKey(event: KeyboardEvent): void {
  // During composition, Enter confirms the characters of an input method and must not search.
  if (event.isComposing || !['Enter', 'F3', 'Escape'].includes(event.key)) return;
  event.preventDefault();
  event.stopPropagation();
  if (event.key === 'Escape') closeFind();
  else void perform(() => searchOrStep(event.shiftKey ? -1 : 1), 'Find');
}

const barButton = (options: ButtonOptions) => button({ className: 'btn quiet', ...options });

const barView = () => html`
  ${icon('search')}${field()}
  <span id="fc" class="muted" role="status">${countText()}</span>
  ${barButton({ id: 'fPrev', icon: 'chevronUp', title: 'Previous Match (Shift+Enter)', command: ['findStep', -1] })}
  ${barButton({ id: 'fNext', icon: 'chevronDown', title: 'Next Match (Enter)', command: ['findStep', 1] })}
  ${barButton({ id: 'fClose', icon: 'x', title: 'Close Search (Esc)', command: closeFind })}
`;

export function initFindBar(): void {
  registerCommands({ find: openFind, findStep });
  field().addEventListener('input', searchAfterPause);
  field().addEventListener('keydown', onKey);
  mount(pageStage().appendChild(bar()), barView, [findChanged]);
  // The answer tells whether there was an open bar to close.
  escapeClosers.add(() => {
    if (bar().hidden) return false;
    closeFind();
    return true;
  });
  documentSwitched.on(closeFind);
  // New pages make the old hits void, but the bar stays open with its text. Other documents' pages
  // do not matter here.
  pagesReplaced.on((document) => document === currentDocument() && forgetHits());
}
