/** True revision pairs: `a.dxf` and `b.dxf` in one folder. */
import { readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { compareDXFEntities, DXFParser } from '#engines/dxf';
import type { CorpusCheck } from './check';

type PairCheck = (revA: DXFParser, revB: DXFParser) => string[];

const mirrorsItself: PairCheck = (revA, revB) => {
  const forward = compareDXFEntities(revA, revB);
  const backward = compareDXFEntities(revB, revA);
  if (forward.added.length + forward.removed.length === 0) return ['no difference was found'];
  const agree = forward.added.length === backward.removed.length && forward.removed.length === backward.added.length;
  return agree ? [] : ['swapping the revisions does not swap additions and removals'];
};

/**
 * Eight corner holes went from 3 to 3.2 mm. The later file was also saved by a program that drew every dimension
 * anew ("5.0000" reads "5", the arrows lie elsewhere), which is a difference on the sheet and is set aside here.
 */
const widensTheCornerHoles: PairCheck = (revA, revB) => {
  const { added, removed, modifiedPairs } = compareDXFEntities(revA, revB, { ignoreDimensions: true });
  const widened = modifiedPairs.filter(
    ({ before, after, deltaDist }) =>
      before.type === 'CIRCLE' &&
      after.type === 'CIRCLE' &&
      deltaDist === 0 &&
      hasDiameter(before, 3) &&
      hasDiameter(after, 3.2),
  );
  const isExact = [widened, added, removed].every(({ length }) => length === 8);
  return isExact
    ? []
    : [`${widened.length} widened holes among ${added.length} added and ${removed.length} removed entities`];
};

const hasDiameter = ({ r }: { r: number }, diameter: number): boolean => Math.abs(2 * r - diameter) < 1e-6;

const KNOWN_CHANGES = new Map([['dxf-case-holes', widensTheCornerHoles]]);

const check: CorpusCheck = async ({ folder, files }) =>
  files
    .filter((file) => basename(file) === 'a.dxf' && files.includes(`${dirname(file)}/b.dxf`))
    .map(dirname)
    .map((pair) => {
      const [revA, revB] = ['a.dxf', 'b.dxf'].map((name) =>
        new DXFParser(readFileSync(join(folder, pair, name))).parse(),
      );
      const known = KNOWN_CHANGES.get(basename(pair))?.(revA, revB) ?? [];
      return { file: pair, problems: [...mirrorsItself(revA, revB), ...known] };
    });

export default check;
