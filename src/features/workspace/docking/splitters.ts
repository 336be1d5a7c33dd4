/*
 * Lets the four handles between the docks change the dock sizes. A press measures the dock once
 * and yields a function from pointer position to size; each move writes that function's result
 * into OrvaneDockManager and applies it. The end of a drag and a double-click also send a window
 * resize, so that views which depend on the window measure again. The elements come from
 * dockElements, and wireSplitters gives each handle its listeners.
 */
import { trackDrag } from '#ui/drag';
import { limitBottomHeight, limitLeftWidth, splitRatioAt } from './geometry';
import { OrvaneDockManager, START_BOTTOM_HEIGHT } from './layout';
import { applyDockSizes } from './layout-pass';
import { dockElements, zoneElements } from './skeleton';
import { drawnRect, signalResize, windowSize } from './window-space';

const RESET_LEFT_WIDTH = 300;
const EVEN_SPLIT = 0.5;

/** What the sidebar's tab bar takes from the top of the right column. */
const TAB_BAR_INSET = 34;

/**
 * What differs between the handles. The field holds pixels for the two docks and a ratio for the
 * two splits, and onDoubleClick must be in the same unit.
 */
interface Splitter {
  handle: HTMLElement;
  field: 'leftDockWidth' | 'bottomDockHeight' | 'leftSplitRatio' | 'rightSplitRatio';
  onDoubleClick: number;
  /** Measures the docks at the press; the result gives the field's value for a later pointer position. */
  begin(press: PointerEvent): (event: PointerEvent) => number;
}

/**
 * The column is measured at the press and that rectangle is used for the whole drag, so moves need
 * no new layout reading.
 */
function splitColumn(column: HTMLElement, inset: number): (event: PointerEvent) => number {
  const drawn = drawnRect(column);
  return (event) => splitRatioAt(event.clientY, drawn, inset);
}

function wire({ handle, field, onDoubleClick, begin }: Splitter): void {
  const set = (value: number): void => {
    OrvaneDockManager[field] = value;
    applyDockSizes();
  };
  handle.addEventListener('pointerdown', (press) => {
    // Cancelling pointerdown holds back the compatibility mouse events but not dblclick, so the
    // reset below still arrives.
    press.preventDefault();
    const valueAt = begin(press);
    // Moves apply the dock sizes only; the resize event waits for the end, so its listeners do not
    // run at every step.
    trackDrag(press, { move: (_, event) => set(valueAt(event)), end: signalResize });
  });
  handle.addEventListener('dblclick', () => {
    set(onDoubleClick);
    signalResize();
  });
}

export function wireSplitters(): void {
  const { leftColumn, rightColumn, leftEdge, leftDivider, rightDivider, bottomEdge } = dockElements();
  wire({
    handle: leftEdge,
    field: 'leftDockWidth',
    onDoubleClick: RESET_LEFT_WIDTH,
    // The dock grows as the pointer goes right: 300 wide, pressed at 500 and moved to 540, it asks
    // for 340 before the limit. The window's size is read at each move.
    begin(press) {
      const { w } = drawnRect(leftColumn);
      return (event) => limitLeftWidth(w + event.clientX - press.clientX, windowSize());
    },
  });
  wire({
    handle: bottomEdge,
    field: 'bottomDockHeight',
    onDoubleClick: START_BOTTOM_HEIGHT,
    // The handle is on the dock's upper edge, so the sign is reversed: 200 high, pressed at 600
    // and moved up to 550, it asks for 250.
    begin(press) {
      const { h } = drawnRect(zoneElements().bottom);
      return (event) => limitBottomHeight(h + press.clientY - event.clientY, windowSize());
    },
  });
  wire({
    handle: leftDivider,
    field: 'leftSplitRatio',
    onDoubleClick: EVEN_SPLIT,
    begin: () => splitColumn(leftColumn, 0),
  });
  wire({
    handle: rightDivider,
    field: 'rightSplitRatio',
    onDoubleClick: EVEN_SPLIT,
    // Unlike the left column, this one has the tab bar above its upper zone, so the split is
    // worked out with that inset.
    begin: () => splitColumn(rightColumn, TAB_BAR_INSET),
  });
}
