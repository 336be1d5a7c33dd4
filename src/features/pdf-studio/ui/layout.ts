/*
 * Builds the studio's frame once and keeps it current. The outer template places long-lived
 * elements such as the page stage and the side panel, and separate mounts fill the page view, the
 * panel and the size readout. All of them render again on studioChanged, which is therefore the
 * one signal a state change has to send.
 */
import { html } from 'lit-html';
import { element, type Mounted, mount } from '#ui/mount';
import { createFooter } from '#ui/status-bar';
import { viewHost } from '#ui/views';
import { studioChanged } from '../document/events';
import { currentDocument, hasDocument } from '../document/state';
import { statusLine } from '../document/status';
import { hudView } from '../view/hud';
import { pageStage, pageView, pageWrap, thumbnailStrip } from '../view/page-layers';
import { pageNoticeView } from '../view/page-notice';
import { rulerView } from '../view/ruler';
import { sizeLine } from './document-facts';
import { launchpadView } from './launchpad';
import { ribbonView } from './ribbon/ribbon';
import { sidePanel, sidePanelView } from './side-panel';
import { tabBarView } from './tab-bar';
import '../view/page-view.css';
import './studio.css';

/**
 * Empty until mountStudio has run, so renderStudio does nothing before that.
 */
let mounted: readonly Mounted[] = [];

/**
 * The sheet and the launchpad test hasDocument in opposite ways, so one of them shows at a time.
 * The sheet stays in the page while hidden.
 */
const pageArea = () => html`
  ${launchpadView()}
  <div class="studio-sheet" ?hidden=${!hasDocument()}>${rulerView()}${pageWrap()}</div>
  ${pageNoticeView()}
  ${hudView()}
`;

export function mountStudio(): void {
  const readout = element('span', { id: 'esz' });
  const footer = createFooter('edit', statusLine, readout);
  // The page view is put into the stage by hand because the outer template places only the stage,
  // while the page area is rendered into the view.
  pageStage().append(pageView());
  const studio = () => html`
    <div class="qv-edit-ribbon">${ribbonView()}</div>
    ${tabBarView()}
    <div class="studio-main">${thumbnailStrip()}${pageStage()}${sidePanel().element}</div>
    ${footer}
  `;
  mounted = [
    mount(viewHost('edit'), studio, [studioChanged]),
    mount(pageView(), pageArea, [studioChanged]),
    mount(sidePanel().content, sidePanelView, [studioChanged]),
    mount(readout, () => sizeLine(currentDocument()), [studioChanged]),
  ];
  // The panel's own handle collapses it too, and says so with a resize.
  window.addEventListener('resize', () => studioChanged.emit());
}

/** Renders at once, for a caller that goes on to read the result. */
export function renderStudio(): void {
  for (const part of mounted) part.flush();
}
