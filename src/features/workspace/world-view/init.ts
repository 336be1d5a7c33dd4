import {
  addToCompareRibbon,
  compareChanged,
  contextMenuSources,
  cornerOverlays,
  painted,
  sheetMoved,
} from '#features/compare';
import { pageRendered } from '#features/pdf-studio';
import { checklistChanged } from '#features/review';
import { oncePerFrame } from '#platform/scheduling';
import { registerCommands } from '#ui/commands';
import { currentView, viewShown } from '#ui/views';
import { renderWorldViewMinimap, toggleWorldView } from './minimap';
import { isWorldViewActive, showsWorldView, worldViewChanged } from './mode';
import { hasRoomForMap } from './sources';
import { discardThumbnail } from './thumbnail';

declare module '#ui/commands' {
  interface Commands {
    toggleWorldView(force?: boolean): boolean;
  }
}

/** Repaints can come with every frame; the map follows them no faster than this. */
const REDRAW_INTERVAL_MS = 600;

/** The map with its distance from the edges. */
const CORNER = { width: 190, height: 196 };
const NOTHING = { width: 0, height: 0 };

function addControls(): void {
  registerCommands({ toggleWorldView });
  addToCompareRibbon('optics', 1, [
    {
      id: 'rib-world-view-toggle',
      icon: 'globe',
      label: 'World View',
      title: 'Toggle 2D World View Radar Overview',
      command: 'toggleWorldView',
      lit: isWorldViewActive,
    },
  ]);
  contextMenuSources.add({ section: 'view', entries: () => [{ l: 'World View', ic: 'globe', a: 'toggleWorldView' }] });
  worldViewChanged.on(() => compareChanged.emit());
}

function redrawOnTimer(): void {
  // DXF Studio's canvas changes with every pointer move, and is only as large as the window.
  if (currentView() === 'dxf') discardThumbnail();
  renderWorldViewMinimap();
}

export function initWorldViewMinimap(): void {
  const redrawSoon = oncePerFrame(renderWorldViewMinimap);
  addControls();
  cornerOverlays.add(() => (showsWorldView(hasRoomForMap()) ? CORNER : NOTHING));
  for (const signal of [painted, pageRendered, viewShown]) signal.on(discardThumbnail);
  for (const signal of [sheetMoved, checklistChanged, viewShown]) signal.on(redrawSoon);
  worldViewChanged.on(renderWorldViewMinimap);
  setInterval(redrawOnTimer, REDRAW_INTERVAL_MS);
  renderWorldViewMinimap();
}
