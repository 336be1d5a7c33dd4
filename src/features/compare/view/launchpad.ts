/*
 * Draws what the viewport shows before a drawing is loaded: a card for each slot and two rows of
 * launch cards, with drop zones taking over once a document is there. Both sides ask
 * `hasDocument`, so one loaded slot is enough to switch from the launchpad to the zones. Cards
 * from elsewhere join through `addLaunchCard` and are merged with the built-in ones by row and
 * position. Clicks go through the command system, and drop targets are marked by `data-drop-slot`.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { createRegistry } from '#core/events';
import { SLOTS, type Slot } from '#core/slots';
import { type CommandRef, perform } from '#ui/commands';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { type IconName, icon } from '#ui/icons/icon';
import { setView } from '#ui/views';
import { compareChanged } from '../events';
import { hasDocument } from '../state';

export interface LaunchCard {
  id: string;
  row: 'modules' | 'operations';
  /** Its place in the row, from 1. */
  position: number;
  icon: IconName;
  title: string;
  /**
   * Handed to `t` as its second argument, next to the title. Without it the title stands alone.
   */
  titlePhrase?: string;
  line: string;
  tooltip: string;
  /**
   * Either a reference to a command or a function to call. Both go to `perform` together with the
   * card's title.
   */
  command: CommandRef | (() => unknown);
}

/**
 * These come before the added cards when the rows are put together, which decides the order where
 * positions are equal.
 */
const OWN_CARDS: readonly LaunchCard[] = [
  {
    id: 'qv-card-compare-drawings',
    row: 'modules',
    position: 1,
    icon: 'tabCompare',
    title: 'A/B Drawing Compare',
    titlePhrase: 'compareTab',
    line: '300–600 DPI Pixel & Vector Diff',
    tooltip: 'Open Base (A) and Revised (B) files',
    command: 'openA',
  },
  {
    id: 'qv-card-pdf-studio',
    row: 'modules',
    position: 2,
    icon: 'pdfStudio',
    title: 'PDF Markup Studio',
    titlePhrase: 'studioTab',
    line: 'Direct Type, GD&T, Measure & Pages',
    tooltip: 'Switch to PDF Studio',
    command: () => setView('edit'),
  },
  {
    id: 'qv-cmp-launch-ab',
    row: 'operations',
    position: 1,
    icon: 'open',
    title: 'Select A & B Pair',
    line: 'Load two files at once',
    tooltip: 'Select Base (A) and Revised (B) files',
    command: 'openA',
  },
];

/**
 * The text of each slot's card. The slot's letter supplies the rest, such as ids, icon and
 * command, so the keys here have to match `SLOTS`.
 */
const SLOT_CARDS = {
  A: {
    tag: 'REV A · OLD (RED)',
    title: 'Rev A — Old Reference Drawing (Red)',
    line: 'Original PDF, DXF, or CAM stack',
    action: 'Open Base (A)',
    actionPhrase: 'selectBaseA',
    tooltip: 'Open Base file (Rev A)',
  },
  B: {
    tag: 'REV B · NEW (GREEN)',
    title: 'Rev B — New Target Drawing (Green)',
    line: 'Modified PDF, DXF, or CAM stack',
    action: 'Open Revised (B)',
    actionPhrase: 'selectRevB',
    tooltip: 'Open Revised file (Rev B)',
  },
};

/**
 * Not exported, so that cards come in through `addLaunchCard`, which also has the launchpad drawn
 * again.
 */
const addedCards = createRegistry<LaunchCard>();

export function addLaunchCard(card: LaunchCard): void {
  addedCards.add(card);
  // The launchpad may be on screen already, and it is drawn again on this event. Without it a card
  // added late would wait for the next unrelated change.
  compareChanged.emit();
}

function slotCard(slot: Slot): TemplateResult {
  const { tag, title, line, action, actionPhrase, tooltip } = SLOT_CARDS[slot];
  // The lower-case letter goes into classes and ids, the slot itself into the command and icon:
  // for A these are "slot-a", "qv-cmp-open-a-btn" and "openA".
  const letter = slot.toLowerCase();
  return html`
    <div class="card slot-card slot-${letter}" data-drop-slot=${slot}>
      <span class="badge">${t(tag)}</span>
      <div class="qv-ws-slot-meta"><b>${t(title, `slot${slot}Title`)}</b><small>${t(line)}</small></div>
      ${button({ id: `qv-cmp-open-${letter}-btn`, icon: `open${slot}`, label: t(action, actionPhrase), title: tooltip, className: slot === 'A' ? 'btn primary' : 'btn', command: `open${slot}` })}
    </div>
  `;
}

const cardView = (card: LaunchCard): TemplateResult => html`
  <button type="button" id=${card.id} class="card" title=${card.tooltip} @click=${() => perform(card.command, card.title)}>
    ${icon(card.icon)}<b>${t(card.title, card.titlePhrase)}</b><span>${t(card.line)}</span>
  </button>
`;

/**
 * Sorting works on the new array that the filter returns, so neither list is reordered. The sort
 * is stable: an added module card with position 1 lands behind "A/B Drawing Compare" and before
 * the card at position 2.
 */
const cardsOf = (row: LaunchCard['row']): TemplateResult[] =>
  [...OWN_CARDS, ...addedCards.all()]
    .filter((card) => card.row === row)
    .sort((a, b) => a.position - b.position)
    .map(cardView);

/**
 * Hidden by an attribute and not removed, so the launchpad keeps its elements and is back as soon
 * as both slots are empty.
 */
export const launchpad = (): TemplateResult => html`
  <div id="empty" class="launchpad" ?hidden=${hasDocument()}>
    <header>
      <div class="qv-launchpad-badge section-label"><span>${t('COMPARE & CAM VERIFICATION WORKBENCH', 'ribReview')}</span></div>
      <h1 class="qv-launchpad-title">${t('Load Base (Rev A) & Revised (Rev B) Drawings', 'cmpLaunchTitle')}</h1>
      <p class="muted">PDF · RS-274X · Excellon · IPC-D-356 · DXF</p>
    </header>
    <div class="columns">${SLOTS.map(slotCard)}</div>
    <section class="launch-cards" aria-label="Workspace Actions">${cardsOf('modules')}</section>
    <div class="qv-ws-section-lbl section-label">${t('DIRECT OPERATIONS', 'menuTools')}</div>
    <div class="launch-operations">${cardsOf('operations')}</div>
  </div>
`;

/** Lies over a loaded drawing while files are dragged in; the launchpad's slot cards serve otherwise. */
export const dropZones = (): TemplateResult | typeof nothing =>
  hasDocument()
    ? html`<div class="drop-zones">${SLOTS.map(
        (slot) =>
          html`<div class="slot-${slot.toLowerCase()}" data-drop-slot=${slot}>${t(`Drop Rev ${slot} here`)}</div>`,
      )}</div>`
    : nothing;
