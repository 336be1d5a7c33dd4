/** Lets a dialog that edits the drawings at once be called off. */
import type { DXFParser } from '#engines/dxf';
import { announceChange } from './changes';
import { recordOf } from './drawing-record';
import { layerAction, syncLayerSetsFromParsers } from './layers';
import { DXFState, loadedDrawings } from './state';

/** Covers layers that are removed or recoloured, which leaves every entity as it is. Layer switches are no edit, and stay. */
function noteDrawing(drawing: DXFParser) {
  const { entities } = drawing;
  const { revision, text } = recordOf(drawing);
  const blocks = [...drawing.blockDefinitions()].map((block) => ({ block, entities: block.entities }));
  const layers = [...drawing.layers.values()].map((layer) => {
    const { color, trueColor, customHex } = layer;
    return { layer, look: { color, trueColor, customHex } };
  });
  const restore = (): void => {
    drawing.entities = entities;
    for (const { block, entities } of blocks) Object.assign(block, { entities, _localBBoxCount: undefined });
    drawing.layers.clear();
    for (const { layer, look } of layers) drawing.layers.set(layer.name, Object.assign(layer, look));
    drawing.recomputeBoundsAndCounts();
    Object.assign(recordOf(drawing), { revision, text });
  };
  return { drawing, revision, restore };
}

/** Answers the function that takes back what has been done since to the drawings that are still open. */
export function noteDrawings(): () => void {
  const notes = loadedDrawings().map(noteDrawing);
  const compared = [...DXFState.comparedLayers];
  return () => {
    const edited = notes.filter(
      ({ drawing, revision }) => loadedDrawings().includes(drawing) && recordOf(drawing).revision !== revision,
    );
    if (edited.length === 0) return;
    const present = new Set(loadedDrawings().flatMap(({ layers }) => [...layers.keys()]));
    layerAction('Cancel Layer Changes', () => {
      for (const { restore } of edited) restore();
      // An empty choice stands for the default one, which this makes before anything is added to it.
      syncLayerSetsFromParsers();
      for (const name of compared) if (!present.has(name)) DXFState.comparedLayers.add(name);
      announceChange('edit');
    });
  };
}
