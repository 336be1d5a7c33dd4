/*
 * Renders the start page of the studio: a card for each of the two slots, then a row of general
 * operations. The texts and commands are held in constant tables, and the templates turn an entry
 * into a card. Cards do no work themselves: a press hands a command to the shared command system.
 * The caller decides whether the page is shown.
 */
import { html, type TemplateResult } from 'lit-html';
import type { Slot } from '#core/slots';
import { type CommandRef, perform } from '#ui/commands';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { type IconName, icon } from '#ui/icons/icon';

/**
 * In the order of the parameters of `t`, into which a card's title is spread.
 */
type Phrase = readonly [english: string, key: string];

interface OperationCard {
  id: string;
  icon: IconName;
  title: Phrase;
  line: string;
  tooltip: string;
  /**
   * Either a command's name or a tuple of name and argument, such as `dxfNew` with `mm`.
   */
  command: CommandRef;
}

/**
 * Indexed by slot, so the keys must be the slot letters. `role` becomes part of element ids, as in
 * `dxf-lp-base-title`, and changing it changes those ids.
 */
const SLOT_CARDS = {
  A: {
    role: 'base',
    tone: 'tone-removed',
    title: 'Base CAD Drawing (Slot A)',
    line: 'Original AutoCAD .dxf reference drawing',
    action: 'Open Base DXF (A)',
    tooltip: 'Open Base AutoCAD DXF (Slot A)',
  },
  B: {
    role: 'rev',
    tone: 'tone-added',
    title: 'Revised CAD Drawing (Slot B)',
    line: 'Modified AutoCAD .dxf target drawing',
    action: 'Open Revised DXF (B)',
    tooltip: 'Open Revised AutoCAD DXF (Slot B)',
  },
};

/**
 * The order here is the order on the page, and it numbers the ids of the texts: the first entry
 * gets `dxf-lp-card1-t`. Putting a card in between shifts the ids of those after it.
 */
const OPERATIONS: readonly OperationCard[] = [
  {
    id: 'dxf-empty-new-mm',
    icon: 'blank',
    title: ['New Blank DXF (MM)', '{newDxf} (MM)'],
    line: 'Create metric CAD sheet with standard layers',
    tooltip: 'Create New Blank AutoCAD DXF Sheet (Metric mm)',
    command: ['dxfNew', 'mm'],
  },
  {
    id: 'dxf-empty-new-mils',
    icon: 'blank',
    title: ['New Blank DXF (MILS)', '{newDxf} (MILS)'],
    line: 'Create IPC English CAD sheet in mils',
    tooltip: 'Create New Blank AutoCAD DXF Sheet (English mils)',
    command: ['dxfNew', 'mils'],
  },
  {
    id: 'dxf-empty-pair',
    icon: 'tabCompare',
    title: ['Compare DXF Pair (A↔B)', 'cardCmpDxf'],
    line: 'Load two .dxf files for vector overlay diff',
    tooltip: 'Select Two AutoCAD DXF Files (Rev A & Rev B) for Vector Compare',
    command: 'dxfOpen',
  },
  {
    id: 'dxf-empty-layers',
    icon: 'layers',
    title: ['Layer Setup & Filter', 'compareLayers'],
    line: 'Configure compared, locked & frozen layers',
    tooltip: 'Open Pre-Compare DXF Layer Selector',
    command: 'showDXFPreCompareModal',
  },
];

/**
 * The slot letter is worked into icon names, translation keys and ids. For A they are `openA`,
 * `slotATitle` and `dxf-empty-open-a`, and the button runs `dxfOpen` with A. Slot A alone gets the
 * primary button.
 */
function slotCard(slot: Slot): TemplateResult {
  const { role, tone, title, line, action, tooltip } = SLOT_CARDS[slot];
  // Ids use the small letter, while icons, keys and the command take the slot as it is.
  const letter = slot.toLowerCase();
  return html`
    <div class="card slot-card ${tone}" data-drop-slot=${slot}>
      <span class="badge">${t(`REV ${slot}`)}</span>
      <div class="qv-ws-slot-meta">
        <b id="dxf-lp-${role}-title">${t(title, `slot${slot}Title`)}</b>
        <small id="dxf-lp-${role}-sub">${t(line)}</small>
      </div>
      ${button({
        id: `dxf-empty-open-${letter}`,
        icon: `open${slot}`,
        label: t(action, `open${slot}`),
        labelId: `dxf-lp-btn-${letter}`,
        title: tooltip,
        className: slot === 'A' ? 'btn primary' : 'btn',
        command: ['dxfOpen', slot],
      })}
    </div>
  `;
}

/**
 * `perform` is given the English title, whatever language the card is shown in.
 */
const operationCard = (card: OperationCard, index: number): TemplateResult => html`
  <button type="button" id=${card.id} class="card" title=${card.tooltip} @click=${() => perform(card.command, card.title[0])}>
    ${icon(card.icon)}
    <b id="dxf-lp-card${index + 1}-t">${t(...card.title)}</b>
    <span id="dxf-lp-card${index + 1}-s">${t(card.line)}</span>
  </button>
`;

/**
 * Hiding is done with an attribute, so the elements and their ids stay in the document while a
 * drawing is open.
 */
export const launchpad = (isShown: boolean): TemplateResult => html`
  <div id="dxf-empty" class="launchpad" ?hidden=${!isShown}>
    <header>
      <div class="row section-label">${icon('cadDxf')}<span id="dxf-lp-badge">${t('DXF STUDIO & VECTOR COMPARE', 'dxfStudioTab')}</span></div>
      <h1 id="dxf-lp-title">${t('Open or Create an AutoCAD DXF Drawing', 'dxfLaunchTitle')}</h1>
      <p class="muted">ASCII R12–R2018 · Layers · OSNAP · A/B Diff</p>
    </header>
    <div class="columns">${slotCard('A')}${slotCard('B')}</div>
    <div id="dxf-lp-sec-lbl" class="section-label">${t('DIRECT CAD OPERATIONS', 'menuTools')}</div>
    <div class="launch-operations">${OPERATIONS.map(operationCard)}</div>
  </div>
`;
