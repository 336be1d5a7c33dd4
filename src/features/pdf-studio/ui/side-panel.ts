/*
 * Holds the studio's side panel with its Info and Comments tabs. The frame is created on demand,
 * the open tab is kept in a module variable, and sidePanelView draws the contents from the current
 * document. Changes to the tab go through setTab, which announces them so that the studio can be
 * drawn again.
 */
import { html, type TemplateResult } from 'lit-html';
import { lazy } from '#core/lazy';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element } from '#ui/mount';
import { createSidePanel } from '#ui/side-panel';
import { tabStrip } from '#ui/tabs';
import { studioChanged } from '../document/events';
import { currentDocument } from '../document/state';
import { countThreads, describeDocument } from './document-facts';

/** "t" is the Info pane, "c" the comments. */
type PanelTab = 't' | 'c';

const PANEL_INDEX = 1;

let activeTab: PanelTab = 't';

/**
 * The panel starts collapsed and hidden. Later calls change this same panel's state, so the code
 * counts on sidePanel() returning one lasting object.
 */
export const sidePanel = lazy(() => {
  const panel = createSidePanel(PANEL_INDEX, 'etools');
  panel.element.classList.add('qv-collapsed');
  panel.element.hidden = true;
  return panel;
});

/** The column that the list of comments fills. */
export const commentsPane = lazy(() => element('div', { className: 'studio-pane' }));

/**
 * Assign before emitting, or a listener that draws at once would still see the old tab.
 */
export function setTab(tab: PanelTab): void {
  activeTab = tab;
  studioChanged.emit();
}

export const isPanelShown = (): boolean => !sidePanel().isCollapsed();

/** Opens on the comments. */
export function showPanel(shown: boolean): void {
  // Visibility and collapse are set together, since isPanelShown looks only at the collapse.
  // setTab comes last so that its event finds both already up to date; it runs on closing too.
  sidePanel().element.hidden = !shown;
  sidePanel().toggle(!shown);
  setTab('c');
}

export const togglePanel = (): void => showPanel(!isPanelShown());

function inspectorView(): TemplateResult {
  const facts = describeDocument(currentDocument());
  return html`<div class="card studio-inspector selectable">
    <h3 id="eInfoName">${facts.name}</h3>
    <p id="eInfoSub" class="muted">${facts.place}</p>
    <dl>
      <dt>${t('Page size')}</dt><dd id="eInfoDim">${facts.pageSize}</dd>
      <dt>${t('Pages', 'pagesTab')}</dt><dd id="eInfoPages">${facts.pages}</dd>
      <dt>${t('File size')}</dt><dd id="eInfoSize">${facts.fileSize}</dd>
      <dt>${t('Markups', 'markupsTab')}</dt><dd id="eInfoAnnots">${facts.markups}</dd>
    </dl>
  </div>`;
}

const countedCommentsLabel = (): string => `${t('Comments', 'commentsTab')} (${countThreads(currentDocument())})`;

/**
 * With no threads the button reads plain "Comments", with three "Comments (3)"; the tab inside the
 * panel shows the count even at 0.
 */
export const commentsLabel = (): string =>
  countThreads(currentDocument()) > 0 ? countedCommentsLabel() : t('Comments', 'commentsTab');

/**
 * Both panes stay in the page and are switched by hidden, so the comments column keeps its place
 * while Info is open.
 */
export const sidePanelView = (): TemplateResult => html`
  <div class="studio-panel-tabs">
    ${tabStrip<PanelTab>({
      tabs: [
        { key: 't', id: 'tTab', icon: 'info', label: t('Info', 'propertiesBtn') },
        { key: 'c', id: 'cTab', icon: 'comment', label: countedCommentsLabel() },
      ],
      active: activeTab,
      onSelect: setTab,
      className: 'grow',
    })}
    ${button({
      icon: 'next',
      title: t('Close Comments Panel'),
      className: 'btn quiet small qv-sidebar-collapse-btn',
      command: () => showPanel(false),
    })}
  </div>
  <div id="pTools" class="scroll" role="tabpanel" ?hidden=${activeTab !== 't'}>${inspectorView()}</div>
  <div id="pComments" class="studio-pane" role="tabpanel" ?hidden=${activeTab !== 'c'}>${commentsPane()}</div>
`;
