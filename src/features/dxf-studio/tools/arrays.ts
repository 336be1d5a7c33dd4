/*
 * Repeats the selected entities in a grid or around a centre, as one edit. Both exported functions
 * settle their counts, then build a list of motions whose first entry leaves the sources where
 * they are. The shared helper drops that entry, appends a copy for the remaining places and
 * selects the originals together with the copies. Settings that the caller leaves out are read
 * from the studio state at the time of the call.
 */
import { clamp } from '#core/geometry';
import { showToast } from '#ui/toast';
import { edit } from '../document/edit';
import { editableSelection, select, selectedEntities } from '../document/selection';
import { StudioState } from '../document/state';
import { type Motion, shift, turnAbout } from '../geometry/motion';
import { appendCopies } from './motions';
import { shownLength } from './wording';

const GRID = { fallback: 3, min: 1, max: 50 };
const RING = { fallback: 6, min: 2, max: 72 };
const DEFAULT_SPACING = 20;

/**
 * Zero, NaN and fractions below one truncate to something falsy and give the fallback; other
 * values are clamped. For the grid, 0.7 gives 3, -2 gives 1 and 80 gives 50.
 */
const countWithin = (wanted: number, { fallback, min, max }: typeof GRID): number =>
  clamp(Math.trunc(wanted) || fallback, min, max);

/** `places` begins with that of the sources themselves. Answers the number of copies. */
function arraySelection(kind: string, size: string, places: Motion[], log: (copies: number) => string): number {
  const selection = selectedEntities();
  if (selection.length === 0) showToast(`Select one or more entities first to create a ${kind} Array.`);
  // Only the editable part of the selection is copied, so this can be empty although the selection
  // is not.
  const sources = editableSelection();
  if (sources.length === 0) return 0;
  const made = edit({
    label: `${kind} Array (${size})`,
    change(drawing) {
      const copies = appendCopies(sources, places.slice(1), drawing);
      // The whole earlier selection stays selected, including entities that were not copied.
      select(selection.concat(copies));
      return copies.length;
    },
    log,
  });
  return made ?? 0;
}

export function arrayRectSelectedEntities(
  wantedRows = StudioState.arrayRows,
  wantedColumns = StudioState.arrayCols,
  rowSpacing = StudioState.arrayRowSpacing,
  columnSpacing = StudioState.arrayColSpacing,
): number {
  const rows = countWithin(wantedRows, GRID);
  const columns = countWithin(wantedColumns, GRID);
  // A spacing of zero would stack the copies on one another, so it becomes 20. A negative one is
  // kept and builds the array in the other direction.
  const dx = columnSpacing || DEFAULT_SPACING;
  const dy = rowSpacing || DEFAULT_SPACING;
  return arraySelection(
    'Rectangular',
    `${rows}×${columns}`,
    Array.from({ length: rows * columns }, (_, cell) => shift((cell % columns) * dx, Math.floor(cell / columns) * dy)),
    (copies) => `ARRAYRECT: Created ${copies} arrayed copies (${rows} rows × ${columns} cols, ΔX=${dx}, ΔY=${dy}).`,
  );
}

export function arrayPolarSelectedEntities(
  x: number,
  y: number,
  wantedItems = StudioState.arrayPolarItems,
  fillAngle = 360,
): number {
  // Six items over 360° stand at 0°, 60° and so on up to 300°, so the last does not fall on the
  // first.
  const items = countWithin(wantedItems, RING);
  return arraySelection(
    'Polar',
    `${items} items`,
    Array.from({ length: items }, (_, item) => turnAbout({ x, y }, (item * (fillAngle || 360)) / items)),
    (copies) =>
      `ARRAYPOLAR: Created ${copies} circular copies (${items} items around ${shownLength(x)}, ${shownLength(y)}).`,
  );
}
