/** The page and document operations by id. */

import { createQueue } from '#core/queue';
import { currentDocument, hasDocument } from '../document/state';
import { OPEN_A_PDF_FIRST, reportError, st } from '../document/status';
import { enqueueVeiled } from '../document/task-queue';
import { placeTable } from '../inserts/table/place';
import { openTableStudioOnSelection } from '../inserts/table/studio';
import { blank, del, dup, mirror, reverse, rot, selectWhere } from './arranging';
import { askForImages, askToInsertPdf, askToMerge, images, insertpdf, merge } from './assembling';
import { askForBorder, askForPageColor, pageborder, pagecolor } from './dressing';
import { askForPng, askToSplit, extract, png, send, split, text } from './exporting';
import { entryOf } from './form';
import { askForMargins, askToCrop, askToResize, crop, margins, resize } from './page-setup';
import { askToPrint, print } from './printing';
import { askForProperties, askToFlatten, flatten, meta, opt } from './rewriting';
import { askForBates, askForHeaderAndFooter, askForNumbers, askForWatermark, bates, hf, nums, wm } from './stamping';
import { askForCoverPage, askForTitleBlock, coverpage, titleblock } from './title-pages';

/** These run without a document too. */
const FREE = new Set(['merge', 'images', 'blank', 'coverpage', 'table', 'titleblock']);

/** The workers, which ask nothing. */
export const ops = {
  rot,
  flipH: () => mirror('horizontally'),
  flipV: () => mirror('vertically'),
  reverse,
  del,
  dup,
  blank,
  insertpdf,
  extract,
  merge,
  split,
  images,
  png,
  text,
  opt,
  meta,
  send,
  wm,
  nums,
  bates,
  hf,
  resize,
  crop,
  margins,
  pagecolor,
  pageborder,
  titleblock,
  coverpage,
  table: placeTable,
  flatten,
  print,
};

const presses = createQueue();

/** A key can be pressed again before its operation has ended. The second must choose its pages from what the first left. */
function inTurn(worker: () => Promise<void>): () => Promise<void> {
  return () => presses(() => enqueueVeiled(async () => undefined).then(worker));
}

/** The front-ends: each asks what its worker needs to know, and runs it. */
export const ui = {
  rotL: inTurn(() => rot(-90)),
  rotR: inTurn(() => rot(90)),
  rot180: inTurn(() => rot(180)),
  flipH: inTurn(ops.flipH),
  flipV: inTurn(ops.flipV),
  reverse: inTurn(reverse),
  del: inTurn(del),
  dup: inTurn(dup),
  blank: inTurn(blank),
  insertpdf: askToInsertPdf,
  extract,
  selAll: () => selectWhere(() => true),
  selNone: () => selectWhere(() => false),
  selOdd: () => selectWhere((index) => index % 2 === 0),
  selEven: () => selectWhere((index) => index % 2 === 1),
  selInv: () => selectWhere((index) => !currentDocument().pages.has(index)),
  merge: askToMerge,
  split: askToSplit,
  images: askForImages,
  png: askForPng,
  text,
  opt,
  meta: askForProperties,
  toA: () => send('A'),
  toB: () => send('B'),
  wm: askForWatermark,
  nums: askForNumbers,
  bates: askForBates,
  hf: askForHeaderAndFooter,
  resize: askToResize,
  crop: askToCrop,
  margins: askForMargins,
  pagecolor: askForPageColor,
  pageborder: askForBorder,
  titleblock: askForTitleBlock,
  coverpage: askForCoverPage,
  table: openTableStudioOnSelection,
  flatten: askToFlatten,
  print: askToPrint,
};

export async function op(id: string): Promise<void> {
  if (!hasDocument() && !FREE.has(id)) return st(OPEN_A_PDF_FIRST);
  try {
    const frontEnd = entryOf<() => unknown>(ui, id);
    if (!frontEnd) throw new Error(`There is no operation "${id}".`);
    await frontEnd();
  } catch (error) {
    reportError(error);
  }
}
