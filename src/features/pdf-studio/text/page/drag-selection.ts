/**
 * Selecting page text by dragging. The browser's own selecting leaps to the ends of the layer whenever the pointer
 * is between two spans, which on a drawing is nearly everywhere.
 */
import type { Gesture, PagePointer } from '../../tools/handler';
import { itemAt, spanOf } from './page-text';

interface Caret {
  readonly node: Text;
  readonly offset: number;
}

/** The gap between two letters that is nearest to the pointer, when it is at or near a run. */
function caretAt({ at, event }: PagePointer): Caret | undefined {
  const item = itemAt(at.x, at.y);
  const node = item && spanOf(item)?.firstChild;
  if (!(node instanceof Text)) return undefined;
  const gap = new Range();
  const distances = Array.from({ length: node.length + 1 }, (_, offset) => {
    gap.setStart(node, offset);
    gap.collapse(true);
    const { x, y, width, height } = gap.getBoundingClientRect();
    return Math.hypot(x + width / 2 - event.clientX, y + height / 2 - event.clientY);
  });
  return { node, offset: distances.indexOf(Math.min(...distances)) };
}

/** A drag that begins on bare paper selects from the first text it meets. */
export function beginTextSelection(press: PagePointer): Gesture {
  let anchor = caretAt(press);
  return {
    move(pointer) {
      const focus = caretAt(pointer);
      anchor ??= focus;
      if (anchor && focus) getSelection()?.setBaseAndExtent(anchor.node, anchor.offset, focus.node, focus.offset);
    },
  };
}
