import { type Box, boxSpan } from '#core/geometry';
import { definitionOf, dimensionDecimals } from '../geometry/dimension';
import { DIMENSION_LABEL_MM, DIMENSION_LABEL_SHARE } from '../geometry/dimension-picture';
import type { DimensionEntity, DXFEntity } from '../model/entities';
import { DRAWN_DIMENSION_STYLE } from '../model/format';
import { createLayer } from '../model/layers';
import {
  CONTINUOUS,
  type DXFBlock,
  type DXFLayer,
  type DXFLinetype,
  type DXFTextStyle,
  findBlock,
  isLayoutBlock,
  STANDARD_STYLE,
} from '../model/tables';
import { INSUNITS_CODE_MAP, UNITS } from '../model/units';
import { standInPicture } from './dimension';
import { styleNameOf } from './texts';

/** What is to be written, by a parsed drawing or by the builder. */
export interface WritableDrawing {
  /** The variables as read. */
  header?: ReadonlyMap<string, string>;
  unitCode: number;
  /** No unit is declared, but the drawing is known to be in inches rather than metric. */
  isImperialByGuess?: boolean;
  bounds: Box;
  layers: ReadonlyMap<string, DXFLayer>;
  styles: ReadonlyMap<string, DXFTextStyle>;
  /** By upper-case name. */
  linetypes: ReadonlyMap<string, DXFLinetype>;
  blocks: ReadonlyMap<string, DXFBlock>;
  entities: readonly DXFEntity[];
}

export interface WrittenBlock extends DXFBlock {
  isStandIn?: boolean;
}

/** Every table entry and block the file needs: other programs drop whatever refers to a missing one. */
export interface Contents {
  layers: DXFLayer[];
  linetypeNames: string[];
  styleNames: string[];
  dimensionStyleNames: string[];
  blocks: WrittenBlock[];
  standIns: Map<DimensionEntity, string>;
  dimensionDecimals: number;
  /** The drawing's text styles that the table has room for, which are those a reader will find. */
  styles: Map<string, DXFTextStyle>;
  resizesBlocks: boolean;
  /** Strict readers refuse an escaped layer name on a record that can have others attached to it. */
  needsUnicode: boolean;
}

/** Names in a table are the same whatever their case; the first spelling stays. */
function distinctNames(names: Iterable<string>): string[] {
  const spellings = new Map<string, string>();
  for (const name of new Set(names)) if (!spellings.has(name.toUpperCase())) spellings.set(name.toUpperCase(), name);
  return [...spellings.values()];
}

const isResized = (entity: DXFEntity): boolean =>
  entity.type === 'INSERT' && (Math.abs(entity.scaleX) !== 1 || Math.abs(entity.scaleY) !== 1);

const takesAttachments = (entity: DXFEntity): boolean =>
  entity.type === 'INSERT' || (entity.type === 'LWPOLYLINE' && (entity.arcVertices ?? entity.points3D) !== undefined);

export const millimetresPerUnit = ({
  unitCode,
  isImperialByGuess,
}: Pick<WritableDrawing, 'unitCode' | 'isImperialByGuess'>): number =>
  UNITS[INSUNITS_CODE_MAP[unitCode] ?? (isImperialByGuess ? 'in' : 'mm')].toMM;

/** The height at which the editor letters a dimension while the whole drawing is in view. */
export const labelHeightOf = (drawing: WritableDrawing): number =>
  Math.max(DIMENSION_LABEL_MM / millimetresPerUnit(drawing), boxSpan(drawing.bounds) * DIMENSION_LABEL_SHARE);

function makeStandIns(drawing: WritableDrawing, entities: readonly DXFEntity[]) {
  const blocks: WrittenBlock[] = [];
  const standIns = new Map<DimensionEntity, string>();
  const missing = new Set<string>();
  const textHeight = labelHeightOf(drawing);
  let serial = 0;
  for (const entity of entities) {
    if (entity.type === 'INSERT' && entity.blockName && !findBlock(drawing.blocks, entity.blockName))
      missing.add(entity.blockName);
    if (entity.type !== 'DIMENSION' || findBlock(drawing.blocks, entity.blockName)?.entities.length) continue;
    do serial++;
    while (drawing.blocks.has(`*D${serial}`));
    standIns.set(entity, `*D${serial}`);
    blocks.push({
      name: `*D${serial}`,
      baseX: 0,
      baseY: 0,
      entities: standInPicture(entity, textHeight),
      isStandIn: true,
    });
  }
  for (const name of distinctNames(missing)) blocks.push({ name, baseX: 0, baseY: 0, entities: [], isStandIn: true });
  return { blocks, standIns };
}

export function gatherContents(drawing: WritableDrawing): Contents {
  // The one space that was read is written as model space; the blocks behind layouts are not carried over.
  const blocks = [...new Set(drawing.blocks.values())].filter((block) => block.name && !isLayoutBlock(block));
  const entities = drawing.entities.concat(blocks.flatMap((block) => block.entities));
  const made = makeStandIns(drawing, entities);

  const layerNames = new Set([...drawing.layers.keys(), '0']);
  const linetypeNames = new Set(['ByBlock', 'ByLayer', CONTINUOUS]);
  const styleNames = new Set([...drawing.styles.keys(), STANDARD_STYLE]);
  const dimensionStyleNames = new Set([STANDARD_STYLE]);
  for (const entity of entities) {
    if (entity.layer) layerNames.add(entity.layer);
    if (entity.linetype) linetypeNames.add(entity.linetype);
    if (entity.type === 'TEXT') styleNames.add(styleNameOf(entity));
    if (entity.type === 'LWPOLYLINE' && entity.isLeader) dimensionStyleNames.add(DRAWN_DIMENSION_STYLE);
    if (entity.type === 'DIMENSION') dimensionStyleNames.add(definitionOf(entity).styleName);
  }
  const layers = distinctNames(layerNames).map((name) => drawing.layers.get(name) ?? createLayer(name));
  for (const layer of layers) linetypeNames.add(layer.linetype || CONTINUOUS);
  const writtenStyles = distinctNames(styleNames);

  return {
    layers,
    linetypeNames: distinctNames(linetypeNames),
    styleNames: writtenStyles,
    dimensionStyleNames: distinctNames(dimensionStyleNames),
    blocks: blocks.concat(made.blocks),
    standIns: made.standIns,
    dimensionDecimals: dimensionDecimals(millimetresPerUnit(drawing)),
    styles: new Map([...drawing.styles].filter(([name]) => writtenStyles.includes(name))),
    resizesBlocks: entities.some(isResized),
    needsUnicode: entities.some((entity) => takesAttachments(entity) && /[^ -~]/.test(entity.layer)),
  };
}
