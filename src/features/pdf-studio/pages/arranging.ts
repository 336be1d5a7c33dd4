/** Turning, ordering, adding, removing and selecting pages. */
import { PAPER_SIZES } from '#engines/pdf/pages/paper';
import { orderAfterMove } from '#engines/pdf/pages/ranges';
import { duplicateSelectedAnn } from '../annotations/actions';
import { currentDocument, hasDocument, targets } from '../document/state';
import { st } from '../document/status';
import { selectPages } from '../view/navigation';
import { allPages, editPages, openNewDocument } from './operation';

export async function rot(delta: number): Promise<void> {
  const pages = targets();
  await editPages((engine, writer) => engine.rotatePages(writer, pages, delta), `Rotated ${pages.length} page(s)`);
}

export async function mirror(direction: 'horizontally' | 'vertically'): Promise<void> {
  const pages = targets();
  await editPages(
    (engine, writer) => engine.mirrorPages(writer, pages, direction),
    `Mirrored ${pages.length} page(s) ${direction}`,
  );
}

export async function del(): Promise<void> {
  const pages = targets();
  if (pages.length >= currentDocument().n) return st('A PDF needs at least one page.');
  await editPages(
    (engine, writer) => engine.deletePages(writer, pages),
    `Deleted ${pages.length} page(s)`,
    pages[0] - 1,
  );
}

/** A selected markup is duplicated in place of the pages. */
export async function dup(): Promise<void> {
  if (duplicateSelectedAnn()) return;
  const pages = targets();
  await editPages((engine, writer) => engine.duplicatePages(writer, pages), 'Duplicated page(s)');
}

export const createBlankDocument = (): Promise<void> =>
  openNewDocument((_, writer) => writer.addPage([...PAPER_SIZES.a4]), {
    name: 'Blank_Sheet.pdf',
    message: 'Created new A4 blank sheet',
  });

export async function blank(): Promise<void> {
  if (!hasDocument()) return createBlankDocument();
  const { cur } = currentDocument();
  await editPages((engine, writer) => engine.insertBlankAfter(writer, cur), 'Blank page inserted', cur + 1);
}

export async function reverse(): Promise<void> {
  await editPages(
    (engine, writer) => engine.setPageOrder(writer, writer.getPageIndices().reverse()),
    'Page order reversed',
  );
}

/** Moves the pages, given in ascending order, before the page `before`. */
export async function reorder(moved: readonly number[], before: number): Promise<void> {
  const order = orderAfterMove(currentDocument().n, moved, before);
  if (order.every((index, place) => index === place)) return;
  await editPages((engine, writer) => engine.setPageOrder(writer, order), 'Pages reordered', order.indexOf(moved[0]));
}

export const selectWhere = (keep: (index: number) => boolean): void => selectPages(allPages().filter(keep));
