/** The dialog between loading two drawings and comparing them. It keeps nothing of its own. */

import { html, nothing, type TemplateResult } from 'lit-html';
import { messageOf } from '#core/errors';
import { SLOTS, type Slot } from '#core/slots';
import { counted } from '#core/text';
import { native } from '#platform/native';
import { ACT } from '#ui/commands';
import { button } from '#ui/controls';
import { findModal, type Modal, openModal } from '#ui/modal';
import { showToast, showToastWithCaveat } from '#ui/toast';
import { setView } from '#ui/views';
import { DXF_FILTER, loadDXFFiles } from '../intake/load';
import { reRenderActiveDXFLayers } from '../sheet/render';
import { unseenChangesNotice } from '../sheet/unseen-changes';
import { dxfChanged } from '../state/events';
import { syncLayerSetsFromParsers } from '../state/layers';
import { noteDrawings } from '../state/restore-point';
import { DXFState, drawingIn, drawingName, loadedDrawings } from '../state/state';
import { leftOutNotice } from './left-out-notice';
import { layerChoiceSection } from './precompare-layers';
import { compareSettingsSection } from './precompare-settings';

/**
 * Used to open the dialog, to close an earlier copy, and by pickSlotDxf to see whether it is still
 * open.
 */
const MODAL_ID = 'qv-dxf-precompare-modal';

/**
 * Follows the direction of the diff: what only Rev A has counts as removed, what only Rev B has as
 * added.
 */
const SLOT_TONES = { A: 'tone-removed', B: 'tone-added' };

/**
 * Loads one file for the given slot and names no other slot in the call. A cancelled file prompt
 * ends it before isPicking is set. A failed load is caught and shown as a toast, so the flag is
 * reset and the dialog comes back in that case too.
 */
async function pickSlotDxf(slot: Slot): Promise<void> {
  const [file] = await native.openFiles({ title: `Select the DXF for Rev ${slot}`, filters: [DXF_FILTER] });
  if (!file) return;
  // Set before the load, which may close this dialog; without it endDialog would take the edits
  // back halfway through.
  isPicking = true;
  await loadDXFFiles({ [slot]: file }).catch((error) => showToast(`Could not parse DXF: ${messageOf(error)}`));
  isPicking = false;
  // The question about unsaved work takes this dialog's place.
  if (!findModal(MODAL_ID)) showDXFPreCompareModal();
}

/**
 * Without a drawing, facts is undefined, which lit-html draws as empty, and the title attribute is
 * left off.
 */
function slotLine(slot: Slot): TemplateResult {
  const drawing = drawingIn(slot);
  const facts = drawing && `(${drawing.entities.length} entities, ${drawing.layers.size} layers, ${drawing.unitName})`;
  return html`<div class="dxf-slot row">
    <span class="badge ${SLOT_TONES[slot]}">REV ${slot}</span>
    <div class="grow">
      <b class="truncate" title=${drawing ? drawingName(slot) : nothing}>${drawing ? drawingName(slot) : 'Not Loaded'}</b>
      <span class="muted truncate">${facts}</span>
    </div>
    ${button({
      icon: `open${slot}`,
      label: drawing ? `Change ${slot}` : `+ Load DXF ${slot}`,
      command: () => pickSlotDxf(slot),
    })}
  </div>`;
}

/**
 * The layers are synced first, because the layer section reads comparedLayers as well as the list.
 */
function body(): TemplateResult {
  const layers = syncLayerSetsFromParsers();
  return html`
    <div class="dxf-setup">
      <section class="dxf-section"><h3>1. Loaded DXF Revisions</h3>${SLOTS.map(slotLine)}</section>
      ${compareSettingsSection()}
    </div>
    ${leftOutNotice()}
    ${layerChoiceSection(layers)}
  `;
}

/** Takes the edits back that were made since the dialog was opened, which outlives its being replaced while a file is picked. */
let takeBack: (() => void) | undefined;
/**
 * Tells endDialog that a close belongs to the loading of a file and is not the end of the dialog.
 */
let isPicking = false;

/**
 * Forgets the way back without using it. Paths that keep the edits must call it before the dialog
 * closes, since closing runs endDialog.
 */
const keepEdits = (): void => {
  takeBack = undefined;
};

/**
 * Cancel arrives here with takeBack still set, so the edits are undone; after start or
 * openInStudio it is unset and nothing happens. Clearing it lets the next opening note a new state
 * to return to.
 */
function endDialog(): void {
  if (isPicking) return;
  takeBack?.();
  keepEdits();
}

/**
 * With no layer chosen, every layer that is not frozen is compared: of HOLES, OUTLINE and a frozen
 * NOTES, the first two. The edits are kept before the close, and the view changes before the sheet
 * is drawn.
 */
async function start(modal: Modal): Promise<void> {
  const layers = syncLayerSetsFromParsers();
  if (DXFState.comparedLayers.size === 0) {
    for (const { name, frozen } of layers) if (!frozen) DXFState.comparedLayers.add(name);
  }
  keepEdits();
  modal.close();
  setView('compare');
  // Falsy if nothing was drawn or no diff was kept; either way there are no counts to announce.
  const diff = (await reRenderActiveDXFLayers()) && DXFState.keptDiff;
  if (!diff) return;
  const counts = `+${diff.added.length} Added, −${diff.removed.length} Removed, ${diff.modifiedPairs.length} Modified`;
  showToastWithCaveat(
    `Native DXF Vector Compare (${DXFState.comparedLayers.size}/${layers.length} layers): ${counts}.`,
    unseenChangesNotice(),
  );
}

/**
 * Waits for the redraw before it changes the view.
 */
async function openInStudio(modal: Modal): Promise<void> {
  keepEdits();
  modal.close();
  await reRenderActiveDXFLayers();
  setView('dxf');
}

function openWorkbench(): void {
  keepEdits();
  ACT.showDXFWorkbenchModal('layers');
}

/**
 * Cancel is a plain close, and endDialog does the undoing. The start button needs a loaded drawing
 * but no chosen layer, because start fills an empty choice itself.
 */
const footer = (modal: Modal): TemplateResult => html`
  ${button({ icon: 'cadDxf', label: 'Open in DXF Studio', command: () => openInStudio(modal) })}
  ${button({ icon: 'layers', label: 'Full Layer & Export Workbench', command: openWorkbench })}
  <span class="grow"></span>
  ${button({ label: 'Cancel', command: modal.close })}
  ${button({
    id: 'dxf-pre-start',
    label: `✓ Compare Selected DXF Layers (${counted(DXFState.comparedLayers.size, 'Layer')})`,
    className: 'btn primary',
    disabled: loadedDrawings().length === 0,
    command: () => start(modal),
  })}
`;

export function showDXFPreCompareModal(): void {
  findModal(MODAL_ID)?.close();
  // Notes the state only if none is held. When the dialog comes back after a file was picked, the
  // earlier one stays, so Cancel still returns to the time before the first opening.
  takeBack ??= noteDrawings();
  openModal({
    id: MODAL_ID,
    icon: 'tabCompare',
    title: 'Pre-Compare DXF Layer Selector & Native Vector Setup',
    badge: 'ORIGINAL NATIVE DXF VECTOR COMPARE (NO PDF CONVERSION)',
    className: 'dxf-dialog',
    width: 1040,
    height: 760,
    signals: [dxfChanged],
    body,
    footer,
    onClose: endDialog,
  });
}
