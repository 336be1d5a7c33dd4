import type { Rect } from '#core/geometry';
import { AVERAGE_ADVANCE, DEFAULT_RUN_SIZE, type Lettered, MIN_WORD_WIDTH } from '#engines/pdf/text-runs';
import { DEFAULT_FAMILY } from '#platform/fonts/catalog';
import { bbox } from '../../annotations/geometry';
import type { Ann, TextAnn } from '../../annotations/types';
import { currentDocument } from '../../document/state';
import { ASCENT } from '../editing/replacement';
import { lookClosely } from '../letters/close-up';
import { type Sampled, samplePdfTextColors } from '../letters/colours';
import { BLACK, WHITE } from '../page/ink';
import { boundsOfRun, isUpright, type TextItem } from '../page/runs';

/** The rectangle is upright, also around turned text. */
interface Entry extends TextItem, Readonly<Rect> {
  /** Equal for two picks of the same thing. */
  readonly id: string;
  readonly page: number;
  str: string;
  /** Its place in the selection, from 1. */
  order: number;
  /** The baseline that an underline or a strikeout follows, and what was on it when it was picked. */
  readonly run: Lettered;
}

export interface WordEntry extends Entry {
  readonly kind: 'word';
  /** The text that an earlier edit set in its place. */
  _replacedAnn?: TextAnn;
}

export interface RecordEntry extends Entry {
  readonly kind: 'ann';
  readonly ann: Ann;
}

export type OrderedSelectionEntry = WordEntry | RecordEntry;

type WordSource = Sampled & { readonly kind?: 'word'; readonly page?: number };

/** A word, a run, the box of selected text, or a markup. */
export type EntrySource = WordSource | { readonly kind: 'ann'; readonly ann: Ann; readonly page?: number };

/** Where the baseline is taken to lie in a box that tells none, as a share of its height. */
export const WORD_BASELINE = 0.85;
const RECORD_BASELINE = 0.82;

function wordEntry(source: WordSource, page: number): WordEntry {
  const { x = 0, y, angle, mirrored, bold = false, italic = false, parentItem } = source;
  const str = source.str?.trim() ?? '';
  const h = source.h || DEFAULT_RUN_SIZE;
  const base = source.base ?? (y ?? 0) + WORD_BASELINE * h;
  const w = Math.max(MIN_WORD_WIDTH, source.w || str.length * h * AVERAGE_ADVANCE);
  const run = { x, base, w, h, angle, mirrored, str };
  const box = isUpright(run)
    ? { x, y: y ?? base - ASCENT * h, w, h }
    : boundsOfRun(run, { above: ASCENT, below: 1 - ASCENT });
  const { fg, bg } = samplePdfTextColors(source);
  if (str && page === currentDocument().cur) lookClosely(run);
  return {
    id: `w_${page}_${Math.round(10 * x)}_${Math.round(10 * base)}_${str}`,
    kind: 'word',
    page,
    str,
    ...box,
    base,
    run,
    fam: source.fam || DEFAULT_FAMILY,
    bold,
    italic,
    pdfColor: fg,
    pdfBgColor: bg,
    parentItem,
    order: 0,
  };
}

function labelOf(ann: Ann): string {
  const own = ('text' in ann && ann.text) || ('revText' in ann && ann.revText) || ('reqText' in ann && ann.reqText);
  return (own || ann.t.toUpperCase()).trim();
}

function recordEntry(ann: Ann, page: number): RecordEntry {
  const box = bbox(ann);
  const base = box.y + RECORD_BASELINE * box.h;
  const str = labelOf(ann);
  const text = ann.t === 'text' ? ann : undefined;
  return {
    id: `ann_${page}_${Math.round(box.x)}_${Math.round(box.y)}_${str}`,
    kind: 'ann',
    page,
    str,
    ...box,
    base,
    run: { ...box, base, str },
    fam: text?.fam || DEFAULT_FAMILY,
    bold: text?.bold ?? false,
    italic: text?.italic ?? false,
    pdfColor: ann.color || BLACK,
    pdfBgColor: ('bgColor' in ann && ann.bgColor) || WHITE,
    ann,
    order: 0,
  };
}

/** Blank text makes no entry. */
export function normalizeOrderedEntry(source: EntrySource): OrderedSelectionEntry | null {
  const page = source.page ?? currentDocument().cur;
  const entry = source.kind === 'ann' ? recordEntry(source.ann, page) : wordEntry(source, page);
  return entry.str ? entry : null;
}
