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

function enter(ledger: Ledger, entity: DXFEntity, record: DXFEntity, likeness = likenessOf(record)): void {
  ledger.entities.push(entity);
  ledger.records.push(record);
  ledger.likenesses.push(likeness);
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

function recordEntities(owner: EntityOwner): readonly DXFEntity[] {
  const { entities, records, likenesses } = ledgers.get(owner) ?? emptyLedger();
  const placeOf = placeFinder(entities);
  const ledger = emptyLedger();
  for (const entity of owner.entities) {
    const place = placeOf(entity);
    if (place >= 0 && hasLikeness(entity, likenesses[place])) enter(ledger, entity, records[place], likenesses[place]);
    else enter(ledger, entity, cloneEntity(entity));
  }
  ledgers.set(owner, ledger);
  return ledger.records;
}

/** An entity that the `present` ledger shows to be what its record says stays the same object, with its cached box. */
function restoreEntities(owner: EntityOwner, records: readonly DXFEntity[], present = emptyLedger()): void {
  const placeOf = placeFinder(present.records);
  const ledger = emptyLedger();
  for (const record of records) {
    const place = placeOf(record);
    if (place >= 0) enter(ledger, present.entities[place], record, present.likenesses[place]);
    else enter(ledger, cloneEntity(record), record);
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
