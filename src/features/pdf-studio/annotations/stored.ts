/*
 * Checks records that come back from storage and strips records on their way there. Reading goes
 * from the page map to each page's list and then to each entry, which is matched against the
 * schema of its kind. What fails is left out at its own level, so the caller gets a usable map
 * rather than an exception. The schemas follow the types of the records, and the compiler holds
 * the two together.
 */
import * as v from 'valibot';
import { DASHES } from '#core/dash';
import { type Ann, type AnnKind, type AnnMap, type AnnOf, MARKUP_LAYERS, TEXT_ALIGNS } from './types';

/**
 * NaN and the infinities are refused, since one such coordinate would spread through all geometry
 * worked out from it.
 */
const number = v.pipe(v.number(), v.finite());
const optionalNumber = v.optional(number);
const optionalText = v.optional(v.string());
const optionalFlag = v.optional(v.boolean());

/**
 * Spread into the schema of each kind. All of it may be absent, but a value that is present must
 * fit: an unknown dash or layer fails the whole record, not just that field.
 */
const style = {
  color: optionalText,
  size: optionalNumber,
  op: optionalNumber,
  dash: v.optional(v.picklist(DASHES)),
  layer: v.optional(v.picklist(MARKUP_LAYERS)),
  g: optionalText,
  flat: optionalFlag,
};
const box = { ...style, x: number, y: number, w: number, h: number };
const segment = { ...style, x1: number, y1: number, x2: number, y2: number };
/**
 * A path needs at least one point; an empty one has no place on the page.
 */
const path = { ...style, pts: v.pipe(v.array(v.tuple([number, number])), v.minLength(1)), closed: optionalFlag };
const fillable = { fill: optionalFlag, bgColor: optionalText };

const run = v.object({
  x: number,
  base: number,
  w: number,
  h: number,
  angle: optionalNumber,
  mirrored: optionalFlag,
});

const gdtSpec = v.object({
  symbol: optionalText,
  diaPrefix: optionalText,
  tolerance: optionalText,
  modifier: optionalText,
  datumA: optionalText,
  datumB: optionalText,
  datumC: optionalText,
  fontSize: optionalNumber,
  color: optionalText,
});

/**
 * Unlike the tolerance frame above, a table needs every field. If one is missing, the image record
 * that holds the table is dropped as a whole.
 */
const tableSpec = v.object({
  rows: number,
  cols: number,
  cells: v.array(v.array(v.string())),
  colWidths: v.array(number),
  rowHeight: number,
  headerColor: v.string(),
  headerTextColor: v.string(),
  textColor: v.string(),
  borderColor: v.string(),
  zebraColor: v.string(),
  zebra: v.boolean(),
  fontSize: number,
  fontFamily: v.string(),
  align: v.string(),
  borderRadius: number,
});

/**
 * The type parameter keeps the literal kind in the schema's type, so each result can be matched to
 * its own entry in STORED.
 */
const plainBox = <K extends AnnKind>(t: K) => v.object({ t: v.literal(t), ...box });
const filledBox = <K extends AnnKind>(t: K) => v.object({ t: v.literal(t), ...box, ...fillable });
const plainSegment = <K extends AnnKind>(t: K) => v.object({ t: v.literal(t), ...segment });
const plainPath = <K extends AnnKind>(t: K) => v.object({ t: v.literal(t), ...path });

/** Every field of the kind: one that is not named here would be lost. A decoded picture is never stored. */
type Stored<K extends AnnKind> = v.GenericSchema<unknown, AnnOf<K>> & {
  /**
   * Record makes each key required, optional fields of the kind included. A field added to the
   * type but forgotten in the schema therefore fails to compile, instead of being dropped silently
   * when read.
   */
  entries: Record<Exclude<keyof AnnOf<K>, 'img'>, unknown>;
};

