/** What a session file may hold. It can come from anybody, so all of it is checked before any of it is used. */
import * as v from 'valibot';
import { SLOTS } from '#core/slots';
import { IPC_CLASSES } from '#engines/cam';
import { MODES } from '#engines/raster';
import { CAMSessionSchema } from '#features/cam-workbench';
import { AnchorSchema, FitSchema } from '#features/compare';
import { AnnotationSchema, TallyItemSchema } from '#features/markup';
import { classifySeverity } from '../checklist/classify';
import { DEFECT_TYPES, type DefectRecord, SEVERITIES, STATUSES } from '../checklist/record';

/** Far beyond any raster, and far below what makes drawing hang. */
const LARGEST_COORDINATE = 1_000_000;

/** What was measured on a picture's page of one point to the pixel counts as this fine on a page of its paper's size. */
const FINEST_DPI = 100_000;

/**
 * Both ends are allowed. Infinity passes v.number, so with finite ends it is these limits that
 * refuse it.
 */
const between = (least: number, most: number) => v.pipe(v.number(), v.minValue(least), v.maxValue(most));
const coordinate = between(-LARGEST_COORDINATE, LARGEST_COORDINATE);
const extent = between(0, LARGEST_COORDINATE);
/**
 * Whole numbers from 0 that a double holds exactly; ordinal starts at 1 instead, for pages and
 * ids.
 */
const count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
const ordinal = v.pipe(count, v.minValue(1));
/**
 * The check for finite is needed because JSON.parse reads 1e999 as Infinity, which v.number lets
 * through.
 */
const positive = v.pipe(v.number(), v.finite(), v.gtValue(0));
/**
 * A missing or null text becomes an empty one, so later code need not tell the three apart.
 */
const text = v.nullish(v.string(), '');
const box = { x: coordinate, y: coordinate, w: extent, h: extent };
/** What has followed a drawing onto a closer fit can lie any distance beside the sheet. */
const anywhere = between(-Number.MAX_SAFE_INTEGER, Number.MAX_SAFE_INTEGER);
const anySize = between(0, Number.MAX_SAFE_INTEGER);
const farBox = { x: anywhere, y: anywhere, w: anySize, h: anySize };

/** Keeps a list from passing for an object. */
const keyed = v.custom<object>(
  (input) => typeof input === 'object' && input !== null && !Array.isArray(input),
  'Expected an object',
);

/**
 * The keyed check must run first: v.object would accept a list wherever all entries are optional.
 * Entries that are not named in the schema are dropped from the result.
 */
const section = <Entries extends v.ObjectEntries>(entries: Entries) => v.pipe(keyed, v.object(entries));

/** Settings that came from text fields are stored as text. */
const setting = (least: number, most: number) =>
  v.pipe(
    v.nullish(v.union([v.number(), v.string()]), ''),
    v.transform((value) => (value === '' ? undefined : Number(value))),
    v.optional(between(least, most)),
  );

/** Compare holds it within its range. */
const threshold = setting(-Infinity, Infinity);

/**
 * Only the four exact angles pass; 45 or 360 is refused, and a missing turn counts as 0.
 */
const quarterTurn = v.nullish(v.picklist([0, 90, 180, 270]), 0);
const skew = v.nullish(between(-360, 360), 0);
const mirrored = v.nullish(v.boolean(), false);
/**
 * Six hex digits after a # and nothing else, so no other CSS value can get in through a colour.
 */
const tint = v.nullish(v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i)));

const Settings = section({
  dx: setting(-LARGEST_COORDINATE, LARGEST_COORDINATE),
  dy: setting(-LARGEST_COORDINATE, LARGEST_COORDINATE),
  nudgeDpi: v.optional(between(0.01, FINEST_DPI)),
  degA: quarterTurn,
  degB: quarterTurn,
  rotA: skew,
  rotB: skew,
  mirrorXA: mirrored,
  mirrorYA: mirrored,
  mirrorXB: mirrored,
  mirrorYB: mirrored,
  tolerance: threshold,
  dpi: setting(1, 2400),
  minpx: threshold,
  edge: threshold,
  mode: v.nullish(v.picklist([...MODES, 'curtain'])),
  tintA: tint,
  tintB: tint,
  tintC: tint,
  opA: setting(0, 100),
  opB: setting(0, 100),
  opC: setting(0, 100),
  unitSystem: v.nullish(v.picklist(['english', 'metric', ''])),
  ipcClass: v.nullish(v.picklist([...IPC_CLASSES, ''])),
});

