import { sameRecord, succeeds } from '../../annotations/identity';
import { listAt, type Place } from '../../annotations/page-records';
import { refresh, setList } from '../../annotations/store';
import type { AnnOf } from '../../annotations/types';
import { toolState } from '../../tools/state';
import { lookClosely } from '../page/close-up';
import type { TextItem } from '../page/runs';
import { coversOf } from './replacement';

/**
 * On a heavy sheet an edit may be over before its text has been looked at closely. The covers are made anew then, within
 * the step that placed them, unless they have been changed or taken back.
 */
export async function sharpenCovers(item: TextItem, covers: readonly AnnOf<'whiteout'>[], place: Place): Promise<void> {
  await lookClosely(item).ready;
  const list = listAt(place, 'ann');
  const [first] = covers;
  if (!first || !covers.every((cover) => list.includes(cover))) return;
  const sharper = coversOf(item, item.str, first.color ?? '', first.g ?? '').map((cover) => ({ ...first, ...cover }));
  succeeds(sharper[0], first);
  const kept = list.flatMap((ann) => {
    if (ann === first) return sharper;
    return covers.some((cover) => cover === ann) ? [] : [ann];
  });
  setList(place, 'ann', kept);
  const { uncommittedAnns } = toolState(place.document);
  if (uncommittedAnns.some(({ item: part }) => sameRecord(part, first))) {
    for (const part of sharper.slice(1)) uncommittedAnns.push({ bucket: 'ann', page: place.page, item: part });
  }
  refresh();
}
