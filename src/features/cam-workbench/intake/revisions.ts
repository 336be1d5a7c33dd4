/** Tells which files of one heap belong to Rev A and which to Rev B. */

import { groupBy } from '#core/collections';
import { extensionOf } from '#core/file-names';
import type { Slot } from '#core/slots';
import { CAMJobStack, type CAMLayerEntry, isGeneric } from '#engines/cam';
import { perSlot } from '../state/state';
import type { IntakeFile } from './intake-file';

export type Stacks = Record<Slot, CAMLayerEntry[]>;

export interface Arrival {
  file: IntakeFile;
  layer: CAMLayerEntry;
}

const REVISION_WORDS = {
  A: /(^|[._\s-])((rev|ver)[._\s-]*a|old|base|orig|original|v1)($|[._\s-])/i,
  B: /(^|[._\s-])((rev|ver)[._\s-]*b|new|revised|mod|modified|v2)($|[._\s-])/i,
};

/** Nothing for a name that holds the words of neither revision, or of both. */
export function revisionNamedBy(name: string): Slot | undefined {
  const [isA, isB] = [REVISION_WORDS.A.test(name), REVISION_WORDS.B.test(name)];
  if (isA === isB) return undefined;
  return isA ? 'A' : 'B';
}

const LETTER_OR_NUMBER = /[._\s-]*(?<![a-z])(rev|ver|v)[._\s-]*([a-z]|\d+([._]\d+)*)(?![a-z\d])/gi;

/** Also the date of an export, and the number that a browser puts behind a name that it has downloaded before. */
const LATER_MARKS = [
  LETTER_OR_NUMBER,
  /[._\s-]+(fix|fixed|corrected|new|revised|modified)(?![a-z\d])/gi,
  /\s*\(\d+\)/g,
  /[._\s-]*(?<!\d)20\d\d([._-]?)[01]\d\1[0-3]\d(?!\d)/g,
];

/** What the name of a layer's file keeps from one revision to the next. */
export const withoutRevision = (name: string): string =>
  LATER_MARKS.reduce((rest, mark) => rest.replace(mark, ''), name.toLowerCase());

/** The archive's word goes first: the members' names may hold one by chance, as a project called "base-station" does. */
function revisionOf({ name, path = '', archive }: IntakeFile): Slot | undefined {
  const folders = archive ? path.split('/').slice(0, -1) : [];
  return [archive?.name ?? '', ...folders, name].map(revisionNamedBy).find(Boolean);
}

function partition(arrivals: readonly Arrival[], slotOf: (file: IntakeFile) => Slot | undefined): Stacks | undefined {
  const stacks = perSlot((slot) => arrivals.filter(({ file }) => slotOf(file) === slot).map(({ layer }) => layer));
  const isWhole = stacks.A.length + stacks.B.length === arrivals.length;
  return isWhole && stacks.A.length > 0 && stacks.B.length > 0 ? stacks : undefined;
}

/**
 * "Rev K" and "Rev L" are two revisions when a file comes in both. In one job too, a layer that did not change may have kept
 * its earlier letter.
 */
function splitByLetter(arrivals: readonly Arrival[]): Stacks | undefined {
  const letterOf = ({ name }: IntakeFile) => [...name.toLowerCase().matchAll(LETTER_OR_NUMBER)].at(-1)?.[2];
  const letters = [...new Set(arrivals.map(({ file }) => letterOf(file) ?? ''))];
  if (letters.length !== 2 || letters.includes('')) return undefined;
  const [older] = letters.sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  const stacks = partition(arrivals, (file) => (letterOf(file) === older ? 'A' : 'B'));
  const names = new Set(stacks?.A.map(({ name }) => withoutRevision(name)));
  return stacks?.B.some(({ name }) => names.has(withoutRevision(name))) ? stacks : undefined;
}

/** Both revisions, when a revision word marks every file. */
export const splitByWords = (arrivals: readonly Arrival[]): Stacks | undefined =>
  partition(arrivals, revisionOf) ??
  partition(arrivals, ({ name }) => revisionNamedBy(name)) ??
  splitByLetter(arrivals);

/**
 * Two archives that both hold a layer of one role are two revisions, not two halves of a job. So are two of which one
 * cannot be read: its side then stays empty, and is not taken for what was there before.
 */
export function splitByArchive(arrivals: readonly Arrival[]): Stacks | undefined {
  const [first, second] = new Set(arrivals.map(({ file }) => file.archive));
  const slots = new Map<IntakeFile | undefined, Slot>([
    [first, 'A'],
    [second, 'B'],
  ]);
  const stacks = partition(arrivals, ({ archive }) => archive && slots.get(archive));
  const isLost = [first, second].some((archive) =>
    arrivals.every(({ file }) => file.archive !== archive || file.problem !== undefined),
  );
  const rolesA = new Set(stacks?.A.map(({ layerMeta }) => layerMeta.pairKey));
  return isLost || stacks?.B.some(({ layerMeta }) => rolesA.has(layerMeta.pairKey)) ? stacks : undefined;
}

/** Two layers are one job, unless they play the very same role, or came by themselves and may do so. */
export function splitTwoOfAKind(arrivals: readonly Arrival[]): Stacks | undefined {
  if (arrivals.length !== 2) return undefined;
  const [a, b] = arrivals.map(({ layer }) => layer);
  const metas = [a.layerMeta, b.layerMeta];
  const isUntold = metas.some(isGeneric) || metas.every(({ isSideGuessed }) => isSideGuessed);
  const likeness = isUntold && !arrivals.every(({ file }) => file.archive) ? 'category' : 'pairKey';
  return a.layerMeta[likeness] === b.layerMeta[likeness] ? { A: [a], B: [b] } : undefined;
}

/** What two revisions of a layer have in common, the surest first. */
const ROLE_KEYS: ((layer: CAMLayerEntry) => string)[] = [
  ({ name }) => `${CAMJobStack.normalizeBaseName(name)}.${extensionOf(name)}`,
  ({ layerMeta }) => layerMeta.pairKey,
];

function halve(layers: readonly CAMLayerEntry[]): Stacks {
  const half = Math.floor(layers.length / 2);
  return { A: layers.slice(0, half), B: layers.slice(half) };
}

function oldestFirst(layers: readonly CAMLayerEntry[]): CAMLayerEntry[] {
  const age = ({ name }: CAMLayerEntry) => ({ A: -1, B: 1, none: 0 })[revisionNamedBy(name) ?? 'none'];
  return layers.toSorted((a, b) => age(a) - age(b));
}

/** Deals the files of each role out to both sides. A file that is alone in its role stays where it is. */
export function splitByRole(stack: readonly CAMLayerEntry[], home: Slot): Stacks {
  const dealt: Stacks[] = [];
  let undealt = stack;
  for (const keyOf of ROLE_KEYS) {
    const roles = [...groupBy(undealt, keyOf).values()];
    dealt.push(...roles.filter((files) => files.length > 1).map((files) => halve(oldestFirst(files))));
    undealt = roles.filter((files) => files.length === 1).flat();
  }
  if (dealt.length === 0) return halve(stack);
  const slotOf = (layer: CAMLayerEntry) => revisionNamedBy(layer.name) ?? home;
  return perSlot((slot) => [
    ...dealt.flatMap((stacks) => stacks[slot]),
    ...undealt.filter((layer) => slotOf(layer) === slot),
  ]);
}
