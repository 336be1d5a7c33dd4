import { compareChanged } from '#features/compare';
import { renderWorldViewMinimap } from '../world-view/minimap';
import { OrvaneDockManager } from './layout';
import { applySplitRatios } from './layout-pass';
import { activatePanel, applyPreset, dockPanel, setPanelVisibility, syncLayout } from './operations';
import { toggleLayoutPopover } from './popover';
import { paneElements, zoneElements } from './skeleton';

/** Scripts know the layout and its operations as one object. */
export const dockManagerForScripts = () =>
  Object.assign(OrvaneDockManager, {
    /** Start-up has built the docks by the time a script runs, so this only brings them up to date. */
    init: syncLayout,
    initialized: true,
    paneElements: paneElements(),
    zoneElements: zoneElements(),
    activatePanel,
    applyPreset,
    applySplitRatios,
    dockPanel,
    renderWorldViewMinimap,
    setPanelVisibility,
    syncLayout,
    syncVisibilityPanelUI: () => compareChanged.emit(),
    toggleLayoutPopover,
  });
