/** The typed prompt: a point, a number for the tool in hand, a tool's word, or a command's word. Enter alone is Done. */
import type { Point } from '#core/geometry';
import { showDXFPreCompareModal, showDXFWorkbenchModal } from '#features/dxf-workbench';
import { callCommand, perform } from '#ui/commands';
import { readEntry } from '#ui/decimal-comma';
import { ensureActiveParser } from '../document/active-drawing';
import { createNewBlankDXF } from '../document/blank';
import { logCommand } from '../document/command-log';
import { StudioState } from '../document/state';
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

const NUMBER = /^-?\d+(?:\.\d+)?$/;
const POINT = /^(@[ \t]*)?(-?\d+(?:\.\d+)?)[ \t]*,[ \t]*(-?\d+(?:\.\d+)?)$/;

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

/** With "@" the numbers count from the last pending point. */
function typedPoint(input: string): Point | undefined {
  const match = POINT.exec(input);
  if (!match) return undefined;
  const [, isRelative, x, y] = match;
  const base = (isRelative && StudioState.tempPoints.at(-1)) || ORIGIN;
  return { x: base.x + Number(x), y: base.y + Number(y) };
}

function runWord(word: string): boolean {
  const tool = Object.keys(TOOLS)
    .filter(isToolId)
    .find((id) => TOOLS[id].words.includes(word));
  const [, run] = COMMAND_WORDS.find(([words]) => words.test(word)) ?? [];
  const { value, fault } = readEntry(word.split(/[ \t]+/)[1] ?? '');
  if (tool) setActiveTool(tool);
  else if (run && fault) logCommand(fault);
  else if (run) void perform(() => run(word, value), word);
  return tool !== undefined || run !== undefined;
}

export function executeCommandLine(rawInput: string): void {
  const input = rawInput.trim();
  if (!input) {
    if (StudioState.activeTool !== 'select') toolDone();
    return;
  }
  const point = typedPoint(input);
  if (point) {
    void perform(() => handleCanvasClickPoint(point));
    return;
  }
  const isUnderstood = NUMBER.test(input) ? handleTypedNumber(Number(input)) : runWord(input.toUpperCase());
  if (!isUnderstood) logCommand(`Unknown command "${input}". Supported: ${MAIN_WORDS}.`);
}
