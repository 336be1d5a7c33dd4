/*
 * Puts the whole ribbon together from the tab declarations. At each drawing the tabs are copied
 * with their data attributes, the active one gets the shared groups at its end, and the tool pill
 * and quick bar are placed after the tab strip. Choosing a tab goes through showRibbonTab, and the
 * active tab is read back on the next drawing.
 */
import { html, type TemplateResult } from 'lit-html';
import { type RibbonGroup, ribbon } from '#ui/ribbon';
import { stylesGroup } from '../../text/formatting/controls';
import { activeRibbonTab, showRibbonTab } from './active-tab';
import type { StudioTab } from './buttons';
import { documentAndExportTab } from './document-and-export';
import { homeTab } from './home';
import { insertAndDrawTab } from './insert-and-draw';
import { pageLayoutTab } from './page-layout';
import { quickBarView } from './quick-bar';
import { reviewAndMeasureTab } from './review-and-measure';
import { stampsAndCadTab } from './stamps-and-cad';
import { styleDockGroup } from './style-dock';
import { textAndFontTab } from './text-and-font';
import { toolPillView } from './tool-pill';

/**
 * The array order is handed to the ribbon as the order of the tabs.
 */
export const RIBBON_TABS: readonly StudioTab[] = [
  homeTab,
  textAndFontTab,
  insertAndDrawTab,
  stampsAndCadTab,
  reviewAndMeasureTab,
  pageLayoutTab,
  documentAndExportTab,
];

/** Groups that belong to several tabs. They stand at the end of the active one, and say by `hidden` where they apply. */
const CONTEXTUAL_GROUPS: readonly RibbonGroup[] = [stylesGroup, styleDockGroup];

/**
 * Returns new objects and leaves the declarations untouched, which matters because they are module
 * constants used again at every drawing.
 */
function completed(tab: StudioTab): StudioTab {
  // The group is spread after the default, so a group with data of its own replaces the whole data
  // object, egrp included.
  const own = tab.groups.map((group) => ({ data: { egrp: tab.key }, ...group }));
  return {
    ...tab,
    data: { etab: tab.key },
    groups: tab.key === activeRibbonTab() ? [...own, ...CONTEXTUAL_GROUPS] : own,
  };
}

export const ribbonView = (): TemplateResult =>
  ribbon({
    tabsId: 'edit-ribbon-tabs',
    tabs: RIBBON_TABS.map(completed),
    active: activeRibbonTab(),
    onSelect: showRibbonTab,
    trailing: html`${toolPillView()}${quickBarView()}`,
  });
