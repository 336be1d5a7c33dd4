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

const ledgers = new WeakMap<EntityOwner, Ledger>();

/** Finds what stands beside a key. Edits leave most of a list in order, so the next place is tried before any index. */
function partnerFinder(keys: readonly DXFEntity[], partners: readonly DXFEntity[]) {
  let next = 0;
  let places: Map<DXFEntity, number> | undefined;
  return (key: DXFEntity): DXFEntity | undefined => {
    if (keys[next] === key) return partners[next++];
    places ??= new Map(keys.map((known, place) => [known, place]));
    const place = places.get(key);
    if (place === undefined) return undefined;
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
function restoreEntities(owner: EntityOwner, records: readonly DXFEntity[]): void {
  const ledger = ledgers.get(owner) ?? EMPTY_LEDGER;
  const entityOf = partnerFinder(ledger.records, ledger.entities);
  owner.entities = records.map((record) => {
    const entity = entityOf(record);
    return entity && matchesClone(entity, record) ? entity : cloneEntity(record);
  });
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

/** The bounds are left for the caller to bring up to date. */
export function restoreDrawing(copy: DrawingCopy): void {
  const drawing = copy.parserRef;
  restoreEntities(drawing, copy.entitiesClone);
  drawing.layers = copyLayers(copy.layersClone);
  drawing.blocks = new NameMap(copy.blockTable);
  for (const [block, records] of copy.blockContents) {
    restoreEntities(block, records);
    block._localBBoxCount = undefined;
  }
}
