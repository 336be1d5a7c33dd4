import { extensionOf } from '#core/file-names';
import { type CAMLayerEntry, sortLayers } from './entries';
import { normalizeBaseName } from './file-names';
import { isGeneric, type LayerCategory, type LayerMeta } from './layer-meta';

/** Either side may be missing, never both. Label, code and category are Rev A's when it has the layer. */
export interface CAMLayerPair {
  /** From 1. */
  pairIndex: number;
  label: string;
  code: string;
  category: LayerCategory;
  layerA: CAMLayerEntry | null;
  layerB: CAMLayerEntry | null;
}

type Stack = readonly (CAMLayerEntry | null | undefined)[] | null | undefined;

interface Candidate {
  entry: CAMLayerEntry;
  meta: LayerMeta;
  baseName: string;
  partner?: Candidate;
}

type Test = (a: Candidate, b: Candidate) => boolean;

const isGerber = ({ category }: LayerMeta): boolean => category !== 'drill' && category !== 'netlist';

/** An "inner" layer 1 is a name that gave a number and no side. */
const hasKnownSide = (meta: LayerMeta): boolean =>
  !isGeneric(meta) && meta.side !== 'both' && !(meta.side === 'inner' && meta.layerIndex === 1);

const compatible: Test = ({ meta: a }, { meta: b }) => {
  if (isGeneric(a) || isGeneric(b)) return isGerber(a) && isGerber(b);
  return a.category === b.category && (a.side === b.side || !hasKnownSide(a) || !hasKnownSide(b));
};

const sameName: Test = (a, b) => a.baseName === b.baseName;
const sameRole: Test = (a, b) => a.meta.pairKey === b.meta.pairKey;

/** The surest matches are made first, over the whole stack, so that a guess never takes a layer's true partner. */
const PASSES: Test[] = [
  (a, b) => sameName(a, b) && sameRole(a, b),
  (a, b) => sameRole(a, b) && !isGeneric(a.meta),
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

const likenessOf = (a: Candidate, b: Candidate): number =>
  sharedEnding(a.baseName, b.baseName) + Number(sameExtension(a, b));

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
  const enabled = (stack ?? []).flatMap((entry) => (entry && entry.enabled !== false ? [entry] : []));
  return sortLayers(enabled).map((entry) => ({
    entry,
    meta: entry.layerMeta,
    baseName: normalizeBaseName(entry.name),
  }));
}

/** Rev A's layers in stack order, each with its partner, then the layers that only Rev B has. */
export function pairLayerStacks(entriesA?: Stack, entriesB?: Stack): CAMLayerPair[] {
  const sideA = candidatesOf(entriesA);
  const sideB = candidatesOf(entriesB);
  for (const pass of PASSES) pairOff(sideA, sideB, pass);
  // In stacks of one size, a file that could not be typed is most likely the layer that is left over.
  if (sideA.length === sideB.length) pairOff(sideA, sideB, () => true);

  const describe = ({ meta }: Candidate) => ({ label: meta.name, code: meta.code, category: meta.category });
  return [
    ...sideA.map((a) => ({ ...describe(a), layerA: a.entry, layerB: a.partner?.entry ?? null })),
    ...sideB.filter((b) => !b.partner).map((b) => ({ ...describe(b), layerA: null, layerB: b.entry })),
  ].map((pair, index) => ({ pairIndex: index + 1, ...pair }));
}
