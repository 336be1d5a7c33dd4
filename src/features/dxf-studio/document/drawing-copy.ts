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
  matchesClone,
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

/** A list of entities as it stood when it was last copied or restored, and beside each the record kept of it. */
interface Ledger {
  entities: readonly DXFEntity[];
  records: readonly DXFEntity[];
}

type EntityOwner = DXFParser | DXFBlock;

const EMPTY_LEDGER: Ledger = { entities: [], records: [] };

const SEARCHES_BEFORE_INDEXING = 32;

const ledgers = new WeakMap<EntityOwner, Ledger>();

/** Finds what stands beside a key. Edits leave most of a list in order, so the next place is tried before any index. */
function partnerFinder(keys: readonly DXFEntity[], partners: readonly DXFEntity[]) {
  let next = 0;
  let searches = 0;
  let places: Map<DXFEntity, number> | undefined;
  const placeOf = (key: DXFEntity): number => {
    if (++searches <= SEARCHES_BEFORE_INDEXING) return keys.indexOf(key);
    places ??= new Map(keys.map((known, place) => [known, place]));
    return places.get(key) ?? -1;
  };
  return (key: DXFEntity): DXFEntity | undefined => {
    const place = keys[next] === key ? next : placeOf(key);
    if (place < 0) return undefined;
    next = place + 1;
    return partners[place];
  };
}

function recordEntities(owner: EntityOwner): readonly DXFEntity[] {
  const ledger = ledgers.get(owner) ?? EMPTY_LEDGER;
  const recordOf = partnerFinder(ledger.entities, ledger.records);
  const records = owner.entities.map((entity) => {
    const record = recordOf(entity);
    return record && matchesClone(entity, record) ? record : cloneEntity(entity);
  });
  ledgers.set(owner, { entities: [...owner.entities], records });
  return records;
}

/** An entity that already is what its record says stays the same object, with its cached box. */
function restoreEntities(owner: EntityOwner, records: readonly DXFEntity[], present: Ledger): void {
  const entityOf = partnerFinder(present.records, present.entities);
  owner.entities = records.map((record) => entityOf(record) ?? cloneEntity(record));
  ledgers.set(owner, { entities: [...owner.entities], records });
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
  restoreEntities(drawing, copy.entitiesClone, { entities: drawing.entities, records: present.entitiesClone });
  drawing.layers = copyLayers(copy.layersClone);
  drawing.blocks = new NameMap(copy.blockTable);
  for (const [block, records] of copy.blockContents) {
    restoreEntities(block, records, { entities: block.entities, records: present.blockContents.get(block) ?? [] });
    block._localBBoxCount = undefined;
  }
}
