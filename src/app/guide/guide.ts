/*
 * Shows the Quick Guide, a modal that lists topics under section headings and can be narrowed by
 * tab or by search. Its state is the chosen tab and the query, both local to one opening of the
 * dialog. Each drawing passes them through searchGuide and lays out the sections that are left.
 * The texts are data from the section modules, joined here into one list.
 */
import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { button, fieldValue } from '#ui/controls';
import { openModal } from '#ui/modal';
import { type Tab, tabStrip } from '#ui/tabs';
import { keyHint } from '../keys/key-hint';
import { searchGuide } from './search';
import type { GuideSection, GuideTab, Topic } from './section';
import { CAM_SECTIONS } from './sections/boards';
import { COMPARE_SECTIONS } from './sections/comparing';
import { DXF_STUDIO_SECTIONS } from './sections/dxf-editing';
import { START_SECTIONS, WORKSPACE_SECTIONS } from './sections/general';
import { PDF_STUDIO_SECTIONS } from './sections/pdf-editing';
import './guide.css';

const TABS: readonly Tab<GuideTab | 'all'>[] = [
  { key: 'all', label: 'All' },
  { key: 'start', label: 'Getting Started' },
  { key: 'compare', label: 'Compare' },
  { key: 'cam', label: 'CAD & CAM' },
  { key: 'edit', label: 'PDF Studio' },
  { key: 'dxf', label: 'DXF Studio' },
  { key: 'workspace', label: 'Workspace' },
];

/**
 * This is also the order on the All tab, since searchGuide filters the list without sorting it.
 */
const SECTIONS = [
  ...START_SECTIONS,
  ...COMPARE_SECTIONS,
  ...CAM_SECTIONS,
  ...PDF_STUDIO_SECTIONS,
  ...DXF_STUDIO_SECTIONS,
  ...WORKSPACE_SECTIONS,
];

function sectionView({ title, view, topics }: GuideSection) {
  const topicView = ({ name, text, command }: Topic) => {
    // The view is passed along because a key is looked up for the view in which the section
    // applies. Without a command, or without a key for it, the badge is left out.
    const key = command && keyHint(command, view);
    return html`<div class="guide-topic"><dt>${name}</dt><dd class="muted">${text}</dd><dd>${key ? html`<kbd>${key}</kbd>` : nothing}</dd></div>`;
  };
  return html`<section><h3>${title}</h3><dl>${topics.map(topicView)}</dl></section>`;
}

function contentsView(tab: GuideTab | 'all', query: string) {
  const found = searchGuide(SECTIONS, tab, query);
  const contents =
    found.length > 0 ? found.map(sectionView) : html`<p class="empty-hint">Nothing here matches "${query}".</p>`;
  // A new element for each choice, so that its contents begin at their top.
  return keyed(`${tab} ${query}`, html`<div class="guide-contents grow selectable" tabindex="0">${contents}</div>`);
}

/** An unknown tab shows everything. */
export function showQuickGuideModal(firstTab = 'all'): void {
  // The argument may be any string, so it is looked up in the tab table: "edit" opens PDF Studio,
  // while "pdf" is no key and falls back to all.
  let tab = TABS.find(({ key }) => key === firstTab)?.key ?? 'all';
  let query = '';
  // A search moves to the All tab, so that a match under another tab is not hidden. The modal
  // variable is assigned further down, before any input can arrive.
  const search = (event: Event): void => {
    query = fieldValue(event).trim();
    tab = 'all';
    modal.refresh();
  };
  // The query is kept, so a tab chosen after a search shows the matches within that tab.
  const selectTab = (key: typeof tab): void => {
    tab = key;
  };
  const modal = openModal({
    id: 'qv-quick-guide-modal',
    title: 'Quick Guide',
    icon: 'help',
    width: 920,
    height: 760,
    header: () =>
      html`<input id="qv-guide-search" type="text" placeholder="Search the guide" aria-label="Search the guide" autofocus @input=${search} />`,
    body: () => [tabStrip({ tabs: TABS, active: tab, onSelect: selectTab }), contentsView(tab, query)],
    footer: ({ close }) => button({ label: 'Close', command: close }),
  });
}
