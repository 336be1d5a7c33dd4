/** Rows share keys with each other and with the fixed keys, so a row's own key does not always run it. */
import { VIEW_TITLES, VIEWS, type ViewName } from '#ui/views';
import { formatKeyCap } from './key-string';
import { ShortcutManager } from './manager';
import { keyRuns } from './route-key';
import { appliesIn, type ShortcutSpecItem } from './table/row';

const VIEW_LIST = new Intl.ListFormat('en-GB');

const viewsOf = ({ scope }: ShortcutSpecItem): ViewName[] => VIEWS.filter((view) => appliesIn(view, scope));

const shadowedIn = (row: ShortcutSpecItem, key: string): ViewName[] =>
  viewsOf(row).filter((view) => !keyRuns(key, row.command, view));

/** The active key first. */
const keysOf = ({ id, secondaryKeys }: ShortcutSpecItem): string[] => [
  ShortcutManager.getActiveKey(id),
  ...(ShortcutManager.isCustomized(id) ? [] : secondaryKeys),
];

/** Of the row's keys, the first that runs it in the most views; empty when none runs it anywhere. */
export function workingKey(row: ShortcutSpecItem): string {
  const misses = (key: string): number => shadowedIn(row, key).length;
  const [best] = keysOf(row).sort((a, b) => misses(a) - misses(b));
  return misses(best) < viewsOf(row).length ? best : '';
}

/** A sentence for each key that the editor shows with the row and that does not always run it. */
export function shadowNotes(row: ShortcutSpecItem): string[] {
  const working = workingKey(row);
  return keysOf(row)
    .filter((key, index) => index === 0 || key === working || row.keys.includes(formatKeyCap(key)))
    .flatMap((key) => {
      const views = shadowedIn(row, key).map((view) => VIEW_TITLES[view]);
      const where = views.length === VIEWS.length ? 'every view' : VIEW_LIST.format(views);
      return views.length > 0 ? [`${formatKeyCap(key)} runs another command in ${where}.`] : [];
    });
}
