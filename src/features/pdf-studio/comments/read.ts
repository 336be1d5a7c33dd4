import { PDFArray, PDFDict, type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib';
import { colourOfShares } from '#engines/pdf/colour';
import { dictsAt, numbersAt, textAt, valueAt, writtenListAt } from '#engines/pdf/objects';
import { duplicateAnnotations } from '#engines/pdf/pages/arrange';
import { isWidget } from '#engines/pdf/pages/form-fields';
import { type PdfComment, RESOLVED, UNDECIDED } from '../document/comment';
import { showDate } from './dates';
import { tellDecisions } from './decisions';
import { CT, NOTE_YELLOW } from './kinds';
import { wordsOf } from './words';

export const HIDDEN_FLAG = 2;

/** An entry of a page's list of annotations. */
export interface FoundAnnot {
  key: string;
  page: number;
  dict: PDFDict;
  ref: PDFRef;
  /** The key of what it answers. */
  irt: string | null;
}

/**
 * Makes objects of the annotations that are written into a page's list itself. Their places there change whenever
 * another one goes, and only an object has a number to be known by. One that several pages list would be moved or
 * deleted on all of them, so each gets its own. Loading one version twice gives the same numbers.
 */
export function numberAnnotations(writer: PDFDocument): void {
  const listed = new Set<PDFDict>();
  for (const page of writer.getPages()) {
    const list = valueAt(page.node, 'Annots');
    if (!(list instanceof PDFArray)) continue;
    for (const [index, entry] of list.asArray().entries()) {
      if (entry instanceof PDFDict) list.set(index, writer.context.register(entry));
    }
    if (dictsAt(page.node, 'Annots').some((dict) => listed.has(dict) && !isWidget(dict))) {
      duplicateAnnotations(writer, page);
    }
    for (const dict of dictsAt(page.node, 'Annots')) listed.add(dict);
  }
}

export const annotationsOf = (writer: PDFDocument): FoundAnnot[] =>
  writer.getPages().flatMap(({ node }, page) =>
    writtenListAt(node, 'Annots').flatMap((ref) => {
      const dict = writer.context.lookup(ref);
      if (!(ref instanceof PDFRef && dict instanceof PDFDict)) return [];
      const parent = dict.get(PDFName.of('IRT'));
      return { key: ref.toString(), page, dict, ref, irt: parent instanceof PDFRef ? parent.toString() : null };
    }),
  );

export const findAnnot = (writer: PDFDocument, key: string): FoundAnnot | undefined =>
  annotationsOf(writer).find((found) => found.key === key);

export function colorOf(dict: PDFDict): string {
  const written = colourOfShares(numbersAt(dict, 'C'));
  if (!written) return NOTE_YELLOW;
  const digits = [written.red, written.green, written.blue].map((share) =>
    Math.round(255 * share)
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${digits.join('')}`;
}

/** As it was written until the standard's way was taken: on the comment itself. */
const ownState = (dict: PDFDict): string => (textAt(dict, 'State') === RESOLVED ? RESOLVED : '');

/** A strikeout that makes one comment with a caret, say. The words of all are in the one that it names. */
const isRestOfGroup = ({ irt, dict }: FoundAnnot): boolean =>
  irt !== null && textAt(dict, 'RT') === 'Group' && !wordsOf(dict);

export function readComments(writer: PDFDocument): PdfComment[] {
  const { decisions, remarks } = tellDecisions(annotationsOf(writer));
  const states = new Map(decisions.map(({ irt, state }) => [irt, state === UNDECIDED ? '' : state]));
  return remarks.flatMap((remark) => {
    const { key, page, dict, irt } = remark;
    const sub = textAt(dict, 'Subtype');
    const type = CT.get(sub);
    if (!type || isRestOfGroup(remark)) return [];
    return {
      key,
      page,
      sub,
      type,
      author: textAt(dict, 'T'),
      date: showDate(textAt(dict, 'M')),
      contents: wordsOf(dict).replace(/\r\n?/g, '\n'),
      state: states.get(key) ?? ownState(dict),
      rect: numbersAt(dict, 'Rect'),
      quads: numbersAt(dict, 'QuadPoints'),
      color: colorOf(dict),
      irt,
    };
  });
}
