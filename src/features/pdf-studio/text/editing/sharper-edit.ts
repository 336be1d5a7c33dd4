import { sameRecord, succeeds } from '../../annotations/identity';
import { listAt, type Place } from '../../annotations/page-records';
import { refresh, setList } from '../../annotations/store';
import type { Ann, AnnOf } from '../../annotations/types';
import { st } from '../../document/status';
import { toolState } from '../../tools/state';
import { lookClosely } from '../page/close-up';
import type { TextItem } from '../page/runs';
import { afterEdit, corrected, coversOf, letteringInPlace } from './replacement';

/**
 * On a heavy sheet an edit may be over before its text has been looked at closely. Its records are made anew then, within
 * the step that placed them, unless they have been changed or taken back.
 */
export async function sharpenEdit(item: TextItem, records: readonly Ann[], place: Place): Promise<void> {
  const before = letteringInPlace(item);
  await lookClosely(item).ready;
  const list = listAt(place, 'ann');
  const covers = records.filter((record): record is AnnOf<'whiteout'> => record.t === 'whiteout');
  const [first] = covers;
  if (!first || !records.every((record) => list.includes(record))) return;
  const sharper = coversOf(item, first.color ?? '', first.g ?? '').map((cover) => ({ ...first, ...cover }));
  if (sharper.length > 0) succeeds(sharper[0], first);
  const kept = list.flatMap((ann): Ann[] => {
    if (ann === first) return sharper;
    if (!records.includes(ann)) return [ann];
    if (ann.t !== 'text') return [];
    const text = corrected(ann, before, letteringInPlace(item));
    succeeds(text, ann);
    return [text];
  });
  setList(place, 'ann', kept);
  const { uncommittedAnns } = toolState(place.document);
  if (uncommittedAnns.some(({ item: part }) => sameRecord(part, first))) {
    for (const part of sharper.slice(1)) uncommittedAnns.push({ bucket: 'ann', page: place.page, item: part });
  }
  refresh();
  if (sharper.length === 0) st(afterEdit([item], ''));
}
