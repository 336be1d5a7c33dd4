/*
 * Adds the markup entries to the context menu of the Compare view. Five sources are registered
 * once, each for its own section, and each is a function, so its entries are built from the state
 * at the time it is called. Entries with a string action name a registered command; the others
 * close over the point or the markup that was found when the menu was built.
 */
import type { Point } from '#core/geometry';
import { STAMP_TEMPLATES } from '#engines/measure';
import { contextMenuSources, isCurtainActive } from '#features/compare';
import type { MenuEntry } from '#ui/menu';
import { FiducialAligner } from '../fiducial/aligner';
import { editCompareAnnotation, isEditableNote } from '../notes/edit-dialogs';
import { deleteAnnotation, hasMarkups } from '../records/edits';
import { findCompareAnnotationAt } from '../sheet';
import { QV_MEASURE } from '../state';
import { placeBadge, placeStamp } from '../tools/one-click';

/**
 * Returns no entries when no markup lies at the point.
 */
function markupEntries({ x, y }: Point): MenuEntry[] {
  const found = findCompareAnnotationAt(x, y)?.ann;
  if (!found) return [];
  // Only pins carry a number in the heading: pin 3 gives "Markup: PIN #3", and a pin without a
  // number reads as #1.
  const number = found.kind === 'pin' ? ` #${found.pinNum ?? 1}` : '';
  // Made for any markup, but spread into the list below only when the note can be edited.
  const edit: MenuEntry = { l: 'Edit label / callout note...', ic: 'edittext', a: () => editCompareAnnotation(found) };
  return [
    { h: `Markup: ${found.kind.toUpperCase()}${number}` },
    ...(isEditableNote(found) ? [edit] : []),
    { l: 'Delete this markup', ic: 'trash', a: () => deleteAnnotation(found) },
  ];
}

/**
 * One stamp entry per template, so a new template appears here without further work. `placeStamp`
 * gets the title, not the key of the template.
 */
const placeEntries = (point: Point): MenuEntry[] => [
  { l: 'BOM tally badge', ic: 'tally', a: () => placeBadge(point, 'Inspection Badge') },
  '-',
  ...Object.values(STAMP_TEMPLATES).map(
    ({ title }): MenuEntry => ({ l: `${title} stamp`, ic: 'stamp', a: () => placeStamp(point, title) }),
  ),
];

/**
 * The entry stays visible but disabled while there is nothing to clear.
 */
const editEntries = (): MenuEntry[] => [
  { l: 'Clear all markups', ic: 'trash', a: 'cClearMarkups', dis: !hasMarkups() },
];

/**
 * The ticks are read from the same flags that the commands flip.
 */
const viewEntries = (): MenuEntry[] => [
  { l: 'Split curtain', checked: isCurtainActive(), a: 'toggleCurtain' },
  { l: '4x loupe', checked: QV_MEASURE.loupeEnabled, a: 'cLoupe' },
  { l: 'Reference grid', checked: QV_MEASURE.gridEnabled, a: 'cGrid' },
  { l: 'Crosshair', checked: QV_MEASURE.crosshairEnabled, a: 'cCrosshair' },
];

/**
 * Works without the fiducial command having been used first. An alignment under way is continued,
 * since `start` is called only when none is active, and it must come before the point is added.
 */
function captureFiducial({ x, y }: Point): void {
  if (!FiducialAligner.active) FiducialAligner.start();
  FiducialAligner.addPoint(x, y);
}

const alignEntries = (point: Point): MenuEntry[] => [
  { l: 'Capture fiducial point here', ic: 'fiducial', a: () => captureFiducial(point) },
];

export function addContextMenuEntries(): void {
  contextMenuSources.add({ section: 'underPointer', entries: markupEntries });
  contextMenuSources.add({ section: 'place', entries: placeEntries });
  contextMenuSources.add({ section: 'edit', entries: editEntries });
  contextMenuSources.add({ section: 'view', entries: viewEntries });
  contextMenuSources.add({ section: 'align', entries: alignEntries });
}
