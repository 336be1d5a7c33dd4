/**
 * The typed prompt: a point, a number for the tool in hand, a tool's word, perhaps with its first point, or a command's
 * word. Enter alone is Done.
 */
import { showDXFPreCompareModal, showDXFWorkbenchModal } from '#features/dxf-workbench';
import { callCommand, perform } from '#ui/commands';
import { readEntry } from '#ui/decimal-comma';
import { ensureActiveParser } from '../document/active-drawing';
import { createNewBlankDXF } from '../document/blank';
import { logCommand } from '../document/command-log';
import { StudioState, type ToolId } from '../document/state';
import { VIEW_PRESETS } from '../document/tables';
import { ORIGIN } from '../geometry/points';
import { setViewPreset } from '../view/orientation';
import { zoomExtents } from '../view/zoom';
import { setActiveTool } from './activate';
import { arrayRectSelectedEntities } from './arrays';
import { isToolId, TOOLS } from './catalog';
import { setHighlightBoxMils, toggleDiffBoxes } from './diff-boxes';
import { handleCanvasClickPoint, handleTypedNumber } from './dispatch';
import {
  computeSelectionAreaAndLength,
  lengthenSelectedEntities,
  moveSelectionToOrigin,
  overkillDuplicateEntities,
  purgeUnusedLayersAndZeroEntities,
} from './precision';
import { redoWithTool, toolDone, undoWithTool } from './save-points';
import { deleteSelectedEntities, explodeSelectedEntities, joinSelectedEntities } from './selection-edits';

/**
 * Needs a digit on both sides of the decimal point: "12" and "-3.5" match, ".5" and "5." do not.
 * "1,5" is no number either; it has already been read as the point 1, 5.
 */
const NUMBER = /^-?\d+(?:\.\d+)?$/;
/** A tool's word may stand before its first point. */
const POINT = /^([a-z]*)[ \t]*(@[ \t]*)?(-?\d+(?:\.\d+)?)[ \t]*,[ \t]*(-?\d+(?:\.\d+)?)$/i;

/**
 * Only the hint shown after an unknown entry. A word added here is not understood until a tool or
 * COMMAND_WORDS has it.
 */
const MAIN_WORDS =
  'LINE, PLINE, RECTANG, CIRCLE, ARC, TEXT, DIM, MOVE, COPY, ROTATE, SCALE, MIRROR, OFFSET, TRIM, EXTEND, FILLET, ' +
  'EXPLODE, ERASE, LAYER, PURGE, COMPARE, ZOOM';

function zoomAndSay(): void {
  zoomExtents();
  logCommand('Zoomed to drawing extents.');
}

/** Tried in this order on the whole input in capitals. `argument` is the number that its second item begins with. */
const COMMAND_WORDS: readonly [words: RegExp, run: (input: string, argument?: number) => unknown][] = [
  [/^(AR|ARRAY|ARRAYRECT)$/, () => arrayRectSelectedEntities()],
  [/^(J|JOIN)$/, joinSelectedEntities],
  [/^(OV|OVERKILL)$/, () => overkillDuplicateEntities()],
  [new RegExp(`^(${Object.keys(VIEW_PRESETS).join('|')})$`, 'i'), setViewPreset],
  [/^(2D|PLAN)$/, () => setViewPreset('top')],
  [/^(3D|ISO|SWISO)$/, () => setViewPreset('sw_iso')],
  [/^(E|ERASE|DEL|DELETE)$/, deleteSelectedEntities],
  [/^(X|EXPLODE)$/, explodeSelectedEntities],
  [/^(U|UNDO)$/, undoWithTool],
  [/^REDO$/, redoWithTool],
  [/^(Z|ZOOM|ZE)$/, zoomAndSay],
  [/^(LA|LAYER)$/, () => showDXFWorkbenchModal('layers')],
  [/^(LEN|LENGTHEN( .+)?)$/, (_input, delta) => lengthenSelectedEntities(delta)],
  [/^(ORIGIN|ZERO)$/, () => moveSelectionToOrigin()],
  [/^CENTERORIGIN$/, () => moveSelectionToOrigin(true)],
  [/^(AREA|PERIMETER)$/, computeSelectionAreaAndLength],
  [/^BOXSIZE/, (_input, mils) => setHighlightBoxMils(mils)],
  [/^(DIFFBOXES|REVBOXES)$/, () => toggleDiffBoxes()],
  [/^PURGE$/, purgeUnusedLayersAndZeroEntities],
  [/^(COMPARE|DIFF)$/, () => showDXFPreCompareModal()],
  [/^(SAVE|EXPORT)$/, () => callCommand('dxfSave')],
  [/^(NEW|BLANK)$/, () => createNewBlankDXF(ensureActiveParser()?.unitName)],
];

/**
 * Compares whole words and case, so callers pass capitals. Aliases live with the tools in the
 * catalog.
 */
const toolNamed = (word: string): ToolId | undefined =>
  Object.keys(TOOLS)
    .filter(isToolId)
    .find((id) => TOOLS[id].words.includes(word));

/** With "@" the numbers count from the last pending point. */
function runPoint(input: string): boolean {
  const [, word = '', isRelative, x, y] = POINT.exec(input) ?? [];
  const tool = toolNamed(word.toUpperCase());
  // x is still a string here, so "0" is truthy and 0,0 passes as a point. A word that names no
  // tool refuses the whole entry before anything has changed.
  if (!x || (word && !tool)) return false;
  if (tool) setActiveTool(tool);
  const base = (isRelative && StudioState.tempPoints.at(-1)) || ORIGIN;
  // Not waited for: the entry counts as understood whatever the click leads to.
  void perform(() => handleCanvasClickPoint({ x: base.x + Number(x), y: base.y + Number(y) }));
  return true;
}

/**
 * Expects the input in capitals. A tool's word has to be the entire input, while a command may
 * carry a number after a space, as in "BOXSIZE 20".
 */
function runWord(word: string): boolean {
  const tool = toolNamed(word);
  // The first match wins, so a broader pattern placed earlier in the table would hide a later one.
  const [, run] = COMMAND_WORDS.find(([words]) => words.test(word)) ?? [];
  const { value, fault } = readEntry(word.split(/[ \t]+/)[1] ?? '');
  // A tool's word goes before a command's. An argument that cannot be read is reported in place of
  // running the command.
  if (tool) setActiveTool(tool);
  else if (run && fault) logCommand(fault);
  else if (run) void perform(() => run(word, value), word);
  // A faulty argument still counts as understood, so that the message about an unknown command
  // does not follow the one about the fault.
  return tool !== undefined || run !== undefined;
}

export function executeCommandLine(rawInput: string): void {
  const input = rawInput.trim();
  if (!input) {
    // In select mode there is nothing to finish, so Enter alone does nothing.
    if (StudioState.activeTool !== 'select') toolDone();
    return;
  }
  // Wrapped in a function so that it runs only when the input was no point. A plain number goes to
  // the tool in hand and is never looked up as a word.
  const runEntry = () => (NUMBER.test(input) ? handleTypedNumber(Number(input)) : runWord(input.toUpperCase()));
  const isUnderstood = runPoint(input) || runEntry();
  if (!isUnderstood) logCommand(`Unknown command "${input}". Supported: ${MAIN_WORDS}.`);
}
