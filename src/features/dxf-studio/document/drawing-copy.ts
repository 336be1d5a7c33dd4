/**
 * Copies of a drawing for the undo history. Successive copies share the records of entities that have not changed. A
 * change is found by comparing, so an edit need not say what it touches and cannot forget to.
 */
import {
  cloneEntity,
  type DXFBlock,
  type DXFEntity,
  type DXFLayer,
  type DXFParser,
  hasLikeness,
  likenessOf,
  NameMap,
  type UnitKey,
} from '#engines/dxf';
import { latestEditOf } from '#features/dxf-workbench';

/** Nothing in it is ever changed. */
export interface DrawingCopy {
  parserRef: DXFParser;
  entitiesClone: readonly DXFEntity[];
  layersClone: ReadonlyMap<string, DXFLayer>;
  blockTable: ReadonlyMap<string, DXFBlock>;
  blockContents: ReadonlyMap<DXFBlock, readonly DXFEntity[]>;
  unit: { unitName: UnitKey; insunitsCode: number; declared?: string };
  /** The latest edit in it. */
  edit: number;
}

type Likeness = ReturnType<typeof likenessOf>;

/** A list of entities as it stood when it was last copied or restored, and at the same places what is kept of each. */
interface Ledger {
  entities: DXFEntity[];
  likenesses: Likeness[];
  /** Copies hold this list, so it is only ever replaced. The other two are mended in place. */
  records: readonly DXFEntity[];
}

type EntityOwner = DXFParser | DXFBlock;

const SEARCHES_BEFORE_INDEXING = 32;
const UNIT_VARIABLE = '$INSUNITS';

const ledgers = new WeakMap<EntityOwner, Ledger>();
/** The revision at which a drawing was just what its ledgers say. */
const recordedAt = new WeakMap<DXFParser, number>();

const emptyLedger = (): Ledger => ({ entities: [], likenesses: [], records: [] });

const tailOf = ({ entities, likenesses, records }: Ledger, from: number): Ledger => ({
  entities: entities.slice(from),
  likenesses: likenesses.slice(from),
  records: records.slice(from),
});

/** Whoever mends a ledger takes it out, so that a failure halfway cannot leave a false one behind. */
function takeLedger(owner: EntityOwner): Ledger {
  const ledger = ledgers.get(owner) ?? emptyLedger();
  ledgers.delete(owner);
  return ledger;
}

function putLedger(owner: EntityOwner, { entities, likenesses }: Ledger, records: readonly DXFEntity[]): void {
  entities.length = records.length;
  likenesses.length = records.length;
  ledgers.set(owner, { entities, likenesses, records });
}

/** Answers places in a list, or -1. Edits leave most of a list in order, so the next place is tried first. */
function placeFinder(list: readonly DXFEntity[]): (wanted: DXFEntity) => number {
  let next = 0;
  let searches = 0;
  let places: Map<DXFEntity, number> | undefined;
  const search = (wanted: DXFEntity): number => {
    if (++searches <= SEARCHES_BEFORE_INDEXING) return list.indexOf(wanted);
    places ??= new Map(list.map((entity, place) => [entity, place]));
    return places.get(wanted) ?? -1;
  };
  return (wanted) => {
    const place = list[next] === wanted ? next : search(wanted);
    if (place >= 0) next = place + 1;
    return place;
  };
}

/** How many entities at the head of the list are where and what the ledger says. */
function countUnchanged(entities: readonly DXFEntity[], ledger: Ledger): number {
  const shorter = Math.min(entities.length, ledger.entities.length);
  let at = 0;
  while (at < shorter && entities[at] === ledger.entities[at] && hasLikeness(entities[at], ledger.likenesses[at])) at++;
  return at;
}

/** Brings the ledger up to date for the entities from `head` on. */
function mendLedger(owner: EntityOwner, head: number): readonly DXFEntity[] {
  const { entities } = owner;
  const ledger = takeLedger(owner);
  const former = tailOf(ledger, head);
  const placeOf = placeFinder(former.entities);
  const records = ledger.records.slice(0, entities.length);
  for (let at = head; at < entities.length; at++) {
    const entity = entities[at];
    const place = placeOf(entity);
    const isKept = place >= 0 && hasLikeness(entity, former.likenesses[place]);
    if (isKept && head + place === at) continue;
    records[at] = isKept ? former.records[place] : cloneEntity(entity);
    ledger.entities[at] = entity;
    ledger.likenesses[at] = isKept ? former.likenesses[place] : likenessOf(records[at]);
  }
  putLedger(owner, ledger, records);
  return records;
}

function recordEntities(owner: EntityOwner): readonly DXFEntity[] {
  const last = ledgers.get(owner) ?? emptyLedger();
  const unchanged = countUnchanged(owner.entities, last);
  const isSame = unchanged === owner.entities.length && unchanged === last.entities.length;
  return isSame ? last.records : mendLedger(owner, unchanged);
}

