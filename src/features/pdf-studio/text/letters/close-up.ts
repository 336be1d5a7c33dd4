import { boxesOverlap, clamp, rectToBox } from '#core/geometry';
import { median } from '#core/numbers';
import {
  type ContentItem,
  intoRun,
  isPartOf,
  type Lettered,
  type Run,
  type SetText,
  wordsOf,
} from '#engines/pdf/text-runs';
import { ascentInStandardFace, inStandardFace } from '#platform/fonts/standard-face';
import { whileAlive } from '../../document/renderer-life';
import { asWritten, pageText } from '../page/page-text';
import { type Band, boundsOfRun, type TextItem, wordsIn } from '../page/runs';
import { endOfPaper } from './colours';
import { type Letters, markLetters } from './covers';
import {
  areCutOff,
  copiesOf,
  drawnRun,
  lettersPlotted,
  lettersSet,
  lettersUnder,
  MAX_WORD_GAP,
  outlinesAmong,
  widestGap,
} from './painted-letters';
import { type Drawing, drawPart, isChangedAt, type Mark } from './painting';
import { type Patch, partsOf, pieceOf } from './pixels';
import { boundsOf, findLetters } from './scanned-letters';
import { linesTouched } from './touched-lines';

/** In letter sizes: far enough to tell a line from a stroke of a letter. */
const SURROUNDINGS: Band = { above: 2.2, below: 1.5 };
/** In letter sizes: how far beside a run is seen what bounds its room. */
export const BESIDE = 10;
/** Of the run's length. The text that it is written over is known by its first letter, and begins before it. */
const LABEL_SHARE = 0.4;
const WORD: Band = { above: 1, below: 0 };
/** In pixels. */
const LETTER_HEIGHT = 36;
const SCALE_RANGE = { min: 2, max: 12 };
const MAX_WIDTH = 6000;

export interface Sight {
  readonly patch?: Patch;
  /** For each colour that they stand on. */
  readonly letters?: readonly Letters[];
  readonly ink?: string;
  /** Some letters are drawn there, but they may be those of a neighbour, or others than were recognised. */
  readonly isUnclear?: boolean;
  /** Where the letters are, when they are drawn stroke by stroke or in a picture. The hidden text over them may lie elsewhere. */
  readonly drawn?: Run;
  /** The widest space between two of its letters, in letter sizes, if these may be those of several cells. */
  readonly gap?: number;
  /** So close to the letters that covers may hide them. */
  readonly lines?: readonly Mark[];
}

interface CloseUp {
  /** How far along the run something further off stands, or the sheet ends. */
  readonly end: number;
  /** Once the page has been looked at. */
  sight?: Sight;
  readonly ready: Promise<void>;
}

const closeUps = new WeakMap<Run, CloseUp>();

/** What is known of a run once it has been looked at closely. */
export const sightOf = (run: Run): Sight => closeUps.get(run)?.sight ?? {};

/** Where a run is marked: on its letters, and not on the hidden text that may lie beside them. */
export const asDrawn = (run: Run): Run => sightOf(run).drawn ?? run;

/** Of a scan all is known from its picture: what was recognised there may be misread, and too large. */
function sightInPicture(patch: Patch, run: SetText, others: readonly Run[]): Sight {
  const found = findLetters(patch, run, others);
  if (!found) return { isUnclear: true };
  const { pieces, ink } = found;
  const gap = widestGap(pieces) / run.h;
  // Some scanners recognise a row of a table as one text with single blanks. Its values would leave their cells.
  if (gap > MAX_WORD_GAP && wordsIn(run.str).length > 1) return { isUnclear: true };
  const { minY, maxY } = boundsOf(pieces);
  const tall = pieces.filter(({ extent }) => extent.maxY - extent.minY > (maxY - minY) / 2);
  const feet = median(tall.map(({ extent }) => extent.maxY));
  const size = (feet - minY) / ascentInStandardFace(run);
  return { patch, letters: [found], ink, drawn: { ...drawnRun(run, pieces, feet), h: size }, gap };
}

/** By a saved edit. The old letters are still there, right under the new ones. */
const isCovered = (word: TextItem): boolean =>
  word.parentItem?.coveredSince?.some((covered) => isPartOf(covered, asWritten(word))) ?? false;

/** New text in place of all would lack what the old one does not read. */
function hasUntold(item: ContentItem, run: Run): boolean {
  const { x } = intoRun(item, { x: run.x, y: run.base });
  return item.untold?.some((part) => part.x < x + run.w && part.x + part.w > x) ?? false;
}

