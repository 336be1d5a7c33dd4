/** The tools that ask before they place something, and the editing of placed text. */
import { positiveOr } from '#core/numbers';
import { type DimensionEntity, syncEntityRenderGeometry, type TextEntity } from '#engines/dxf';
import { resolvePercentCodes } from '#engines/dxf/text/clean';
import { dialog } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { edit } from '../document/edit';
import { StudioState } from '../document/state';
import { setText } from './entity-edits';
import { addEntities, createBaseEntityProps, newTextProps } from './new-entity';
import { isLocked } from './picking';
import type { Tool } from './tool';
import { lockedNotice, shownPoint } from './wording';

/**
 * Shared by the text and the block dialog, which both read the answer back as `rotation`. The
 * const assertion keeps values such as 'half' and 'number' as literal types instead of plain
 * strings.
 */
const ROTATION_FIELD = {
  id: 'rotation',
  label: 'Rotation Angle (°)',
  width: 'half',
  type: 'number',
  value: 0,
  min: -360,
  max: 360,
  step: 15,
} as const;

export const textTool: Tool = {
  words: ['T', 'TEXT', 'MTEXT'],
  prompt: () => 'TEXT: Click insertion point to place CAD text annotation.',
  draws: true,
  // Being async, this hands a promise to handleCanvasClickPoint, which runs conclude only once the
  // dialog has been answered.
  async click(point, { unitName }) {
    const answer = await dialog(
      'Insert TEXT / MTEXT Entity',
      [
        { id: 'text', label: 'Text String', value: 'REV B MODIFIED' },
        {
          id: 'height',
          label: `Text Height (${unitName})`,
          width: 'half',
          type: 'number',
          value: StudioState.textHeight,
          min: 0,
          step: 0.5,
        },
        ROTATION_FIELD,
      ],
      'Place Text',
    );
    // A cancelled dialog and an empty text both end here. The undefined outcome makes conclude
    // keep the tool in hand, so the next click asks again.
    if (!answer?.text) return undefined;
    // The accepted height is kept in the state, where the next dialog finds it as its default.
    StudioState.textHeight = positiveOr(answer.height, StudioState.textHeight);
    const text = {
      ...point,
      height: StudioState.textHeight,
      rotation: answer.rotation || 0,
      text: resolvePercentCodes(answer.text),
    };
    // newTextProps enters a new id among the uncommitted ones, so it is called only after the
    // answer is known; a cancelled dialog leaves no stray id behind.
    const entity = syncEntityRenderGeometry({ ...newTextProps(), ...text });
    // Pushes the entity directly, so unlike addEntities this does not make the new text the
    // selection.
    edit({ label: 'Insert Text', change: ({ entities }) => entities.push(entity) });
    return {};
  },
};

export const insertTool: Tool = {
  words: ['I', 'INSERT', 'BLOCK'],
  prompt: () => `INSERT BLOCK (${StudioState.activeBlockName}): Click insertion point in modelspace.`,
  draws: true,
  async click(point, drawing) {
    // Layouts, dimensions and the like have blocks with a star, which no reference may name.
    const names = [...drawing.blockDefinitions()].map(({ name }) => name).filter((name) => !name.startsWith('*'));
    // Takes the name from the definition that was found, so that the comparison below uses the
    // spelling in the list.
    const active = drawing._getBlock(StudioState.activeBlockName)?.name ?? '';
    // An active block that is absent from this drawing, or whose name starts with a star, gives
    // way to the first one on offer.
    const offered = names.includes(active) ? active : names[0];
    const answer = await dialog(
      'Insert Block Reference (INSERT)',
      [
        { id: 'block', label: 'Block Definition', type: 'select', options: names, value: offered },
        { id: 'scale', label: 'Scale Factor', width: 'half', type: 'number', value: 1, min: 0, step: 0.25 },
        ROTATION_FIELD,
      ],
      'Insert Block',
    );
    if (!answer) return undefined;
    const blockName = answer.block || offered;
    // An empty or zero scale counts as 1, since zero would collapse the block to a point. The one
    // factor serves both axes.
    const scale = answer.scale || 1;
    // Remembered for the prompt and as the preselected block of the next insertion.
    StudioState.activeBlockName = blockName;
    const placement = { ...point, scaleX: scale, scaleY: scale, rotation: answer.rotation || 0 };
    addEntities(`Insert Block ${blockName}`, { ...createBaseEntityProps('INSERT'), blockName, ...placement });
    return { report: `Inserted block "${blockName}" at ${shownPoint(point)}.` };
  },
};

export async function editEntityText(entity: TextEntity | DimensionEntity): Promise<void> {
  // Tested before the dialog opens, so that nobody types a text that could not be applied.
  if (isLocked(entity)) {
    showToast(lockedNotice(entity.layer));
    return;
  }
  // A one-line field would swallow the line breaks.
  const type = entity.text.includes('\n') ? 'textarea' : 'text';
  const field = { id: 'text', label: 'Text Content', type, value: entity.text } as const;
  const answer = await dialog(`Edit ${entity.type} String`, [field], 'Update');
  // Only a cancelled dialog is skipped: an emptied field still reaches setText, which itself
  // ignores a text that has not changed.
  if (answer) setText(entity, answer.text);
}