const STORED = {
  text: v.object({
    t: v.literal('text'),
    ...style,
    x: number,
    y: number,
    text: v.string(),
    angle: optionalNumber,
    stretch: optionalNumber,
    room: optionalNumber,
    fam: optionalText,
    bold: optionalFlag,
    italic: optionalFlag,
    underline: optionalFlag,
    strike: optionalFlag,
    align: v.optional(v.picklist(TEXT_ALIGNS)),
    lineHeight: optionalNumber,
    bgBox: optionalFlag,
    bgColor: optionalText,
  }),
  rect: filledBox('rect'),
  circle: filledBox('circle'),
  cloud: v.object({ t: v.literal('cloud'), ...box, revText: optionalText }),
  highlight: plainBox('highlight'),
  redact: plainBox('redact'),
  whiteout: v.object({ t: v.literal('whiteout'), ...box, over: v.optional(run) }),
  checkmk: plainBox('checkmk'),
  crossmk: plainBox('crossmk'),
  line: plainSegment('line'),
  arrow: plainSegment('arrow'),
  leader: v.object({ t: v.literal('leader'), ...segment, text: optionalText }),
  draw: plainPath('draw'),
  poly: v.object({ t: v.literal('poly'), ...path, ...fillable }),
  pin: v.object({
    t: v.literal('pin'),
    ...box,
    pinNum: optionalNumber,
    text: optionalText,
    author: optionalText,
    date: optionalText,
  }),
  fai: v.object({
    t: v.literal('fai'),
    ...box,
    charNo: optionalNumber,
    reqText: optionalText,
    zone: optionalText,
    actual: optionalText,
  }),
  stamp: v.object({ t: v.literal('stamp'), ...box, text: v.string(), fs: optionalNumber, fam: optionalText }),
  image: v.object({
    t: v.literal('image'),
    ...box,
    dataUrl: v.optional(v.pipe(v.string(), v.startsWith('data:'))),
    equation: optionalText,
    eqSize: optionalNumber,
    gdtSpec: v.optional(gdtSpec),
    tableSpec: v.optional(tableSpec),
  }),
  meas: plainSegment('meas'),
  area: plainPath('area'),
  angle: plainPath('angle'),
  rad3: plainPath('rad3'),
} satisfies { [K in AnnKind]: Stored<K> };

/**
 * The value of `t` picks the one schema to check against, so an entry with an unknown kind or none
 * fails.
 */
const storedAnn: v.GenericSchema<unknown, Ann> = v.variant('t', Object.values(STORED));

const storedMap = v.record(v.string(), v.unknown());

/**
 * Keeps the order of the entries, which is the drawing order: of three with a damaged second, the
 * first and third remain. Anything but an array counts as an empty list.
 */
function readList(stored: unknown): Ann[] {
  if (!Array.isArray(stored)) return [];
  return stored.flatMap((entry) => {
    const result = v.safeParse(storedAnn, entry);
    return result.success ? [result.output] : [];
  });
}

/** The sound records of a stored page map. One damaged record does not cost the others. */
export function readAnnMap(stored: unknown): AnnMap {
  if (!v.is(storedMap, stored)) return {};
  // Keys must be plain digits, as pages are 0-based indices: "0" and "12" stay, "-1" and "1.5" go.
  const pages = Object.entries(stored).filter(([page]) => /^\d+$/.test(page));
  return Object.fromEntries(pages.map(([page, list]) => [page, readList(list)]));
}

/**
 * Gives a copy without the decoded picture, so the record on the page keeps its own and need not
 * decode again. Other kinds are passed through as they are.
 */
function withoutDecodedPicture(ann: Ann): Ann {
  if (ann.t !== 'image') return ann;
  const { img: _decoded, ...lasting } = ann;
  return lasting;
}

/** A page map as plain data, fit to be written as JSON. */
export const storableAnnMap = (map: AnnMap): AnnMap =>
  Object.fromEntries(Object.entries(map).map(([page, list]) => [page, list.map(withoutDecodedPicture)]));
