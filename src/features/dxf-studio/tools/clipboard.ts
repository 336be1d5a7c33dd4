/** The editor's own clipboard. It outlives the drawing that was copied from. */
import { roundTo } from '#core/numbers';
import { type DXFLayer, type DXFParser, unitRatio } from '#engines/dxf';
import { showToast, showToastWithCaveat } from '#ui/toast';
import { getActiveParser } from '../document/active-drawing';
import { edit } from '../document/edit';
import { select, selectedEntities } from '../document/selection';
import { StudioState } from '../document/state';
import { blocksUsedBy, type CarriedBlocks, installBlocks } from '../geometry/carried-blocks';
import { copyEntity } from '../geometry/copy';
import { dropSupersededBlocks } from '../geometry/dimension';
import { shift } from '../geometry/motion';
import { appendCopies } from './motions';

/**
 * Added to both x and y, in drawing units, so that a paste does not cover its source. The
 * clipboard itself is not moved, so pasting twice puts both results in the same place.
 */
const PASTE_OFFSET = 12;

/** What the copied entities need in order to look the same in another drawing. */
let carried: { blocks: CarriedBlocks; layers: DXFLayer[] } = { blocks: new Map(), layers: [] };

type Unit = Pick<DXFParser, 'header' | 'insunitsCode' | 'unitName'>;
/**
 * Undefined until the first copy. It is a record of the unit at that moment, so a later change of
 * unit in the source drawing does not alter it.
 */
let copiedIn: Unit | undefined;

/** Coordinates are pasted as they stand, and are another size in another unit. */
function resizedNotice(drawing: Unit): string {
  const factor = copiedIn ? unitRatio(drawing, copiedIn) : 1;
  return factor === 1
    ? ''
    : `They were drawn in ${copiedIn?.unitName}: scale them by ${roundTo(factor, 6)} to keep their size.`;
}

export function copySelection(): void {
  const drawing = getActiveParser();
  const entities = selectedEntities();
  // Copying with nothing selected leaves the former clipboard contents in place.
  if (!drawing || entities.length === 0) return;
  const blocks = blocksUsedBy(entities, drawing);
  // Entities inside the blocks can lie on layers that no selected entity uses, so their layers
  // must travel as well.
  const contents = [...blocks.values()].flatMap((block) => block.entities);
  const used = new Set(entities.concat(contents).map(({ layer }) => layer));
  const layers = [...drawing.layers.values()].filter(({ name }) => used.has(name)).map((layer) => ({ ...layer }));
  // `carried`, `copiedIn` and the clipboard entities describe one and the same copy and have to be
  // replaced together.
  carried = { blocks, layers };
  const { header, insunitsCode, unitName } = drawing;
  copiedIn = { header, insunitsCode, unitName };
  StudioState.clipboardEntities = entities.map(copyEntity);
  showToast(`Copied ${entities.length} CAD entity(s).`);
}

export function pasteClipboard(): void {
  // Copied once more, so that the steps below work on these and not on the clipboard's own
  // entities.
  const entities = StudioState.clipboardEntities.map(copyEntity);
  if (entities.length === 0) return;
  const caveat = edit({
    label: 'Paste Entities',
    change(drawing) {
      // A layer that the drawing already has under that name is kept, and the pasted entities take
      // on its look. New ones are copied, so that editing them leaves the clipboard alone.
      for (const layer of carried.layers)
        if (!drawing.layers.has(layer.name)) drawing.layers.set(layer.name, { ...layer });
      // The blocks go in before the copies that refer to them.
      installBlocks(entities, carried.blocks, drawing);
      select(appendCopies(entities, [shift(PASTE_OFFSET, PASTE_OFFSET)], drawing));
      dropSupersededBlocks(drawing);
      return resizedNotice(drawing);
    },
  });
  // An empty caveat still means a successful paste, so the test is for undefined and not for a
  // falsy value.
  if (caveat !== undefined) showToastWithCaveat(`Pasted ${entities.length} CAD entity(s).`, caveat);
}
