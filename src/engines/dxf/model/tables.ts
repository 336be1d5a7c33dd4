import type { Box } from '#core/geometry';
import type { DXFEntity, GroupPair } from './entities';

export interface DXFLayer {
  name: string;
  /** ACI number, always positive. */
  color: number;
  trueColor: number | null;
  customHex: string | null;
  linetype: string;
  /** Hundredths of a millimetre. */
  lineweight: number;
  visible: boolean;
  /** A frozen layer is not visible either, whatever its own switch says. */
  frozen: boolean;
  offOnceThawed?: boolean;
  locked: boolean;
  /** Off or frozen as it was read, whatever it has been switched to since. DEFPOINTS always is. */
  offInFile?: boolean;
  /** Group 290: it shows on screen, but a CAD program does not plot it. */
  noPlot?: boolean;
  /** Group 70, kept in step with `frozen` and `locked`. */
  flags: number;
  /** Percent. */
  opacity: number;
  /** Top-level entities on the layer, as of the last bounds pass. */
  count: number;
}

export const LAYER_FROZEN = 1;
export const LAYER_LOCKED = 4;
export const STYLE_VERTICAL = 4;
export const DEFAULT_LINEWEIGHT = -3;
export const CONTINUOUS = 'CONTINUOUS';
export const STANDARD_STYLE = 'STANDARD';

export interface DXFTextStyle {
  name: string;
  /** 0 when the height is not fixed. */
  fixedHeight: number;
  widthFactor: number;
  /** Only carried over to a saved drawing: the factor as stated (0 for none), and all that follows. */
  rawWidthFactor?: number;
  isVertical?: boolean;
  font?: string;
  bigFont?: string;
  carried?: GroupPair[];
}

/** Only carried over to a saved drawing: on screen the dashes follow from the name. */
export interface DXFLinetype {
  name: string;
  description: string;
  /** Dashes are positive, gaps negative, dots 0. */
  pattern: number[];
}

export interface DXFBlock {
  name: string;
  baseX: number;
  baseY: number;
  entities: DXFEntity[];
  /** The box in the block's own coordinates (null: nothing to measure) and the entity count it was taken at. */
  _localBBox?: Box | null;
  _localBBoxCount?: number;
}

/** Whatever can resolve the block name of an INSERT or a DIMENSION. */
export interface BlockSource {
  _getBlock(name: string | undefined): DXFBlock | null;
}

export const NO_BLOCKS: BlockSource = { _getBlock: () => null };

export function findBlock(blocks: ReadonlyMap<string, DXFBlock>, name: string | undefined): DXFBlock | null {
  if (!name) return null;
  const exact = blocks.get(name);
  if (exact) return exact;
  const trimmed = name.trim();
  return blocks.get(trimmed) ?? blocks.get(trimmed.toUpperCase()) ?? blocks.get(trimmed.toLowerCase()) ?? null;
}

/** Names in a table are the same whatever their case. */
export function spellingOf(names: Iterable<string>, wanted: string): string | undefined {
  const upper = wanted.toUpperCase();
  for (const name of names) if (name.toUpperCase() === upper) return name;
  return undefined;
}

export const findStyle = (styles: ReadonlyMap<string, DXFTextStyle>, name: string): DXFTextStyle | undefined =>
  styles.get(name) ?? styles.get(spellingOf(styles.keys(), name) ?? '');

export const isDimensionBlockName = (name: string): boolean => /^\*d/i.test(name);

/** What a CAD program made up for a table, a dimension or a group, and may number anew at every save. */
export const isAnonymousBlockName = (name: string): boolean => /^\*[a-z]\d*$/i.test(name);

export function freeDimensionBlockName(blocks: ReadonlyMap<string, DXFBlock>): string {
  let serial = blocks.size;
  while (findBlock(blocks, `*D${serial}`)) serial++;
  return `*D${serial}`;
}

export const isLayoutBlock = ({ name }: DXFBlock): boolean => /^[*$](?:model|paper)_space\d*$/i.test(name);

/** The layer on which CAD programs keep the definition points of dimensions. It is never drawn. */
export const isDefpointsLayer = (name: string): boolean => /^\s*defpoints\s*$/i.test(name);
