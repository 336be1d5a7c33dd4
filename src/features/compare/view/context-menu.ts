/*
 * Builds the context menu of the sheet anew for every right click. The click is turned into a
 * point on the page's raster, and each source, the built-in ones before the registered ones, is
 * asked for its entries at that point. The entries are grouped in the order of `SECTIONS`, some as
 * submenus. Actions that depend on the point or the result are wrapped, so that they refuse to run
 * once another result is on screen.
 */
import { createRegistry } from '#core/events';
import type { Point } from '#core/geometry';
import { KIND_LABELS } from '#engines/raster';
import { MENU_OUTDATED, type MenuEntry, showCtx } from '#ui/menu';
import { showToast } from '#ui/toast';
import { toggleUnitSystem, unitSystem } from '#ui/unit-system';
import { focusRegion } from '../differences/navigation';
import { regionReviewed } from '../events';
import { CompareHistory } from '../history/history';
import { deleteIgnoreZone } from '../ignore/editing';
import { zoneAt } from '../ignore/zones';
import { compareParams } from '../params';
import { sheetToRaster } from '../sheet/halves';
import { compareMode, MODE_LABELS, setCompareMode } from '../sheet/mode';
import { isOnSheet, regionAt } from '../sheet/pointer';
import { sheetPointOf } from '../sheet/viewport';
import { CMP, reviewedOn, shownPage } from '../state';
import { activePointerTool, toolSession } from '../tool-session';

/** In menu order. Those with a title are submenus, which keeps the menu shorter than a small window. */
const SECTIONS = [
  { key: 'tool' },
  { key: 'underPointer' },
  { key: 'place', title: 'Place here', ic: 'pin' },
  { key: 'edit' },
  { key: 'view', title: 'View', ic: 'eye' },
  { key: 'align', title: 'Align & ignore', ic: 'align' },
  { key: 'cam', title: 'CAD & CAM', ic: 'tabCad' },
  { key: 'export', title: 'Export', ic: 'tabExport' },
] as const;

export interface ContextMenuSource {
  section: (typeof SECTIONS)[number]['key'];
  /** `point` is on the page's raster, also for a click on the right half of the side-by-side view. */
  entries(point: Point): MenuEntry[];
}

/** Within a section, later sources stand lower. */
export const contextMenuSources = createRegistry<ContextMenuSource>();

function toolEntries(): MenuEntry[] {
  const tool = activePointerTool();
  const session = toolSession();
  // The heading is there even without a tool or a session, so this section is never empty and
  // opens the menu.
  const entries: MenuEntry[] = [{ h: tool ? `Active Tool: ${tool.name.toUpperCase()}` : 'Drawing Options' }];
  if (session) {
    // Done and Cancel stay usable after the tool is off as long as the session has open work, so
    // pending points can still be finished or dropped.
    const idle = !tool && !session.hasOpenWork();
    entries.push(
      { l: 'Done', ic: 'check', a: 'cToolDone', dis: idle },
      { l: 'Rewind', ic: 'undo', a: 'cToolRewind', dis: !session.canRewind() },
      { l: 'Cancel', ic: 'x', a: 'cToolCancel', dis: idle },
    );
  }
  if (tool) entries.push({ l: 'Turn Off Tool', ic: 'select', a: 'cToolOff' });
  return entries;
}

function zoneEntries(point: Point): MenuEntry[] {
  const caught = zoneAt(point);
  // The action keeps the zone's id, not the point, so it deletes the zone that was found when the
  // menu opened.
  return caught ? [{ l: 'Delete this ignore area', ic: 'trash', a: () => deleteIgnoreZone(caught.zone.id) }] : [];
}

function regionEntries(point: Point): MenuEntry[] {
  const index = regionAt(point);
  // Without a compared page, as when a lone slot is previewed, there are no regions to act on. A
  // negative index means that none lies under the point.
  if (!CMP.cur || index < 0) return [];
  const reviewed = reviewedOn(CMP.cur.n).has(index);
  return [
    { h: `Difference #${index + 1}: ${KIND_LABELS[CMP.cur.regions[index].kind]}` },
    { l: 'Zoom to this difference', ic: 'zoomin', a: () => focusRegion(index) },
    {
      l: reviewed ? 'Mark defect as open' : 'Mark defect as reviewed (Approve)',
      ic: 'check',
      // Asks for the opposite of the state read when the menu was built. The recording is left to
      // whoever listens.
      a: () => regionReviewed.emit({ index, reviewed: !reviewed }),
    },
  ];
}

