/*
 * Lets the user settle units, settings and pairing between staging and comparison. One mutable
 * setup object backs each opened dialog, and the modal's callbacks read it afresh, so a new draft
 * shows at the next rendering. Edits stay in the draft until it is applied, either on confirming
 * or just before the stacks change; a change of stacks then calls for a new draft, because its
 * rows are made from them. Meanwhile the files are parsed in the background, and that work stops
 * once its draft or dialog is superseded.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { counted } from '#core/text';
import type { CAMLayerEntry } from '#engines/cam';
import { yieldToEventLoop } from '#platform/scheduling';
import { button } from '#ui/controls';
import { type Modal, openModal } from '#ui/modal';
import { unitSystem } from '#ui/unit-system';
import { checksumOf } from '../intake/expand';
import { pickAndAddSlot, pickFolderForSlot } from '../intake/pickers';
import { splitByRole } from '../intake/revisions';
import type { StagingResult } from '../intake/staging';
import { contentOf } from '../sheets/left-out';
import { executeConfiguredCAMCompare } from '../stack/stack-compare';
import { exchangeRevisions, hasStacks, setFilesAside, setStacks, stackOf } from '../state/layers';
import { parsed } from '../state/parsing';
import { UNIT_BADGES } from '../view/setting-fields';
import { banner } from './banner';
import { applyDraft, createDraft, type SetupDraft, unitsOf } from './draft';
import { formatSection, modeSection } from './fields';
import { pairingTable } from './pairing-table';
import { noteReviewedLayers, returnToReviewedLayers } from './reviewed-layers';

/**
 * Compared by identity with the latest setup, so change its fields in place and do not copy it.
 */
interface Setup {
  draft: SetupDraft;
  /** The files of the latest staging that hold no CAM data. */
  leftOut: readonly string[];
  /**
   * Tells a close that leads on to the comparison from one that abandons the setup.
   */
  confirmed?: boolean;
}

const SUGGESTION_BADGES = { metric: 'METRIC (MM)', english: 'ENGLISH (MIL)' };
const REVISION_NAMES = { A: 'Base (Rev A)', B: 'Revised (Rev B)' };
const REVISION_TONES = { A: 'tone-removed', B: 'tone-added' };

/** The dialog closes, too, when more files arrive and open it anew. */
let latestSetup: Setup | undefined;

const tickedPairs = ({ draft }: Setup): number => draft.rows.filter(({ ticked }) => ticked).length;

/** The revision that has files while the other has none. */
const loneRevision = (): Slot | undefined =>
  SLOTS.find((slot) => stackOf(slot).length > 0 && stackOf(otherSlot(slot)).length === 0);

/** Reads the files while the user looks through the settings, which are mostly right as they are. */
async function readAhead(setup: Setup): Promise<void> {
  // Held here so that a later draft can be told from this one. Each change of the stacks makes a
  // new draft and starts another pass, which ends this one.
  const { draft } = setup;
  const isWanted = () => setup === latestSetup && !setup.confirmed && setup.draft === draft;
  for (const slot of SLOTS) {
    for (const layer of stackOf(slot)) {
      // Yielding before each layer lets clicks and rendering in between files. The check comes
      // after the wait, since the setup may have changed during it.
      await yieldToEventLoop();
      // In other units they would have to be read again.
      if (!isWanted() || unitsOf(draft) !== unitSystem()) return;
      parsed(layer, slot);
    }
  }
}

/** The edits are applied first, so that they outlive the change of the stacks. */
async function changeStacks(setup: Setup, change: () => unknown): Promise<void> {
  applyDraft(setup.draft);
  await change();
  // Made only after the change has finished, as the rows are paired from the stacks. The user's
  // choice of units is handed on; without one, the units are suggested anew from the headers of
  // the files now held.
  setup.draft = createDraft(setup.draft.chosenUnits);
  void readAhead(setup);
}

/**
 * When the pick stages nothing and gives undefined, the former list of left-out files stays. An
 * empty list does replace it, so the note disappears after a staging that left nothing out.
 */
const addFiles = (setup: Setup, pick: () => Promise<StagingResult | undefined>): Promise<void> =>
  changeStacks(setup, async () => {
    setup.leftOut = (await pick())?.leftOut ?? setup.leftOut;
  });

/**
 * Does nothing when both revisions have files, when neither has, or when the lone stack holds a
 * single layer.
 */
function splitLoneStack(): void {
  const slot = loneRevision();
  if (slot && stackOf(slot).length > 1) setStacks(splitByRole(stackOf(slot), slot));
}

/**
 * Unlike the other stack commands, this one does not apply the draft first: unsaved edits and the
 * chosen units are dropped. The stacks are emptied before the new draft is made, or its rows would
 * still list the old layers.
 */
function clearStacks(setup: Setup): void {
  setStacks({ A: [], B: [] });
  Object.assign(setup, { draft: createDraft(), leftOut: [] });
}

const sourceButtons = (setup: Setup, slot: Slot): TemplateResult[] => [
  button({
    id: `cam-pre-add-${slot.toLowerCase()}`,
    label: `+ Add Rev ${slot} Files (1–100+)`,
    className: `btn cam-add ${REVISION_TONES[slot]}`,
    command: () => addFiles(setup, () => pickAndAddSlot(slot)),
  }),
  button({
    id: `cam-pre-folder-${slot.toLowerCase()}`,
    label: `+ Rev ${slot} Folder`,
    title: `Load entire folder of CAM layer files into ${REVISION_NAMES[slot]}`,
    command: () => addFiles(setup, () => pickFolderForSlot(slot)),
  }),
];

