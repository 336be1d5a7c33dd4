/*
 * Puts the compare view together. Fixed elements are nested by hand, while templates are mounted
 * into `render-root` elements of their own and drawn again on the events listed with each mount.
 * The ribbon's tabs are filled before the ribbon is mounted, and the panes are added once the side
 * panel is in place.
 */
import { html } from 'lit-html';
import { lazy } from '#core/lazy';
import { element, mount } from '#ui/mount';
import { createFooter } from '#ui/status-bar';
import { unitSystemChanged } from '#ui/unit-system';
import { viewHost } from '#ui/views';
import { addDifferencesPane } from '../differences/list-pane';
import { addTextPane } from '../differences/text-pane';
import { compareChanged, pageListed, sheetMoved } from '../events';
import { fillLayersTab } from '../ribbon/layers-tab';
import { fillReviewTab } from '../ribbon/review-tab';
import { compareRibbon } from '../ribbon/ribbon';
import { fillViewTab } from '../ribbon/view-tab';
import { curtainHandle } from '../sheet/curtain';
import { sheetElements } from '../sheet/elements';
import { compareStatusLine } from '../status';
import { openContextMenu } from './context-menu';
import { floatingBar } from './floating-bar';
import { dropZones, launchpad } from './launchpad';
import { pageBar } from './page-bar';
import { followPointerIn, positionReadout } from './position-readout';
import { compareSidePanel } from './side-panel';
import './compare-view.css';
import './launchpad.css';

/**
 * The plain elements around the viewport, which no template owns: `main` is the row of `centre` and the side panel,
 * `centre` the column that holds `vp`. Dock zones can be put into either.
 */
export const compareLayout = lazy(() => ({
  main: element('main', { className: 'compare-main' }),
  centre: element('div', { id: 'odock-center-col', className: 'compare-centre' }),
}));

/**
 * lit-html keeps one rendered template per container. Two templates mounted straight into `vp`
 * would replace each other, so each gets an element of its own, appended behind what is already
 * there.
 */
const renderRoot = (parent: HTMLElement): HTMLElement =>
  parent.appendChild(element('div', { className: 'render-root' }));

function mountPageBar(host: HTMLElement): void {
  const root = renderRoot(host);
  const bar = mount(root, pageBar, [compareChanged]);
  // The bar is flushed first, so that the lookup finds the button that is current now and not the
  // one of the last drawing. With "nearest" a button already in sight does not move.
  pageListed.on(() => {
    bar.flush();
    root.querySelector('[aria-current=page]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  });
}

function fillViewport(vp: HTMLElement): void {
  mount(renderRoot(vp), () => html`${curtainHandle()} ${launchpad()} ${dropZones()}`, [compareChanged]);
  // Also listens to `sheetMoved`, since its zoom label is worked out from `CMP.view.k`.
  mount(renderRoot(vp), floatingBar, [compareChanged, sheetMoved]);
  vp.addEventListener('contextmenu', openContextMenu);
  followPointerIn(vp);
}

export function buildCompareView(): void {
  const host = viewHost('compare');
  const { main, centre } = compareLayout();
  const { vp } = sheetElements();

  fillReviewTab();
  fillLayersTab();
  fillViewTab();
  mount(renderRoot(host), compareRibbon, [compareChanged, unitSystemChanged]);
  mountPageBar(host);

  // The order of appending is the order in the DOM: the viewport's column before the side panel,
  // and the footer below both.
  centre.append(vp);
  main.append(centre, compareSidePanel().element);
  host.append(main, createFooter('compare', compareStatusLine, positionReadout()));
  fillViewport(vp);

  addDifferencesPane();
  addTextPane();
}
