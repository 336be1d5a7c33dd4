import type { Point } from '#core/geometry';
import { trackDrag } from '#ui/drag';
import { CMP } from '../state';
import { viewportPointOf } from './viewport';

/** A hand is never quite still: a press that stays within this many screen pixels is a click. */
const CLICK_SLACK_PX = 3;

export interface SheetDrag {
  /** `by` is the way from the press, in sheet pixels. */
  move(by: Point): void;
  end(moved: boolean): void;
}

export function followDrag(press: PointerEvent, drag: SheetDrag): void {
  const from = viewportPointOf(press);
  const { k } = CMP.view;
  trackDrag(press, {
    threshold: CLICK_SLACK_PX,
    move(_, event) {
      const to = viewportPointOf(event);
      drag.move({ x: (to.x - from.x) / k, y: (to.y - from.y) / k });
    },
    end: drag.end,
  });
}
