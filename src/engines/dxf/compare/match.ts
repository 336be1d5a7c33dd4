import { type Box, boxCentre, type Point, padBox } from '#core/geometry';
import { boxOfVertices } from '../geometry/vertices';
import type { DXFEntity } from '../model/entities';
import { BoxIndex } from './box-index';
import type { Scope } from './normalize';
import { hatchLoops } from './segments';
import { SignatureWriter } from './signature';
import { SignatureTable } from './signature-table';
import type { Scopes, ToleranceJudge } from './within-tolerance';

/** An entity that takes part in a comparison. */
export interface Candidate {
  /** The drawing's own record. */
  own: DXFEntity;
  /** The same in the frame of the comparison. */
  moved: DXFEntity;
  /** Only entities with the same key are compared. */
  layerKey: string;
}

/** A removed or added entity, with its box in Rev A's frame. */
export interface Change extends Candidate {
  box: Box;
}

export interface Matching<Item> {
  /** Of Rev A. */
  unchanged: Item[];
  removed: Item[];
  added: Item[];
}

/** A point that moves no further, along either axis, than the furthest moved point of the entity. */
function anchorOf(entity: DXFEntity): Point {
  switch (entity.type) {
    case 'LINE':
    case 'DIMENSION':
      return { x: (entity.x1 + entity.x2) / 2, y: (entity.y1 + entity.y2) / 2 };
    case 'CIRCLE':
    case 'ARC':
    case 'ELLIPSE':
      return { x: entity.cx, y: entity.cy };
    case 'LWPOLYLINE':
    case 'SPLINE':
    case 'SOLID':
      return boxCentre(boxOfVertices(entity.points));
    case 'HATCH':
      return boxCentre(boxOfVertices(hatchLoops(entity)[0] ?? []));
    default:
      return entity;
  }
}

function anchorBox({ moved }: Candidate): Box {
  const { x, y } = anchorOf(moved);
  return { minX: x, minY: y, maxX: x, maxY: y };
}

function signaturesOf(candidates: readonly Candidate[], scope: Scope, table: SignatureTable, judge: ToleranceJudge) {
  const writer = new SignatureWriter(table, judge.digests);
  return candidates.map(({ moved, layerKey }) => {
    const mark = table.open();
    table.addText(layerKey);
    writer.write(moved, scope);
    return table.close(mark);
  });
}

/** Of equal items, the first have partners. Both lists keep equal items together, in the order of the first of each. */
function splitByPartners<Item>(items: readonly Item[], own: number[], others: number[], signatureCount: number) {
  const partnersLeft = new Int32Array(signatureCount);
  const firstSeen = new Int32Array(signatureCount).fill(-1);
  const partnered: number[] = [];
  const single: number[] = [];
  for (const signature of others) partnersLeft[signature]++;
  own.forEach((signature, position) => {
    if (firstSeen[signature] < 0) firstSeen[signature] = position;
    (partnersLeft[signature]-- > 0 ? partnered : single).push(position);
  });
  const grouped = (positions: number[]): Item[] =>
    positions.sort((a, b) => firstSeen[own[a]] - firstSeen[own[b]]).map((position) => items[position]);
  return { partnered: () => grouped(partnered), single: grouped(single) };
}

/** First by signature, which settles nearly everything; then what is left, by tolerance among near neighbours. */
export function matchEntities<Item extends Candidate>(
  revA: readonly Item[],
  revB: readonly Item[],
  scopes: Scopes,
  judge: ToleranceJudge,
): Matching<Item> {
  const table = new SignatureTable();
  const signaturesA = signaturesOf(revA, scopes[0], table, judge);
  const signaturesB = signaturesOf(revB, scopes[1], table, judge);
  const splitA = splitByPartners(revA, signaturesA, signaturesB, table.size);
  const splitB = splitByPartners(revB, signaturesB, signaturesA, table.size);

  const unchanged = splitA.partnered();
  const removed = new Set(splitA.single);
  const added: Item[] = [];
  const removedByPlace = new BoxIndex(splitA.single, anchorBox);
  for (const b of splitB.single) {
    const partner = removedByPlace
      .within(padBox(anchorBox(b), judge.reach))
      .find(
        (a) => a.layerKey === b.layerKey && removed.has(a) && judge.isSameEntityWithinTol(a.moved, b.moved, scopes),
      );
    if (partner) {
      removed.delete(partner);
      unchanged.push(partner);
    } else {
      added.push(b);
    }
  }
  return { unchanged, removed: [...removed], added };
}
