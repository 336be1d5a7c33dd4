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
} from '#engines/dxf';

/** Nothing in it is ever changed. */
export interface DrawingCopy {
  parserRef: DXFParser;
  entitiesClone: readonly DXFEntity[];
  layersClone: ReadonlyMap<string, DXFLayer>;
  blockTable: ReadonlyMap<string, DXFBlock>;
  blockContents: ReadonlyMap<DXFBlock, readonly DXFEntity[]>;
}

/** A list of entities as it stood when it was last copied or restored, and at the same places what is kept of each. */
interface Ledger {
  entities: DXFEntity[];
  records: DXFEntity[];
  likenesses: ReturnType<typeof likenessOf>[];
}

type EntityOwner = DXFParser | DXFBlock;

const SEARCHES_BEFORE_INDEXING = 32;

const ledgers = new WeakMap<EntityOwner, Ledger>();

const emptyLedger = (): Ledger => ({ entities: [], records: [], likenesses: [] });

/** The start of the next ledger: copying a list whole and mending it is far quicker than filling a new one. */
function draftFrom({ entities, records, likenesses }: Ledger, length: number): Ledger {
  return {
    entities: entities.slice(0, length),
    records: records.slice(0, length),
    likenesses: likenesses.slice(0, length),
  };
}

function enter(ledger: Ledger, at: number, entity: DXFEntity, record: DXFEntity, likeness = likenessOf(record)): void {
  ledger.entities[at] = entity;
  ledger.records[at] = record;
  ledger.likenesses[at] = likeness;
}

/** Answers places in a list, or -1. Edits leave most of a list in order, so the next place is tried first. */
function placeFinder(list: readonly DXFEntity[], start = 0): (wanted: DXFEntity) => number {
  let next = start;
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

function recordEntities(owner: EntityOwner): readonly DXFEntity[] {
  const { entities } = owner;
  const last = ledgers.get(owner) ?? emptyLedger();
  const unchanged = countUnchanged(entities, last);
  if (unchanged === entities.length && unchanged === last.entities.length) return last.records;
  const placeOf = placeFinder(last.entities, unchanged);
  const ledger = draftFrom(last, entities.length);
  for (let at = unchanged; at < entities.length; at++) {
    const entity = entities[at];
    const place = placeOf(entity);
    if (place < 0 || !hasLikeness(entity, last.likenesses[place])) enter(ledger, at, entity, cloneEntity(entity));
    else if (place !== at) enter(ledger, at, entity, last.records[place], last.likenesses[place]);
  }
  ledgers.set(owner, ledger);
  return ledger.records;
}

/** An entity that the `present` ledger shows to be what its record says stays the same object, with its cached box. */
function restoreEntities(owner: EntityOwner, records: readonly DXFEntity[], present = emptyLedger()): void {
  const placeOf = placeFinder(present.records);
  const ledger = draftFrom(present, records.length);
  for (let at = 0; at < records.length; at++) {
    const record = records[at];
    const place = placeOf(record);
    if (place < 0) enter(ledger, at, cloneEntity(record), record);
    else if (place !== at) enter(ledger, at, present.entities[place], record, present.likenesses[place]);
  }
  ledgers.set(owner, ledger);
  owner.entities = [...ledger.entities];
}

export const copyLayers = (layers: ReadonlyMap<string, DXFLayer>): NameMap<DXFLayer> =>
  new NameMap([...layers].map(([name, layer]) => [name, { ...layer }]));

export const copyDrawing = (drawing: DXFParser): DrawingCopy => ({
  parserRef: drawing,
  entitiesClone: recordEntities(drawing),
  layersClone: copyLayers(drawing.layers),
  blockTable: new Map(drawing.blocks),
  blockContents: new Map([...drawing.blockDefinitions()].map((block) => [block, recordEntities(block)])),
});

/** `present` is a copy taken just now. The bounds are left for the caller to bring up to date. */
export function restoreDrawing(copy: DrawingCopy, present: DrawingCopy): void {
  const drawing = copy.parserRef;
  restoreEntities(drawing, copy.entitiesClone, ledgers.get(drawing));
  drawing.layers = copyLayers(copy.layersClone);
  drawing.blocks = new NameMap(copy.blockTable);
  for (const [block, records] of copy.blockContents) {
    restoreEntities(block, records, present.blockContents.has(block) ? ledgers.get(block) : undefined);
    block._localBBoxCount = undefined;
  }
}
