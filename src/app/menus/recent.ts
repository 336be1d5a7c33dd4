import { isCadOrCamName, isSessionName } from '#core/file-kinds';
import { baseName } from '#core/file-names';
import type { Slot } from '#core/slots';
import { reopenCAMStack } from '#features/cam-workbench';
import { freeSlot } from '#features/compare';
import { commitInlineEditor, openBytes } from '#features/pdf-studio';
import { openIncomingFile } from '#platform/external-files';
import { clearRecent, MOST_RECENT_FILES, type RecentEntry, readRecent, recentFiles } from '#platform/recent-files';
import { t } from '#ui/i18n/language';
import type { MenuEntry, MenuItem } from '#ui/menu';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { currentView } from '#ui/views';

const slotFor = ({ slot }: RecentEntry): Slot | null => slot ?? (currentView() === 'compare' ? freeSlot() : null);

/** In the view on screen when that can show the file, else where it was opened before. */
async function reopen(entry: RecentEntry): Promise<void> {
  const { name, path, morePaths } = entry;
  if (morePaths) return reopenCAMStack([path, ...morePaths], entry.slot ?? 'A');
  // It takes the place of what is on screen, so nothing is begun or typed on there while a slow drive hands it over.
  commitInlineEditor();
  const bytes = await whileBusy(() => readRecent(entry));
  if (!bytes) return showToast(`Could not open ${name}: ${path} was moved or cannot be read.`);
  // A converted drawing is listed under its PDF name, and a board under the name of its stack.
  const nameOnDisk = path ? baseName(path) : name;
  const belongsToCompare = isSessionName(nameOnDisk) || (isCadOrCamName(nameOnDisk) && Boolean(entry.slot));
  if (currentView() === 'edit' && !belongsToCompare) await openBytes(bytes, nameOnDisk, path);
  else await openIncomingFile({ name: nameOnDisk, path, bytes, slot: slotFor(entry) });
}

function labelOf({ name, path, morePaths }: RecentEntry): string {
  const first = path ? baseName(path) : name;
  return morePaths ? `${first} (+${morePaths.length})` : first;
}

const itemOf = (entry: RecentEntry): MenuItem => ({
  l: labelOf(entry),
  title: entry.path,
  ic: entry.slot ? `open${entry.slot}` : 'file',
  a: () => reopen(entry),
});

export function recentEntries(): MenuEntry[] {
  const items = recentFiles().map(itemOf);
  const isEmpty = items.length === 0;
  return [
    { h: t(`Recent Drawings (Last ${MOST_RECENT_FILES})`) },
    ...(isEmpty ? [{ l: t('(No recent drawings yet)'), dis: true }] : items),
    '-',
    { l: t('Clear Recent Drawings'), ic: 'trash', a: clearRecent, dis: isEmpty },
  ];
}
