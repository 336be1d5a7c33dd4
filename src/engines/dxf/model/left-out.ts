/** What a file holds that its drawing does not. It is neither shown nor saved, and the user must be told so. */
import { counted } from '#core/text';
import type { DXFEntity } from './entities';

/** A record that is not understood, remembered just well enough to notice that it has changed. */
export interface UnreadRecord {
  /** Its type word, or what it is where only a part of it is lost. */
  kind: string;
  fingerprint: number;
  /** The block that holds its picture, as for an arc dimension. */
  blockName: string;
}

/** What a saved copy lacks of things that are shown and compared, by the words that tell the user so. */
export const Simplified = {
  paperSpace: 'the paper layout (saved as model space)',
  viewports: 'viewports',
  drawOrder: 'draw order',
  attributes: 'block attributes (saved as text)',
  dimensionStyles: 'dimension and leader styles',
  tables: 'tables (saved as blocks)',
  multileaders: 'multileaders (saved in pieces)',
  constructionLines: 'construction lines (saved short)',
  wipeouts: 'wipeouts (saved as outlines)',
  meshes: 'meshes (saved as flat outlines)',
  spatialCurves: '3D splines (saved flat)',
  planes: 'tilted or reversed planes',
  fills: 'gradient and background fills',
  textColumns: 'text columns',
  linetypeSymbols: 'symbols in linetypes',
  layerTransparency: 'layer transparency',
} as const;

export type Simplified = (typeof Simplified)[keyof typeof Simplified];

export interface LeftOut {
  unread: UnreadRecord[];
  /** Of the data that unread records refer to: the bodies of solids and the file names of images. */
  attachmentFingerprint: number;
  /** The entities of every layout but the one that is shown. */
  otherLayouts: DXFEntity[];
  /** The file ends in the middle of a section, or before its entities. */
  breaksOff: boolean;
  /** Some block contents are read and saved, but lie beyond the limits of drawing. */
  blocksCutShort: boolean;
  /** Blocks that are referred to, but not in the file. */
  missingBlocks: string[];
  simplified: Set<Simplified>;
}

export const INVISIBLE_ATTRIBUTE = 'invisible ATTRIB';

const MAX_NAMED_KINDS = 4;

export const nothingLeftOut = (): LeftOut => ({
  unread: [],
  attachmentFingerprint: 0,
  otherLayouts: [],
  breaksOff: false,
  blocksCutShort: false,
  missingBlocks: [],
  simplified: new Set(),
});

export function unreadByKind({ unread }: LeftOut): Map<string, UnreadRecord[]> {
  const kinds = new Map<string, UnreadRecord[]>();
  for (const record of unread) {
    const records = kinds.get(record.kind) ?? [];
    kinds.set(record.kind, records);
    records.push(record);
  }
  return kinds;
}

const listed = (names: readonly string[]): string =>
  [...names.slice(0, MAX_NAMED_KINDS), ...(names.length > MAX_NAMED_KINDS ? ['…'] : [])].join(', ');

/** "3 TOLERANCE, 21 entities on other layouts"; empty when the whole file was read. */
export function describeLeftOut(leftOut: LeftOut, maxKinds = MAX_NAMED_KINDS): string {
  const kinds = [...unreadByKind(leftOut)].map(([kind, records]) => `${records.length} ${kind}`);
  const parts = kinds.slice(0, maxKinds);
  if (kinds.length > parts.length) parts.push(counted(kinds.length - parts.length, 'further type'));
  const { length } = leftOut.otherLayouts;
  if (length > 0) parts.push(`${counted(length, 'entity', 'entities')} on other layouts`);
  const missing = leftOut.missingBlocks;
  if (missing.length > 0) parts.push(`${counted(missing.length, 'block')} missing in the file (${listed(missing)})`);
  if (leftOut.blocksCutShort) parts.push('blocks that are nested too deep or repeated too often');
  if (leftOut.breaksOff) parts.push('the end of the file, which is cut off');
  return parts.join(', ');
}

/** What was cut off or missing is not in the original either, and blocks are saved whole even when not drawn so. */
export function describeNotSaved(leftOut: LeftOut): string {
  const shown = { breaksOff: false, blocksCutShort: false, missingBlocks: [] };
  const dropped = describeLeftOut({ ...leftOut, ...shown }, Infinity);
  const simplified = Object.values(Simplified).filter((loss) => leftOut.simplified.has(loss));
  return [dropped, ...simplified].filter(Boolean).join(', ');
}