const editEntries = (): MenuEntry[] => [
  { l: 'Undo last action', ic: 'undo', a: 'cUndo', dis: CompareHistory.undoStack.length === 0 },
  { l: 'Redo action', ic: 'redo', a: 'cRedo', dis: CompareHistory.redoStack.length === 0 },
  { l: 'Fit to window', ic: 'fit', a: 'cFit' },
];

const viewEntries = (): MenuEntry[] => [
  ...Object.entries(MODE_LABELS).map(([mode, l]) => ({
    l,
    checked: mode === compareMode(),
    a: () => setCompareMode(mode),
  })),
  '-',
  { l: `Switch units to ${unitSystem() === 'metric' ? 'mils' : 'mm'}`, ic: 'ruler', a: toggleUnitSystem },
  { l: 'Difference markers', checked: compareParams.lM, a: 'toggleMarkers' },
];

const alignEntries = (): MenuEntry[] => [
  { l: 'Draw ignore area', ic: 'ignore', a: 'ignore', dis: CMP.ignMode },
  { l: 'Clear all ignore areas', ic: 'trash', a: 'clearIgnore', dis: CMP.ignore.length === 0 },
  '-',
  { l: 'Swap A and B', ic: 'swap', a: 'swap' },
  { l: 'Auto-align Rev B', ic: 'align', a: 'align', dis: !CMP.cur },
  { l: 'Reset alignment', ic: 'reset', a: 'cResetAlign' },
];

const OWN_SOURCES: readonly ContextMenuSource[] = [
  { section: 'tool', entries: toolEntries },
  { section: 'underPointer', entries: zoneEntries },
  { section: 'underPointer', entries: regionEntries },
  { section: 'edit', entries: editEntries },
  { section: 'view', entries: viewEntries },
  { section: 'align', entries: alignEntries },
];

/** Their entries act on a point, or on what lies there. */
const POINTED_SECTIONS = new Set<ContextMenuSource['section']>(['underPointer', 'place', 'align']);

/** A point and a difference are those of one result, and mean something else on the next. */
function whileShown(entry: MenuEntry): MenuEntry {
  // Taken when the menu is built and compared by identity when an entry is chosen. A fresh result
  // for the same page number is another object, so old region indices and points are refused with
  // a toast.
  const page = shownPage();
  // Separators, headings and submenus have no action to wrap. Entries that name a command by a
  // string also pass unchanged, as they carry no point with them.
  if (typeof entry !== 'object' || !('a' in entry) || typeof entry.a !== 'function') return entry;
  const { a: action } = entry;
  const runInTime = () => (shownPage() === page ? action() : showToast(MENU_OUTDATED));
  return { ...entry, a: runInTime };
}

function menuAt(point: Point): MenuEntry[] {
  // Filtering keeps this order, so in each section the built-in entries stand above the registered
  // ones.
  const sources = [...OWN_SOURCES, ...contextMenuSources.all()];
  const menu: MenuEntry[] = [];
  for (const section of SECTIONS) {
    const found = sources.filter((source) => source.section === section.key).flatMap((source) => source.entries(point));
    const entries = POINTED_SECTIONS.has(section.key) ? found.map(whileShown) : found;
    // A section without entries leaves out its submenu or separator too, so no empty submenu and
    // no doubled line appears.
    if (entries.length === 0) continue;
    // A separator comes only when more than one entry stands above. If the tool section gave just
    // its heading "Drawing Options", the next untitled section follows directly, so that the
    // heading stands over those entries instead of over a line.
    if ('title' in section) menu.push({ l: section.title, ic: section.ic, sub: entries });
    else if (menu.length > 1) menu.push('-', ...entries);
    else menu.push(...entries);
  }
  return menu;
}

export function openContextMenu(event: MouseEvent): void {
  // Returns before `preventDefault`, so that a right click elsewhere in the viewport is not
  // suppressed here.
  if (!isOnSheet(event)) return;
  event.preventDefault();
  // The menu opens at window coordinates, while its entries get the point on the raster, converted
  // from the sheet first.
  showCtx(event.clientX, event.clientY, menuAt(sheetToRaster(sheetPointOf(event))));
}