const stackButtons = (setup: Setup): TemplateResult[] => [
  button({
    id: 'cam-pre-split-ab',
    label: 'Split A/B',
    title: 'If you uploaded both A & B layers into one slot, split them 50/50 between Rev A and Rev B',
    command: () => changeStacks(setup, splitLoneStack),
  }),
  button({
    id: 'cam-pre-swap-ab',
    label: 'Swap A↔B',
    title: 'Swap Rev A and Rev B layer stacks',
    command: () => changeStacks(setup, exchangeRevisions),
  }),
  button({
    id: 'cam-pre-clear-all',
    label: 'Clear',
    title: 'Clear all staged CAM layers',
    command: () => clearStacks(setup),
  }),
];

function pairingSection(setup: Setup): TemplateResult {
  // The layer is found by identity. That works because the draft's rows hold the stacks' own layer
  // objects, not the copies made for pairing; a copy would match nothing and the layer would stay.
  const remove = (slot: Slot, removed: CAMLayerEntry) =>
    changeStacks(setup, () => {
      setStacks({ [slot]: stackOf(slot).filter((layer) => layer !== removed) });
      const { name } = removed;
      // The removed layer is still remembered for its revision by name and checksum, marked as
      // having been a layer.
      setFilesAside(slot, [{ name, crc32: checksumOf({ name, text: contentOf(removed) }), wasLayer: true }]);
    });
  return html`<section class="card cam-section cam-fills">
    <div>
      <h3>3. Multi-Layer CAM Stackup & Layer Pairing (Rev A: ${stackOf('A').length} files ↔ Rev B: ${stackOf('B').length} files)</h3>
      <p class="muted">1 Layer = 1 CAM File · Supports 1 to 100+ Gerber (L1..L100), Excellon Drill, Soldermask, Silkscreen & IPC-D-356 files or .zip archives</p>
    </div>
    <div class="row wrap">${SLOTS.map((slot) => sourceButtons(setup, slot))}<span class="grow"></span>${stackButtons(setup)}</div>
    ${pairingTable(setup.draft.rows, remove)}
  </section>`;
}

/**
 * A dialog that a newer one has replaced must not clear the newer setup or return to the reviewed
 * layers beneath it, so only the latest setup gets past the check.
 */
function endSetup(setup: Setup): void {
  if (setup !== latestSetup) return;
  latestSetup = undefined;
  returnToReviewedLayers();
}

function footer(setup: Setup, modal: Modal): TemplateResult {
  // The flag has to be set before closing, because the close handler ends any setup that is not
  // confirmed. Here the setup ends only after the comparison has finished.
  const confirm = async (): Promise<void> => {
    applyDraft(setup.draft);
    setup.confirmed = true;
    modal.close();
    await executeConfiguredCAMCompare();
    endSetup(setup);
  };
  // The preview button appears only while one revision is empty. It runs the same command as the
  // main button; just the label differs.
  const lone = loneRevision();
  const preview = lone && `Confirm Units & Preview Single Stack (${counted(stackOf(lone).length, 'Layer')})`;
  return html`
    ${button({ id: 'cam-pre-cancel', label: 'Cancel', command: modal.close })}
    ${preview ? button({ id: 'cam-pre-preview-single', label: preview, command: confirm }) : nothing}
    ${button({
      id: 'cam-pre-start-cmp',
      label: `✓ Confirm Units & Start CAM Compare (${counted(tickedPairs(setup), 'Layer')})`,
      className: 'btn primary',
      disabled: !hasStacks(),
      command: confirm,
    })}
  `;
}

/** The step between staging CAM files and comparing them. `leftOut` names the files that staging set aside. */
export function showCAMPreCompareModal(leftOut: readonly string[] = []): void {
  noteReviewedLayers();
  const setup: Setup = { draft: createDraft(), leftOut };
  // Registered before the modal opens, so that if an earlier dialog closes as a result, its
  // handler finds itself superseded and leaves this setup alone.
  latestSetup = setup;
  openModal({
    id: 'qv-cam-precompare-modal',
    icon: 'pcbCam',
    // Counts only ticked rows, while the banner is given all of them: with five rows and one
    // unticked, the title says 4 and the banner 5.
    title: () => `CAM Setup & Layer Stack (${counted(tickedPairs(setup), 'Layer')})`,
    // The label set shows where the units come from: one for the user's own choice, another for a
    // suggestion drawn from the headers.
    badge: () => (setup.draft.chosenUnits ? UNIT_BADGES : SUGGESTION_BADGES)[unitsOf(setup.draft)],
    width: 1240,
    body: () => html`
      ${banner(setup.draft.rows.length, setup.leftOut)}
      <div class="cam-side-by-side">${formatSection(setup.draft)}${modeSection(setup.draft)}</div>
      ${pairingSection(setup)}
    `,
    footer: (modal) => footer(setup, modal),
    onClose: () => {
      if (!setup.confirmed) endSetup(setup);
    },
  });
  void readAhead(setup);
}
