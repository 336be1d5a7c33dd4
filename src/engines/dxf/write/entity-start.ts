import { hexToNearestACI, hexToTrueColor } from '../model/colors';
import type { DimensionEntity, DXFEntity, EntityStyle } from '../model/entities';
import { ACI } from '../model/palettes';
import { DEFAULT_LINEWEIGHT, type DXFTextStyle } from '../model/tables';
import type { PairWriter } from './pair-writer';

const MIN_THICKNESS = 1e-6;

/** Where an entity is being written. */
export interface Destination {
  out: PairWriter;
  /** The handle of the block record it belongs to. */
  owner: string;
  /** Inside a block that may be drawn at another size, which some programs do not pass on to heights stated in a text. */
  isResized?: boolean;
  styles: ReadonlyMap<string, DXFTextStyle>;
  /** The names of the blocks made up for dimensions that have none. */
  standIns: ReadonlyMap<DimensionEntity, string>;
  dimensionDecimals: number;
  /** By upper-case block name. */
  blockHandles: ReadonlyMap<string, string>;
}

export function writeTrueColor(
  out: PairWriter,
  { trueColor, customHex }: Pick<EntityStyle, 'trueColor' | 'customHex'>,
): void {
  const rgb = trueColor && trueColor > 0 ? trueColor : hexToTrueColor(customHex);
  if (rgb) out.whole(420, rgb);
}

function aciOf({ color, customHex }: EntityStyle): number | undefined {
  if (typeof color === 'number' && color !== ACI.BYLAYER) return color;
  return customHex ? hexToNearestACI(customHex) : undefined;
}

/** Opens a record with the groups that all entities share. */
export function startEntity(
  { out, owner }: Destination,
  type: string,
  style: EntityStyle,
  handle?: string,
): PairWriter {
  const { layer, linetype, lineweight, linetypeScale, transparency } = style;
  out
    .object(type, owner, handle)
    .subclass('AcDbEntity')
    .text(8, layer || '0');
  if (style.invisible) out.whole(60, 1);
  const aci = aciOf(style);
  if (aci !== undefined) out.whole(62, aci);
  writeTrueColor(out, style);
  if (linetype && linetype !== 'BYLAYER') out.text(6, linetype);
  if (typeof lineweight === 'number' && lineweight !== DEFAULT_LINEWEIGHT) out.whole(370, lineweight);
  if (linetypeScale) out.real(48, linetypeScale);
  if (transparency) out.whole(440, transparency);
  return out;
}

/** The same for a type that can be extruded, whose thickness follows its subclass marker. */
export function startShape(to: Destination, type: string, subclass: string, entity: DXFEntity): PairWriter {
  const { thickness = 0 } = entity;
  const out = startEntity(to, type, entity).subclass(subclass);
  return Math.abs(thickness) > MIN_THICKNESS ? out.real(39, thickness) : out;
}
