import { type Box, emptyBox, includeBox, isEmptyBox } from '#core/geometry';
import { compareNatural, decodeUtf8 } from '#core/text';
import type { ExcellonParser } from '../formats/excellon/parser';
import { GerberParser } from '../formats/gerber/parser';
import { IPCD356Parser } from '../formats/netlist/parser';
import type { CAMParseOptions } from '../formats/parse-options';
import { boundsInInches } from '../geometry/bounds';
import { type DrillJob, readDrillFile } from './drill-format';
import { type HeaderFacts, inspectHeaderMetadata } from './header';
import { GENERIC_ORDER, type LayerMeta } from './layer-meta';
import { namedPlating } from './name-words';
import { leaveOutRepeats } from './repeated-holes';

export interface CAMFile {
  name?: string;
  path?: string;
  text?: string;
  /** Read as UTF-8 when there is no `text`. */
  bytes?: Uint8Array;
}

export interface LayerParses {
  parsedGbr: GerberParser | null;
  parsedDrl: ExcellonParser | null;
  parsedIPC: IPCD356Parser | null;
}

/** One file of a revision's stack. At most one of its parses is set. */
export interface CAMLayerEntry extends HeaderFacts, LayerParses {
  id: string;
  name: string;
  path: string;
  text: string;
  layerMeta: LayerMeta;
  /** A disabled entry takes no part in pairing. */
  enabled: boolean;
  locked: boolean;
  /** Its colour on a page that holds several layers. */
  customColor: string;
  opacity: number;
  /** Stands for the options of the present parse. */
  _parseKey: string | null;
}

const FALLBACK_COLOUR = '#ef4444';

/** The board area shown when nothing gives one. */
export const defaultBoardBox = (): Box => ({ minX: 0, minY: 0, maxX: 2.5, maxY: 2 });

export function createLayerEntry(file: CAMFile, index = 0): CAMLayerEntry {
  const name = file.name || `Layer_${index + 1}.gbr`;
  const text = file.text ?? (file.bytes ? decodeUtf8(file.bytes) : '');
  const { layerMeta, explicitUnits, explicitZeroSupp, explicitFormat } = inspectHeaderMetadata(name, text);
  return {
    id: `cam_lyr_${Date.now()}_${index}_${Math.random().toString(36).slice(2, 6)}`,
    name,
    path: file.path ?? '',
    text,
    layerMeta,
    explicitUnits,
    explicitZeroSupp,
    explicitFormat,
    enabled: true,
    locked: false,
    customColor: layerMeta.color ?? FALLBACK_COLOUR,
    opacity: 100,
    parsedGbr: null,
    parsedDrl: null,
    parsedIPC: null,
    _parseKey: null,
  };
}

/** A new list in stack order. */
export function sortLayers<Entry extends { name: string; layerMeta?: LayerMeta }>(
  entries?: readonly Entry[] | null,
): Entry[] {
  const order = (entry: Entry): number => entry.layerMeta?.sortOrder ?? GENERIC_ORDER;
  return (entries ?? []).toSorted((a, b) => order(a) - order(b) || compareNatural(a.name, b.name));
}

/**
 * Reads the entry, unless it still holds a parse made under the same key. Equal keys must mean equal options.
 * `job` answers layers of the same board, by which a drill file that states no number format is read.
 */
export function parseLayerEntry(
  entry?: CAMLayerEntry | null,
  options: CAMParseOptions = {},
  parseKey = '',
  job: DrillJob = { plots: () => [], drills: () => [], parts: () => [] },
): CAMLayerEntry | null {
  if (!entry) return null;
  if (entry._parseKey === parseKey && (entry.parsedGbr || entry.parsedDrl || entry.parsedIPC)) return entry;
  entry.parsedGbr = entry.parsedDrl = entry.parsedIPC = null;
  const { category } = entry.layerMeta;
  if (category === 'netlist') entry.parsedIPC = new IPCD356Parser(entry.text, options).parse();
  else if (category === 'drill') {
    entry.parsedDrl = readDrillFile(entry.text, { ...options, plated: namedPlating(entry.name) }, job);
    leaveOutRepeats(entry.parsedDrl, job.parts());
  } else entry.parsedGbr = new GerberParser(entry.text, { ...options, allowEmpty: true }).parse();
  entry._parseKey = parseKey;
  return entry;
}

type MaybeParsed = Partial<LayerParses> | null | undefined;

/** In inches, of the parses that hold anything; an empty box when none does. */
export function contentBounds(entries: readonly MaybeParsed[]): Box {
  const box = emptyBox();
  for (const entry of entries) {
    const { parsedGbr, parsedDrl, parsedIPC } = entry ?? {};
    if (parsedGbr?.commands.length) includeBox(box, boundsInInches(parsedGbr));
    if (parsedDrl && parsedDrl.hits.length + parsedDrl.slots.length > 0) includeBox(box, boundsInInches(parsedDrl));
    if (parsedIPC?.records.length) includeBox(box, parsedIPC.bounds);
  }
  return box;
}

export function computeUnifiedBoundsInches(entries?: readonly MaybeParsed[] | null): Box {
  const box = contentBounds(entries ?? []);
  return isEmptyBox(box) ? defaultBoardBox() : box;
}