/**
 * Places use the wide box and not the one limited to the raster, since they may lie far beside the
 * sheet.
 */
const SightSchema = v.object({
  type: v.picklist(DEFECT_TYPES),
  fingerprint: v.optional(v.string()),
  goesByInk: v.optional(v.boolean()),
  places: v.array(v.object(farBox)),
  pixels: v.record(v.string(), count),
  alignment: v.optional(FitSchema),
  content: v.optional(v.string()),
  holdsAnywhere: v.optional(v.boolean()),
});

/**
 * The type, dpi, pixels and status get their defaults here. A missing id, region index, page or
 * severity stays undefined, because its value depends on the list, the page or the other fields;
 * recordsOn fills it in.
 */
const SavedDefect = v.object({
  id: v.optional(ordinal),
  regionIndex: v.optional(count),
  page: v.optional(ordinal),
  type: v.optional(v.picklist(DEFECT_TYPES), 'changed'),
  ...box,
  dpi: v.optional(between(0.01, FINEST_DPI), 300),
  pixels: v.optional(count, 0),
  severity: v.optional(v.picklist(SEVERITIES)),
  status: v.optional(v.picklist(STATUSES), 'Open'),
  semanticCategory: text,
  dxfLayer: text,
  dxfType: text,
  dxfSummary: text,
  autoSummary: text,
  note: text,
  _startNote: v.optional(v.string()),
  _gist: v.optional(v.string()),
  _sight: v.optional(SightSchema),
  _reviewed: v.optional(v.object({ status: v.picklist(STATUSES), sight: SightSchema })),
});

const pageSize = v.object({ width: positive, height: positive });

/**
 * One to six digits without a leading zero, which gives pages 1 to 999999. As "01" is refused, two
 * keys cannot mean the same page once they are turned into numbers.
 */
const pageKey = v.pipe(v.string(), v.regex(/^[1-9]\d{0,5}$/));
const defectsByPage = v.pipe(keyed, v.record(pageKey, v.array(SavedDefect)));
const layerNames = v.optional(v.array(v.string()));

/**
 * Each section may be missing or null, so an empty object passes this schema; parseSession has to
 * refuse it afterwards. An ignore area without an id gets a random one. Calibration alone among
 * the objects written out here keeps entries that are not listed, through looseObject.
 */
const SessionSchema = section({
  files: v.nullish(
    section({
      ...{ A: text, B: text, pathA: text, pathB: text, crcA: v.optional(count), crcB: v.optional(count) },
      pictureDpiA: v.optional(positive),
      pictureDpiB: v.optional(positive),
    }),
  ),
  settings: v.nullish(Settings),
  ignore: v.nullish(
    v.array(
      v.object({
        id: v.optional(v.union([v.string(), v.number()]), () => crypto.randomUUID()),
        ...farBox,
        page: v.nullish(ordinal),
        anchor: v.optional(AnchorSchema),
      }),
    ),
  ),
  scannedPages: v.nullish(
    v.record(pageKey, v.object({ map: FitSchema, sizes: v.object({ A: pageSize, B: pageSize }) })),
  ),
  done: v.nullish(v.pipe(keyed, v.record(v.pipe(v.string(), v.regex(/^[1-9]\d*:\d+$/)), v.boolean()))),
  defects: v.nullish(v.array(SavedDefect)),
  defectsByPage: v.nullish(defectsByPage),
  unmatchedDefects: v.nullish(defectsByPage),
  annotations: v.nullish(v.array(AnnotationSchema)),
  tallyItems: v.nullish(v.array(TallyItemSchema)),
  calibration: v.nullish(
    v.pipe(keyed, v.looseObject({ pxPerUnit: v.nullish(v.pipe(v.number(), v.finite(), v.minValue(0))) })),
  ),
  dxf: v.nullish(
    section({
      nameA: text,
      nameB: text,
      rawA: v.nullish(v.string(), null),
      rawB: v.nullish(v.string(), null),
      unsaved: v.optional(v.array(v.picklist(SLOTS))),
      compareTol: v.optional(positive),
      isTolChosen: v.optional(v.boolean()),
      alignmentMode: v.optional(v.picklist(['origin', 'center', 'entities'])),
      hiddenLayers: layerNames,
      frozenLayers: layerNames,
      lockedLayers: layerNames,
      comparedLayers: layerNames,
      ignoreLockedLayers: v.optional(v.boolean()),
      ignoreText: v.optional(v.boolean()),
      ignoreDimensions: v.optional(v.boolean()),
    }),
  ),
  cam: v.nullish(CAMSessionSchema),
});

