/*
 * Remakes the covers and texts of an in-place edit once its run has been looked at closely, or
 * takes the edit back if that look shows the run cannot be edited. Either way the history steps
 * are revised as well as the page's current list, so both hold the same records. Sharpening goes
 * by object identity: where a list no longer holds every one of the edit's records, that list
 * stays as it is.
 */
import { showToast } from '#ui/toast';
import { belongsTo, sameRecord, succeeds } from '../../annotations/identity';
import { listAt, type Place } from '../../annotations/page-records';
import { refresh, setList } from '../../annotations/store';
import type { Ann, AnnOf } from '../../annotations/types';
import { dropStep, type HistoryStep, reviseSteps } from '../../document/history';
import { st } from '../../document/status';
import { toolState } from '../../tools/state';
import { lookClosely } from '../page/close-up';
import type { TextItem } from '../page/runs';
import { corrected, coversOf, fitted, letteringInPlace, refusalToEdit, warningOf } from './replacement';

function withdraw(edit: Ann, place: Place, step: HistoryStep): void {
  const withoutEdit = (list: readonly Ann[]): readonly Ann[] => list.filter((ann) => !belongsTo(ann, edit));
  reviseSteps(place.document, place.page, withoutEdit);
  dropStep(place.document, step);
  setList(place, 'ann', withoutEdit(listAt(place, 'ann')));
  const state = toolState(place.document);
  state.uncommittedAnns = state.uncommittedAnns.filter(({ item }) => !belongsTo(item, edit));
  refresh();
}

/**
 * On a heavy sheet an edit may be over before its text has been looked at closely. Its records are made anew then, within
 * the step that placed them, and in the later ones that hold them, unless they have been changed.
 */
export async function sharpenEdit(
  item: TextItem,
  records: readonly Ann[],
  place: Place,
  step: HistoryStep,
): Promise<void> {
  // Read before the wait, because the close look changes the answer. `corrected` compares with it:
  // a size of 10 that is still 10 in the record takes the new value, while one the user set to 14
  // stays.
  const before = letteringInPlace(item);
  await lookClosely(item).ready;
  const refusal = refusalToEdit([item]);
  if (refusal) {
    withdraw(records[0], place, step);
    st(refusal);
    showToast(refusal);
    return;
  }
  const covers = records.filter((record): record is AnnOf<'whiteout'> => record.t === 'whiteout');
  const [first] = covers;
  if (!first) return;
  const sharper = coversOf(item, first.color ?? '', first.g ?? '').map((cover) => ({ ...first, ...cover }));
  if (sharper.length > 0) succeeds(sharper[0], first);
  const sharperTexts = records.flatMap((record) => {
    if (record.t !== 'text') return [];
    // It may have been moved to make room.
    const text = fitted(corrected({ ...record, x: before.x }, before, letteringInPlace(item)), item, place);
    succeeds(text, record);
    return [text];
  });
  const hasRecords = (list: readonly Ann[]): boolean => records.every((record) => list.includes(record));
  // The first cover's slot takes all the sharper covers, the other old covers drop out, and each
  // text is swapped where it stands: [A, B, text] with three new covers becomes [A1, A2, A3,
  // text]. The matching by `sameRecord` relies on the `succeeds` calls above.
  const sharpen = (list: readonly Ann[]): readonly Ann[] => {
    if (!hasRecords(list)) return list;
    return list.flatMap((ann) => {
      if (ann === first) return sharper;
      if (!records.includes(ann)) return ann;
      return sharperTexts.filter((text) => sameRecord(text, ann));
    });
  };
  reviseSteps(place.document, place.page, sharpen);
  const list = listAt(place, 'ann');
  if (!hasRecords(list)) return;
  setList(place, 'ann', sharpen(list));
  const warning = warningOf(sharperTexts);
  if (warning) st(warning);
  const { uncommittedAnns } = toolState(place.document);
  // The first new cover already counts as the same record as the old one, so only the others are
  // added.
  if (uncommittedAnns.some(({ item: part }) => sameRecord(part, first))) {
    for (const part of sharper.slice(1)) uncommittedAnns.push({ bucket: 'ann', page: place.page, item: part });
  }
  refresh();
}
