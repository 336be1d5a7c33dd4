import { extensionOf } from '#core/file-names';
import { MILS_PER_INCH } from '#core/numbers';
import { type CAMLayerEntry, sortLayers } from './entries';
import { normalizeBaseName } from './file-names';
import { isGeneric, type LayerCategory, type LayerMeta } from './layer-meta';
import { metasInStack } from './whole-stack';

/**
 * Either side may be missing, never both. Label, code, category and side are Rev A's when it has the layer, unless
 * Rev B's file tells more surely what it is.
 */
export interface CAMLayerPair {
  /** From 1. */
  pairIndex: number;
  label: string;
  code: string;
  category: LayerCategory;
  /** Both files lie as the pair does, also one that does not say on which side it is. */
  side: LayerMeta['side'];
  layerA: CAMLayerEntry | null;
  layerB: CAMLayerEntry | null;
  /** Drill files that belong with `layerA` and `layerB`, as the other revision has the same holes in more or fewer files. */
  moreA: CAMLayerEntry[];
  moreB: CAMLayerEntry[];
}

type Stack = readonly (CAMLayerEntry | null | undefined)[] | null | undefined;

interface Candidate {
  entry: CAMLayerEntry;
  more: CAMLayerEntry[];
  meta: LayerMeta;
  baseName: string;
  partner?: Candidate;
}

type Test = (a: Candidate, b: Candidate) => boolean;

const isGerber = ({ category }: LayerMeta): boolean => category !== 'drill' && category !== 'netlist';

const hasKnownSide = (meta: LayerMeta): boolean =>
  !isGeneric(meta) && !meta.isSideGuessed && meta.side !== 'both' && !meta.mayBeOuter;

const certaintyOf = (meta: LayerMeta): number => 2 * Number(!isGeneric(meta)) + Number(!meta.isSideGuessed);

const compatible: Test = ({ meta: a }, { meta: b }) => {
  if (isGeneric(a) || isGeneric(b)) return isGerber(a) && isGerber(b);
  return a.category === b.category && (a.side === b.side || !hasKnownSide(a) || !hasKnownSide(b));
};

const sameName: Test = (a, b) => a.baseName === b.baseName;
const sameRole: Test = (a, b) => a.meta.pairKey === b.meta.pairKey;

/** The surest matches are made first, over the whole stack, so that a guess never takes a layer's true partner. */
const PASSES: Test[] = [
  (a, b) => sameName(a, b) && sameRole(a, b),
  (a, b) => sameRole(a, b) && !isGeneric(a.meta) && a.meta.isSideGuessed === b.meta.isSideGuessed,
  (a, b) =>
    a.meta.category === b.meta.category && a.meta.side === b.meta.side && !isGeneric(a.meta) && !isGeneric(b.meta),
  sameName,
  (a, b) => a.meta.category === b.meta.category,
];

/** The revision stands in the middle of a name and the layer at its end: "Rev_D-NPTH", "Rev_E-NPTH". */
function sharedEnding(a: string, b: string): number {
  let length = 0;
  while (length < Math.min(a.length, b.length) && a.at(-1 - length) === b.at(-1 - length)) length++;
  return length;
}

/** Where every file bears the project's name, only the extension tells the layers apart: "Ctl.GND", "Ctl.PWR". */
const sameExtension: Test = (a, b) => extensionOf(a.entry.name) === extensionOf(b.entry.name);

/** In whole mils. None of a file that has not been read. */
const holesIn = ({ parsedDrl }: CAMLayerEntry): Set<string> =>
  new Set(
    parsedDrl?.hits.map(({ x, y }) =>
      [x, y].map((value) => Math.round(parsedDrl.toInches(value) * MILS_PER_INCH)).join(),
    ),
  );

/** Drill files of one role are known by their holes, whatever they are called. */
function sharedHoles({ entry: a }: Candidate, { entry: b }: Candidate): number {
  if (!a.parsedDrl || !b.parsedDrl) return 0;
  const holesB = holesIn(b);
  return [...holesIn(a)].filter((hole) => holesB.has(hole)).length;
}

const MORE_THAN_A_NAME = 1000;

const likenessOf = (a: Candidate, b: Candidate): number =>
  MORE_THAN_A_NAME * sharedHoles(a, b) + sharedEnding(a.baseName, b.baseName) + Number(sameExtension(a, b));

/** Among equal candidates the likest names pair first, then those that come first in their stacks. */
function pairOff(sideA: Candidate[], sideB: Candidate[], matches: Test): void {
  const free = (side: Candidate[]): Candidate[] => side.filter((candidate) => !candidate.partner);
  const options = free(sideA).flatMap((a) =>
    free(sideB)
      .filter((b) => compatible(a, b) && matches(a, b))
      .map((b) => ({ a, b, likeness: likenessOf(a, b) })),
  );
  for (const { a, b } of options.sort((first, second) => second.likeness - first.likeness)) {
    if (a.partner || b.partner) continue;
    a.partner = b;
    b.partner = a;
  }
}

function candidatesOf(stack: Stack): Candidate[] {
  const entries = (stack ?? []).flatMap((entry) => entry ?? []);
  const metas = metasInStack(entries);
  return sortLayers(entries.filter(({ enabled }) => enabled !== false)).map((entry) => ({
    entry,
    more: [],
    meta: metas.get(entry) ?? entry.layerMeta,
    baseName: normalizeBaseName(entry.name),
  }));
}

const isThroughDrill = ({ meta }: Candidate): boolean => meta.category === 'drill' && !meta.drillSpan;

/** Plated and unplated holes may share a file in one revision only. Then all of them are compared together. */
function joinDrills(side: Candidate[]): Candidate[] {
  const [first, ...others] = side.filter(isThroughDrill);
  first.more = others.map(({ entry }) => entry);
  return side.filter((candidate) => !others.includes(candidate));
}

/** Rev A's layers in stack order, each with its partner, then the layers that only Rev B has. */
export function pairLayerStacks(entriesA?: Stack, entriesB?: Stack): CAMLayerPair[] {
  let sides = [entriesA, entriesB].map(candidatesOf);
  const [drillsA, drillsB] = sides.map((side) => side.filter(isThroughDrill).length);
  if (drillsA !== drillsB && drillsA > 0 && drillsB > 0) sides = sides.map(joinDrills);
  const [sideA, sideB] = sides;
  for (const pass of PASSES) pairOff(sideA, sideB, pass);
  // In stacks of one size, a file that could not be typed is most likely the layer that is left over.
  if (sideA.length === sideB.length) pairOff(sideA, sideB, () => true);

  const pairs: [Candidate, Candidate?][] = [
    ...sideA.map((a): [Candidate, Candidate?] => [a, a.partner]),
    ...sideB.filter((b) => !b.partner).map((b): [Candidate] => [b]),
  ];
  return pairs.map(([first, second], index) => {
    const { name, code, category, side } = (
      second && certaintyOf(second.meta) > certaintyOf(first.meta) ? second : first
    ).meta;
    const [a, b] = sideA.includes(first) ? [first, second] : [undefined, first];
    const layers = { layerA: a?.entry ?? null, layerB: b?.entry ?? null, moreA: a?.more ?? [], moreB: b?.more ?? [] };
    return { pairIndex: index + 1, label: name, code, category, side, ...layers };
  });
}
