/**
 * The pins and balloons that were drawn into a page. An entry of the page, which other programs leave alone, tells their
 * numbers and what they state, so that a file that is opened again goes on from there.
 */
import { type PDFDict, PDFHexString, PDFName, type PDFPage } from '@cantoo/pdf-lib';
import { boxToRect, type Rect, rectToBox } from '#core/geometry';
import { type Matrix, transformBox } from '#core/matrix';
import { boxNumbers, dictsAt, numberAt, numbersAt, setEntries, textAt } from './objects';
import { v2u } from './page-frame';

export const BADGES = 'OrvaneBadges';

export type BadgeKind = 'pin' | 'fai';

/** Places are in points of the page as shown. */
export interface Badge {
  readonly kind: BadgeKind;
  readonly number: number;
  readonly place: Rect;
  /** These three are a balloon's. */
  readonly requirement?: string;
  readonly zone?: string;
  readonly actual?: string;
}

export interface DrawnBadge extends Badge {
  /** The badge with its tag. */
  readonly reach: Rect;
}

function rectAt(dict: PDFDict, key: string, toShown: Matrix): Rect {
  const [minX = 0, minY = 0, maxX = 0, maxY = 0] = numbersAt(dict, key);
  return boxToRect(transformBox(toShown, { minX, minY, maxX, maxY }));
}

export function readBadges(page: PDFPage): DrawnBadge[] {
  const { toShown } = v2u(page);
  return dictsAt(page.node, BADGES).map((dict) => ({
    kind: textAt(dict, 'Kind') === 'pin' ? 'pin' : 'fai',
    number: numberAt(dict, 'Number'),
    place: rectAt(dict, 'Place', toShown),
    reach: rectAt(dict, 'Reach', toShown),
    requirement: textAt(dict, 'Requirement'),
    zone: textAt(dict, 'Zone'),
    actual: textAt(dict, 'Actual'),
  }));
}

export function writeBadges(page: PDFPage, badges: readonly DrawnBadge[]): void {
  const { toUser } = v2u(page);
  const inUserSpace = (rect: Rect): number[] => boxNumbers(transformBox(toUser, rectToBox(rect)));
  const entries = badges.map(({ kind, number, place, reach, requirement = '', zone = '', actual = '' }) =>
    page.doc.context.obj({
      Kind: PDFName.of(kind),
      Number: number,
      Place: inUserSpace(place),
      Reach: inUserSpace(reach),
      Requirement: PDFHexString.fromText(requirement),
      Zone: PDFHexString.fromText(zone),
      Actual: PDFHexString.fromText(actual),
    }),
  );
  setEntries(page.node, { [BADGES]: entries.length > 0 ? entries : undefined });
}