/**
 * The type after parsing, with defaults filled in and texts turned into numbers, not the type of
 * the raw file.
 */
export type Session = v.InferOutput<typeof SessionSchema>;

const NOT_A_SESSION = 'it is not an Orvane Pro session.';

function readJson(json: string): unknown {
  // Trimming also removes a byte-order mark, on which JSON.parse would fail.
  const content = json.trim();
  try {
    return JSON.parse(content);
  } catch (cause) {
    // Text that begins like an object is taken for a session that broke off; anything else is
    // taken for another kind of file.
    throw new Error(content.startsWith('{') ? 'it is cut off or damaged.' : NOT_A_SESSION, { cause });
  }
}

function describeIssue(issue: v.BaseIssue<unknown>): string {
  // An issue without a path concerns the whole value, for example a list in place of the session
  // object.
  const field = v.getDotPath(issue);
  if (!field) return NOT_A_SESSION;
  // A pxPerUnit of -3 is out of range. The text "left" for dx has become NaN, which is no number
  // at all, so it is reported as a value that cannot be used.
  const isOutOfRange = ['min_value', 'max_value', 'gt_value'].includes(issue.type) && !Number.isNaN(issue.input);
  const fault = isOutOfRange ? 'is out of range' : 'holds a value that cannot be used';
  return `it is damaged. The entry "${field}" ${issue.input === undefined ? 'is missing' : fault}.`;
}

/** Throws, with the reason, for a text that is not a sound session. */
export function parseSession(json: string): Session {
  // Stops at the first issue, as only that one is put into the message.
  const result = v.safeParse(SessionSchema, readJson(json), { abortEarly: true });
  if (!result.success) throw new Error(describeIssue(result.issues[0]));
  // Unknown entries are gone by now, so a foreign JSON object such as { name: 'some-package' } has
  // come through as an empty one. With no member left that holds a value, it is refused here.
  if (Object.values(result.output).every((member) => member === undefined || member === null)) {
    throw new Error(NOT_A_SESSION);
  }
  return result.output;
}

type SavedDefects = readonly v.InferOutput<typeof SavedDefect>[];

/**
 * Fills in what the file left out from the position in the list: the second record without an id
 * gets id 2 and region index 1. The page comes after the spread on purpose, so the page the list
 * is filed under overrides the one in the record. Severity is worked out only where none was
 * saved.
 */
function recordsOn(page: number, saved: SavedDefects): DefectRecord[] {
  return saved.map((defect, position) => ({
    ...defect,
    id: defect.id ?? position + 1,
    regionIndex: defect.regionIndex ?? position,
    page,
    severity: defect.severity ?? classifySeverity(defect),
  }));
}

/** By page. "defects" only repeats one page's list, so it counts where that page has none of its own. */
export function savedRecords(session: Session): Map<number, { listed: DefectRecord[]; unmatched: DefectRecord[] }> {
  const { defects, defectsByPage: byPage, unmatchedDefects } = session;
  // The whole loose list goes under the page of its first record, or page 1 if that has none. The
  // lists by page are spread after it and replace it under the same key, even with an empty list.
  const lists: Record<string, SavedDefects> = {
    ...(defects?.length ? { [defects[0].page ?? 1]: defects } : {}),
    ...byPage,
  };
  // Merging the keys names each page once, in ascending order. A page that has only unmatched
  // records is included too, with an empty listed part.
  const pages = Object.keys({ ...lists, ...unmatchedDefects }).map(Number);
  return new Map(
    pages.map((page) => [
      page,
      { listed: recordsOn(page, lists[page] ?? []), unmatched: recordsOn(page, unmatchedDefects?.[page] ?? []) },
    ]),
  );
}
