/*
 * Makes the drawing tools available as named commands and keeps their unfinished work in step with
 * the drawings. The type declaration adds the command signatures to the shared registry, and the
 * init function binds each to its function. It also listens for two workbench events: after a save
 * the work on the saved drawing is committed, and after a slot gets another drawing the work on
 * the former one is forgotten.
 */
import { SLOTS } from '#core/slots';
import { drawingIn, dxfChanged, dxfSlotReplaced, isUnsaved } from '#features/dxf-workbench';
import { registerCommands } from '#ui/commands';
import { StudioState, type ToolId } from '../document/state';
import { dropPendingInput, setActiveTool } from './activate';
import { arrayRectSelectedEntities } from './arrays';
import { executeCommandLine } from './command-line';
import { setHighlightBoxMils, toggleDiffBoxes } from './diff-boxes';
import {
  computeSelectionAreaAndLength,
  lengthenSelectedEntities,
  moveSelectionToOrigin,
  overkillDuplicateEntities,
  purgeUnusedLayersAndZeroEntities,
} from './precision';
import { commitWorkOn, forgetWorkOn, toolCancel, toolDone, toolOff, toolRewind } from './save-points';
import {
  deleteSelectedEntities,
  duplicateSelectedEntities,
  explodeSelectedEntities,
  joinSelectedEntities,
  mirrorSelectionHorizontally,
  rotateSelection90,
} from './selection-edits';

/**
 * Merges these signatures into the registry's own interface, so that callers of a command are
 * checked by type. A new command needs an entry here and one in registerCommands below.
 */
declare module '#ui/commands' {
  interface Commands {
    dxfTool(tool: ToolId): void;
    /** The button of the tool in hand turns it off. */
    dxfToggleTool(tool: ToolId): void;
    dxfToolDone(closeLoop?: boolean): void;
    dxfToolCancel(): void;
    dxfToolRewind(): void;
    dxfToolOff(): void;
    dxfErase(): void;
    dxfDuplicate(): void;
    dxfExplode(): void;
    dxfRotate90(): void;
    dxfMirrorHorizontal(): void;
    /**
     * Without arguments, the rows, columns and spacings come from StudioState at the moment of the
     * call.
     */
    dxfArrayRect(): void;
    dxfJoin(): void;
    dxfOverkill(): void;
    dxfLengthen(): void;
    /**
     * Passes no argument, unlike the typed CENTERORIGIN, which gives `true` to the same function.
     */
    dxfOrigin(): void;
    dxfArea(): void;
    dxfPurge(): void;
    dxfBoxMils(mils: number): void;
    dxfToggleDiffBoxes(): void;
    dxfCommandLine(input: string): void;
  }
}

function toggleTool(tool: ToolId): void {
  // Select is excluded because it is also what setActiveTool falls back to; choosing it again
  // simply activates it once more.
  if (tool === StudioState.activeTool && tool !== 'select') toolOff();
  else setActiveTool(tool);
}

export function initDXFTools(): void {
  registerCommands({
    dxfTool: setActiveTool,
    dxfToggleTool: toggleTool,
    dxfToolDone: toolDone,
    dxfToolCancel: toolCancel,
    dxfToolRewind: toolRewind,
    dxfToolOff: toolOff,
    dxfErase: deleteSelectedEntities,
    dxfDuplicate: duplicateSelectedEntities,
    dxfExplode: explodeSelectedEntities,
    dxfRotate90: rotateSelection90,
    dxfMirrorHorizontal: mirrorSelectionHorizontally,
    dxfArrayRect: arrayRectSelectedEntities,
    dxfJoin: joinSelectedEntities,
    dxfOverkill: overkillDuplicateEntities,
    dxfLengthen: lengthenSelectedEntities,
    dxfOrigin: moveSelectionToOrigin,
    dxfArea: computeSelectionAreaAndLength,
    dxfPurge: purgeUnusedLayersAndZeroEntities,
    dxfBoxMils: setHighlightBoxMils,
    dxfToggleDiffBoxes: toggleDiffBoxes,
    dxfCommandLine: executeCommandLine,
  });
  dxfChanged.on((change) => {
    // Other changes leave the tools' work as it is.
    if (change !== 'saved') return;
    // The event does not say which drawing was saved, so both slots are gone through. A drawing
    // that still has unsaved changes is skipped, and so is an empty slot.
    for (const drawing of SLOTS.map(drawingIn)) if (drawing && !isUnsaved(drawing)) commitWorkOn(drawing);
  });
  dxfSlotReplaced.on(({ slot, previous }) => {
    // A slot that was empty before has no work to forget.
    if (!previous) return;
    // Pending points and the first pick belong to the drawing in the active slot. A replacement in
    // the other slot must not interrupt the tool in hand.
    if (slot === StudioState.activeSlot) dropPendingInput();
    forgetWorkOn(previous);
  });
}
