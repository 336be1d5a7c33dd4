/** The drop targets that show while a panel is dragged. */
import { html, render } from 'lit-html';
import { type Point, rectContains } from '#core/geometry';
import { lazy } from '#core/lazy';
import { type IconName, icon } from '#ui/icons/icon';
import { element } from '#ui/mount';
import { ZONES, type Zone } from './panels';
import { drawnRect } from './window-space';
import './compass.css';

/**
 * Typed by `Zone`, so a new zone does not compile until it has a target here. `float` has no
 * caption, and its span stays empty.
 */
const TARGETS: Record<Zone, { icon: IconName; label: string; caption?: string }> = {
  'left-up': { icon: 'dockLU', label: 'Left Up', caption: 'Top-Left Dock' },
  'left-down': { icon: 'dockLD', label: 'Left Down', caption: 'Bottom-Left Dock' },
  'right-up': { icon: 'dockRU', label: 'Right Up', caption: 'Top-Right Dock' },
  'right-down': { icon: 'dockRD', label: 'Right Down', caption: 'Bottom-Right Dock' },
  bottom: { icon: 'dockBtm', label: 'Bottom Console', caption: 'Horizontal Dock' },
  float: { icon: 'dockFloat', label: 'Drop Here or Anywhere to Float as Separate Window' },
};

const compass = lazy(() => element('div', { id: 'odock-dock-compass', className: 'odock-layer', hidden: true }));

/**
 * Draws the targets in the order of `ZONES`, which lets `aimCompass` match a child's index to its
 * zone. Without an argument no target is marked.
 */
function markTarget(marked?: Zone): void {
  const targets = ZONES.map((zone) => {
    const target = TARGETS[zone];
    return html`<div class="odock-compass-target${zone === marked ? ' active-drop' : ''}" data-zone=${zone}>
      ${icon(target.icon)}<b>${target.label}</b><span class="muted">${target.caption}</span>
    </div>`;
  });
  render(targets, compass());
}

/**
 * The targets are drawn before any drag, because `aimCompass` reads their rectangles before it
 * draws them again.
 */
export function buildDockCompass(): void {
  markTarget();
  document.body.append(compass());
}

export function showCompass(): void {
  compass().hidden = false;
}

/**
 * Clears the mark as well, so that the next drag does not open with the last target still lit.
 */
export function hideCompass(): void {
  compass().hidden = true;
  markTarget();
}

/** Marks the target under the pointer and answers its zone. Where targets overlap, the later one counts. */
export function aimCompass(pointer: Point): Zone | undefined {
  const targets = compass().children;
  // Over no target this is undefined, which `drop` takes as `float`.
  const zone = ZONES.findLast((_, index) => rectContains(drawnRect(targets[index]), pointer));
  markTarget(zone);
  return zone;
}