/** Looks at a run while its page is on screen; by the time it is covered another may be there. */
export function lookClosely(run: Lettered): CloseUp {
  const known = closeUps.get(run);
  if (known) return known;
  const { doc, page } = pageText();
  const titems = pageText().titems.filter(({ isUnseen }) => !isUnseen);
  const item = titems.findLast((text) => isPartOf(text, run));
  const reach = BESIDE * run.h + LABEL_SHARE * run.w;
  const area = boundsOfRun(run, { ...SURROUNDINGS, before: reach, after: reach });
  const scale = clamp(LETTER_HEIGHT / run.h, SCALE_RANGE.min, Math.min(SCALE_RANGE.max, MAX_WIDTH / area.w));
  const words = titems
    .filter((item) => boxesOverlap(rectToBox(boundsOfRun(item, WORD)), rectToBox(area)))
    .flatMap((item) => wordsOf(item, inStandardFace, 0))
    .filter((word) => !isCovered(word));
  const ownWords = wordsIn(run.str);
  // Another text may be written over it, as a value on a blank line is.
  const wordsOfRun = new Set<Run>(
    words.filter((word) => isPartOf(run, word) && (word.parentItem === item || ownWords.includes(word.str))),
  );
  const isOwn = (word: Run): boolean => wordsOfRun.has(word);
  const others = words.filter((word) => !isOwn(word));

  const lookAtPicture = (patch: Patch): Sight => sightInPicture(patch, { fam: '', ...item, ...run }, others);

  /** Some programs fill the letters of a font, and draw their outlines by themselves. */
  async function withOutlines(letters: readonly Mark[], drawing: Drawing): Promise<readonly Mark[]> {
    const outlines = outlinesAmong(drawing.marks, letters, run);
    if (!doc || !page || outlines.length === 0) return letters;
    const apart = await whileAlive(doc, drawPart(page, area, scale, [...letters, ...outlines]));
    // New text has the colour that its letters are filled with.
    const { colour } = letters[0];
    return [...letters, ...copiesOf(letters, outlines, apart, run.h).map((outline) => ({ ...outline, colour }))];
  }

  async function drawTwice(): Promise<Sight> {
    if (!doc || !page) return {};
    const drawing = await whileAlive(doc, drawPart(page, area, scale));
    const plotted = item?.written && item;
    const painted = plotted
      ? lettersPlotted(run, plotted, drawing.marks)
      : item?.isPicture
        ? []
        : lettersSet(run, words, isOwn, drawing);
    if (painted.length === 0) return plotted ? { isUnclear: true } : lookAtPicture(drawing.patch);
    const marks = plotted ? painted : await withOutlines(painted, drawing);
    const rest = await whileAlive(doc, drawPart(page, area, scale, marks));
    // Some scanners lay the picture of a page over its text.
    const isSeen = (pixel: number): boolean => isChangedAt(pixel, rest.patch.data, drawing.patch.data);
    if (!plotted && !marks.some(({ number }) => rest.takenOff.get(number)?.some(isSeen))) {
      return lookAtPicture(drawing.patch);
    }
    const pieces = marks.flatMap((mark) => {
      const pixels = rest.takenOff.get(mark.number) ?? [];
      return partsOf(rest.patch, pixels).map((part) => ({ ...mark, ...pieceOf(rest.patch, run, part) }));
    });
    const own = plotted ? lettersUnder(run, plotted, pieces) : pieces;
    if (own.length === 0) return lookAtPicture(drawing.patch);
    if (plotted && areCutOff(own, pieces)) return { isUnclear: true };
    const lines = linesTouched(run, own, drawing.marks, rest.patch);
    const boxes = lines.map(({ box }) => box);
    // A shadow is drawn before its letters.
    const last = own.reduce((top, piece) => (piece.number > top.number ? piece : top));
    return {
      patch: rest.patch,
      letters: markLetters(rest.patch, pieces, own, boxes),
      ink: last.colour,
      drawn: plotted ? drawnRun(run, own) : undefined,
      gap: widestGap(own) / run.h,
      lines,
    };
  }
  // Beside plotted texts, one whose strokes were not found may have them anywhere.
  const isLost = item?.isHidden && !item.isPicture && !item.written && titems.some(({ written }) => written);
  const isUnclear = isLost || (item && hasUntold(item, run));
  const closeUp: CloseUp = {
    end: endOfPaper(run, run.w + BESIDE * run.h),
    sight: isUnclear ? { isUnclear } : undefined,
    ready: drawTwice()
      .catch(() => ({}))
      .then((sight) => {
        closeUp.sight ??= sight;
      }),
  };
  closeUps.set(run, closeUp);
  return closeUp;
}