/** The ledger must be up to date. An entity that is what its record says stays the same object, with its cached box. */
function restoreEntities(owner: EntityOwner, records: readonly DXFEntity[]): void {
  const ledger = takeLedger(owner);
  let head = 0;
  while (head < records.length && records[head] === ledger.records[head]) head++;
  const present = tailOf(ledger, head);
  const placeOf = placeFinder(present.records);
  for (let at = head; at < records.length; at++) {
    const place = placeOf(records[at]);
    ledger.entities[at] = place < 0 ? cloneEntity(records[at]) : present.entities[place];
    ledger.likenesses[at] = place < 0 ? likenessOf(records[at]) : present.likenesses[place];
  }
  putLedger(owner, ledger, records);
  owner.entities = ledger.entities.slice();
}

const copyLayers = (layers: ReadonlyMap<string, DXFLayer>): NameMap<DXFLayer> =>
  new NameMap([...layers].map(([name, layer]) => [name, { ...layer }]));

function copyWith(drawing: DXFParser, recordsOf: typeof recordEntities): DrawingCopy {
  // A preview, such as that of a colour, takes a copy and then changes the drawing without raising its revision.
  recordedAt.delete(drawing);
  const { unitName, insunitsCode } = drawing;
  return {
    parserRef: drawing,
    entitiesClone: recordsOf(drawing),
    layersClone: copyLayers(drawing.layers),
    blockTable: new Map(drawing.blocks),
    blockContents: new Map([...drawing.blockDefinitions()].map((block) => [block, recordsOf(block)])),
    unit: { unitName, insunitsCode, declared: drawing.header.get(UNIT_VARIABLE) },
    edit: latestEditOf(drawing),
  };
}

export const copyDrawing = (drawing: DXFParser): DrawingCopy => copyWith(drawing, recordEntities);

/** Declares that nothing has changed the drawing since it was copied or restored, whatever has raised its revision. */
export function markRecorded(drawing: DXFParser): void {
  recordedAt.set(drawing, drawing._mutationRev);
}

/**
 * The first copy after an edit or a restore takes the revision's word for it that nothing has changed since. That will do for a
 * picture, and never for the history.
 */
export function copyForDisplay(drawing: DXFParser): DrawingCopy {
  if (recordedAt.get(drawing) !== drawing._mutationRev) return copyDrawing(drawing);
  return copyWith(drawing, (owner) => ledgers.get(owner)?.records ?? recordEntities(owner));
}

/** `present` is a copy taken just now. The bounds are left for the caller to bring up to date. */
export function restoreDrawing(copy: DrawingCopy, present: DrawingCopy): void {
  const drawing = copy.parserRef;
  restoreEntities(drawing, copy.entitiesClone);
  drawing.layers = copyLayers(copy.layersClone);
  drawing.blocks = new NameMap(copy.blockTable);
  const { unitName, insunitsCode, declared } = copy.unit;
  Object.assign(drawing, { unitName, insunitsCode });
  if (declared === undefined) drawing.header.delete(UNIT_VARIABLE);
  else drawing.header.set(UNIT_VARIABLE, declared);
  for (const [block, records] of copy.blockContents) {
    // A block that had left the drawing has not been compared with its ledger.
    if (!present.blockContents.has(block)) ledgers.delete(block);
    restoreEntities(block, records);
    block._localBBoxCount = undefined;
  }
}

const isSameMap = <Key, Value>(a: ReadonlyMap<Key, Value>, b: ReadonlyMap<Key, Value>): boolean =>
  a.size === b.size && [...a].every(([key, value]) => b.get(key) === value);

/** Everything a layer holds but its count, which follows from the entities. */
const layersOf = ({ layersClone }: DrawingCopy): string =>
  JSON.stringify([...layersClone.values()].map((layer) => ({ ...layer, count: 0 })));

/** The same without the switches, which choose what is looked at. */
const layerStylesOf = ({ layersClone }: DrawingCopy): string =>
  JSON.stringify(
    [...layersClone.values()].map((layer) => ({ ...layer, count: 0, flags: 0, visible: 0, frozen: 0, locked: 0 })),
  );

const hasSameRecords = (a: DrawingCopy, b: DrawingCopy): boolean =>
  a.entitiesClone === b.entitiesClone &&
  isSameMap(a.blockTable, b.blockTable) &&
  isSameMap(a.blockContents, b.blockContents) &&
  JSON.stringify(a.unit) === JSON.stringify(b.unit);

/** Whether a drawing was the same at both times, down to the switches of its layers. */
export const isSameCopy = (a: DrawingCopy, b: DrawingCopy): boolean =>
  hasSameRecords(a, b) && layersOf(a) === layersOf(b);

/** Whether nothing but layer switches tells the two copies of a drawing apart. */
export const differsInSwitchesOnly = (a: DrawingCopy, b: DrawingCopy): boolean =>
  hasSameRecords(a, b) && layerStylesOf(a) === layerStylesOf(b);
