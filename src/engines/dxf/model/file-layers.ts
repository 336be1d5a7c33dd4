/** The layers as the file switches them, which is how the drawing prints for whoever is handed it. */
import type { DXFParser } from './drawing';
import { patchLayer } from './layers';
import type { DXFLayer } from './tables';

export function layersAsRead({ layers }: DXFParser): Map<string, DXFLayer> {
  const copies = new Map([...layers].map(([name, layer]) => [name, { ...layer }]));
  for (const layer of copies.values()) patchLayer(layer, { visible: !layer.offInFile, frozen: false });
  return copies;
}

/** Those without which something would be missing from that print: not the empty ones, nor those of unused blocks. */
export function plottedLayers(drawing: DXFParser): Set<string> {
  const plotted = new Set<string>();
  const lists = new Set([drawing.entities]);
  for (const entities of lists) {
    for (const entity of entities) {
      // What a block holds on layer "0" prints with the layer of its INSERT.
      const isOnOwnLayer = entities === drawing.entities || entity.layer !== '0';
      if (entity.invisible || (isOnOwnLayer && drawing.layers.get(entity.layer)?.offInFile)) continue;
      if (isOnOwnLayer) plotted.add(entity.layer);
      const block = 'blockName' in entity && drawing._getBlock(entity.blockName);
      if (block) lists.add(block.entities);
    }
  }
  return plotted;
}
