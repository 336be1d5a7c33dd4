import { type DXFParser, optionsKey } from '#engines/dxf';
import { recordOf } from './drawing-record';
import { filterOptions } from './entity-diff';
import { DXFState } from './state';

/** Equal for as long as the drawing and the settings give the same sheet. */
export function presentBasis(drawing: DXFParser): string {
  const { comparedLayers, alignmentMode, layerMapping, background, lineWidth, showGrid, highlightBoxMils } = DXFState;
  return JSON.stringify([
    recordOf(drawing).revision,
    optionsKey({ ...filterOptions(), comparedLayers }),
    [...(layerMapping instanceof Map ? layerMapping : Object.entries(layerMapping))],
    [alignmentMode, background, lineWidth, showGrid, highlightBoxMils],
  ]);
}
