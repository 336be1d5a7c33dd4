/** The card of layout presets and of every panel's place. */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { Rect } from '#core/geometry';
import { lazy } from '#core/lazy';
import { button, fieldChecked } from '#ui/controls';
import { icon } from '#ui/icons/icon';
import { element, mount } from '#ui/mount';
import { allPanels, layoutChanged, OrvaneDockManager } from './layout';
import { applyPreset, dockPanel, setPanelVisibility } from './operations';
import { type DockPanel, ZONE_LABELS, ZONES } from './panels';
import { PRESETS } from './presets';
import { drawnRect, windowSize } from './window-space';
import './popover.css';

const NO_ANCHOR: Rect = { x: 0, y: 0, w: 0, h: 0 };
/**
 * Offsets in pixels from the anchor's bottom edge and from its right edge.
 */
const FROM_ANCHOR = { below: 6, leftOfItsRight: 375 };
const LEAST = { top: 38, left: 8 };
/**
 * Pixels kept between the card's top-left corner and the window's bottom and right edges. They are
 * fixed figures; the card itself is not measured.
 */
const ROOM_NEEDED = { below: 420, right: 390 };

/** Ends the listening of the open popover. */
let opening: AbortController | undefined;

/**
 * A card is lit by comparing ids with activePreset, which arrangeByPreset stores exactly as it was
 * given. An id that matches no preset therefore lights no card, even though the first preset's
 * arrangement is used.
 */
function presetCard({ id, name, description }: (typeof PRESETS)[number]): TemplateResult {
  const isActive = id === OrvaneDockManager.activePreset;
  return html`<button type="button" class="card${isActive ? ' on' : ''}" aria-pressed=${isActive} data-preset=${id} @click=${() => applyPreset(id)}>
    <b>${name}</b><span class="muted">${description}</span>
  </button>`;
}

/** One chip for each place; that of a visible panel is lit. */
const zoneChips = (panel: DockPanel): TemplateResult[] =>
  ZONES.map((zone) =>
    button({
      label: ZONE_LABELS[zone].short,
      title: ZONE_LABELS[zone].tooltip,
      className: 'chip',
      lit: panel.visible && panel.zone === zone,
      data: { panel: panel.id, zone },
      command: () => dockPanel(panel.id, zone),
    }),
  );

/**
 * A click changes the checkbox itself before any redraw. live() makes lit-html compare with the
 * box's actual state instead of the value it last rendered, so the box follows panel.visible even
 * when that value has not changed between two renders.
 */
const matrixRow = (panel: DockPanel): TemplateResult => html`<div class="odock-matrix-row">
  <label class="field check grow" title="Toggle ${panel.title} visibility">
    <input type="checkbox" data-panel=${panel.id} .checked=${live(panel.visible)} @change=${(event: Event) => setPanelVisibility(panel.id, fieldChecked(event))} />
    ${icon(panel.icon)}<span class="truncate">${panel.title}</span>
  </label>
  ${zoneChips(panel)}
</div>`;

/**
 * Reads the presets and panels from OrvaneDockManager at each render and keeps no state of its
 * own, so a change made elsewhere shows up at the next layoutChanged.
 */
const content = (): TemplateResult => html`
  <header>
    <div class="grow">
      <h3 class="row">${icon('layoutDock')}Multi-Zone Panel & Docking Manager</h3>
      <p class="muted">Position each panel Left-Up, Left-Down, Right-Up, Right-Down, Bottom, or Float</p>
    </div>
    ${button({ id: 'odock-pop-close', label: '×', title: 'Close', className: 'btn quiet small odock-close', command: closeLayoutPopover })}
  </header>
  <h4 class="section-label">1-CLICK EDA WORKSPACE PRESETS</h4>
  ${PRESETS.map(presetCard)}
  <h4 class="section-label">INDIVIDUAL PANEL DOCKING MATRIX</h4>
  ${allPanels(OrvaneDockManager).map(matrixRow)}
`;

/**
 * The open and close functions both reach the card through popover(), and its content is mounted
 * with layoutChanged as its trigger.
 */
const popover = lazy(() => {
  const card = element('div', {
    id: 'odock-layout-popover',
    role: 'dialog',
    ariaLabel: 'Panels & Layout',
    tabIndex: -1,
  });
  // The listener sits on the card, so Escape works while focus is inside it. That is why the card
  // has tabIndex -1, which lets a script focus it, and why toggleLayoutPopover focuses it on
  // opening.
  card.addEventListener('keydown', ({ key }) => key === 'Escape' && closeLayoutPopover());
  mount(card, content, [layoutChanged]);
  return document.body.appendChild(card);
});

/**
 * Puts the card under the anchor, then pulls it back by the room it needs. In a 1280 by 800
 * window, an anchor at x 1000, y 10, 100 wide and 30 high gives top 10 + 30 + 6 = 46 and left 1100
 * - 375 = 725; the limits 380 and 890 leave both alone. The window limits are applied last, so in
 * a small window they win over LEAST.
 */
function place(card: HTMLElement, anchor: Rect): void {
  const { width, height } = windowSize();
  const top = Math.max(LEAST.top, anchor.y + anchor.h + FROM_ANCHOR.below);
  const left = Math.max(LEAST.left, anchor.x + anchor.w - FROM_ANCHOR.leftOfItsRight);
  card.style.top = `${Math.min(top, height - ROOM_NEEDED.below)}px`;
  card.style.left = `${Math.min(left, width - ROOM_NEEDED.right)}px`;
}

/**
 * Does nothing when the card is not open, so it can be called from any handler. Aborting removes
 * the outside-press listener, and clearing `opening` is what marks the card as closed for the next
 * toggle.
 */
export function closeLayoutPopover(): void {
  if (!opening) return;
  opening.abort();
  opening = undefined;
  popover().hidden = true;
}

/** Without an anchor that is on screen it stands in the window's top-left corner. */
export function toggleLayoutPopover(anchor?: Element | null): void {
  if (opening) {
    closeLayoutPopover();
    return;
  }
  const card = popover();
  // Must come before focus(), since a hidden element cannot take focus.
  card.hidden = false;
  place(card, anchor ? drawnRect(anchor) : NO_ANCHOR);
  card.focus();
  // An aborted signal stays aborted, so each opening needs a controller of its own.
  opening = new AbortController();
  const closeFromOutside = (press: PointerEvent): void => {
    // A press on the anchor is left alone: closing here would make the toggle that follows from
    // the same click open the card again.
    if (!press.composedPath().some((target) => target === card || target === anchor)) closeLayoutPopover();
  };
  // Listening in the capture phase at the window lets this see presses whose handlers further down
  // stop propagation.
  window.addEventListener('pointerdown', closeFromOutside, { capture: true, signal: opening.signal });
}
