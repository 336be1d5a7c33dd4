/** The pins and balloons of a document, whether they are still markups or already part of its pages. */
import type { Badge, BadgeKind } from '#engines/pdf/badges';
import type { StudioDocument } from '../document/state';
import type { Ann } from './types';

export interface PlacedBadge extends Badge {
  readonly page: number;
}

export function badgeOf(ann: Ann): Badge | undefined {
  if (ann.t !== 'pin' && ann.t !== 'fai') return undefined;
  const { x, y, w, h } = ann;
  const place = { x, y, w, h };
  if (ann.t === 'pin') return { kind: 'pin', number: ann.pinNum ?? 1, place };
  const { charNo = 1, reqText, zone, actual } = ann;
  return { kind: 'fai', number: charNo, place, requirement: reqText, zone, actual };
}

export function badgesOf({ badges, ann }: StudioDocument, kind: BadgeKind): PlacedBadge[] {
  const pending = Object.entries(ann).flatMap(([page, list]) =>
    list.flatMap((record) => {
      const badge = badgeOf(record);
      return badge ? { ...badge, page: Number(page) } : [];
    }),
  );
  return [...badges, ...pending].filter((badge) => badge.kind === kind);
}

/** Zero when there is none. */
export const highestNumber = (document: StudioDocument, kind: BadgeKind): number =>
  Math.max(0, ...badgesOf(document, kind).map(({ number }) => number));
