/** The tools that are dragged from one point to another. */
import { type Point, type Rect, rectBetween } from '#core/geometry';
import { dialog } from '#ui/dialog/dialog';
import { extentOf, toVertex } from '../annotations/geometry';
import { here } from '../annotations/page-records';
import { addAnn, addMeasurement } from '../annotations/store';
import {
  type Ann,
  type AnnOf,
  type CommentToolId,
  DEFAULT_CALLOUT,
  DEFAULT_REVISION_TAG,
  type SegmentShape,
  type Shape,
} from '../annotations/types';
import { finishMarkup } from '../comments/actions';
import { MEASURE_COLOURS } from '../paint/measurements';
import { scheduleChangedShapes } from '../paint/overlay';
import type { Gesture, PagePointer, ToolHandler } from './handler';
import { styleFields, toolState } from './state';

/** In points: anything smaller was a click, not a drag. */
export const MIN_EXTENT = 2;
const MIN_CALLOUT_EXTENT = 4;
const MIN_COMMENT_SIDE = 3;

/**
 * A gesture that may outlast a change of document passes the state it began with; the default is
 * looked up at the call.
 */
export function showPending(shape: Shape | null, state = toolState()): void {
  state.tmp = shape;
  scheduleChangedShapes();
}

/** The shape follows the pointer until the release, unless Done, Cancel or another tool takes it away before. */
export function dragShape<S extends Shape>(
  first: S,
  follow: (shape: S, pointer: PagePointer) => S,
  finish: (shape: S) => unknown,
): Gesture {
  // Another document may be on screen by the time the gesture is aborted.
  const state = toolState();
  // This very object marks the gesture as still in charge. Once `tmp` holds anything else, moves
  // and the release do nothing, so `shape` and `tmp` have to be replaced together.
  let shape = first;
  const isPending = (): boolean => state.tmp === shape;
  showPending(shape);
  return {
    move(pointer) {
      if (!isPending()) return;
      shape = follow(shape, pointer);
      showPending(shape, state);
    },
    release() {
      if (!isPending()) return undefined;
      // Cleared before `finish`, which may put the shape back as pending, as a clicked line does,
      // or wait for a dialog. Its result is returned so that the router can report a promise that
      // fails.
      showPending(null);
      return finish(shape);
    },
    abort: () => showPending(null, state),
  };
}

/**
 * The fields are read at the call, so a shape gets the style in force when it is made.
 */
export const penStyle = () => ({ color: styleFields.color, size: styleFields.size, dash: styleFields.dash });
export const fillStyle = () => ({ fill: styleFields.fill, bgColor: styleFields.bgColor });

export const segmentAt = ({ x, y }: Point): SegmentShape => ({ x1: x, y1: y, x2: x, y2: y });

export const endingAt = <S extends SegmentShape>(segment: S, { at }: PagePointer): S => ({
  ...segment,
  x2: at.x,
  y2: at.y,
});

function addIfDragged(ann: Ann): void {
  if (extentOf(ann) > MIN_EXTENT) addAnn(ann);
}

export const penTool: ToolHandler = {
  // There is no least extent here: a click without a move adds a stroke of one point.
  press: ({ at }) =>
    dragShape<AnnOf<'draw'>>(
      { t: 'draw', pts: [toVertex(at)], ...penStyle() },
      (stroke, pointer) => ({ ...stroke, pts: [...stroke.pts, toVertex(pointer.at)] }),
      addAnn,
    ),
};

/** A square grows from the press towards the pointer, whichever way that lies. */
function squareFrom(origin: Point, to: Point): Rect {
  // The longer side decides. From (100, 100) to (130, 90) the side is 30, and the opposite corner
  // is (130, 70).
  const side = Math.max(Math.abs(to.x - origin.x), Math.abs(to.y - origin.y));
  const towards = (from: number, target: number): number => from + (target < from ? -side : side);
  return rectBetween(origin, { x: towards(origin.x, to.x), y: towards(origin.y, to.y) });
}

function dragBox<S extends Shape>(origin: Point, make: (box: Rect) => S, finish: (shape: S) => unknown): Gesture {
  // The box is made anew from the origin on every move, so it can flip over to the other side.
  // Shift is read from that move too, and can be pressed or let go during the drag.
  const follow = (shape: S, { at, event }: PagePointer): S => {
    const square = event.shiftKey && (shape.t === 'rect' || shape.t === 'circle');
    return make(square ? squareFrom(origin, at) : rectBetween(origin, at));
  };
  return dragShape(make(rectBetween(origin, origin)), follow, finish);
}

const boxTool = (make: (box: Rect) => Ann): ToolHandler => ({ press: ({ at }) => dragBox(at, make, addIfDragged) });

export const outlineTool = (t: 'rect' | 'circle') => boxTool((box) => ({ t, ...box, ...penStyle(), ...fillStyle() }));

export const coverTool = (t: 'whiteout' | 'redact' | 'highlight') => boxTool((box) => ({ t, ...box, ...penStyle() }));

export const cloudTool = boxTool((box) => ({ t: 'cloud', ...box, ...penStyle(), revText: DEFAULT_REVISION_TAG }));

export const textMarkupTool = (kind: CommentToolId): ToolHandler => ({
  // An area of 3 or less starts no comment and is gone, as `dragShape` has already cleared it.
  press: ({ at }) =>
    dragBox<AnnOf<'crect'>>(
      at,
      (box) => ({ t: 'crect', kind, ...box, color: styleFields.color, size: 1 }),
      (area) => extentOf(area) > MIN_COMMENT_SIDE && finishMarkup(area),
    ),
});

/** Dragged, or drawn with two clicks: after a click the line stays pending and follows the pointer. */
export const lineTool = (t: 'line' | 'arrow'): ToolHandler => ({
  press(pointer) {
    const { tmp } = toolState();
    // A pending line of the same kind makes this the second click. It ends the line and starts no
    // gesture; if both clicks are within 2 points, the line is dropped.
    if (tmp?.t === t) {
      showPending(null);
      addIfDragged(endingAt(tmp, pointer));
      return undefined;
    }
    // A click at (50, 50) leaves a line without length, which is set pending again. Moves then
    // reach `hover`, and a press at (120, 50) adds the line between the two.
    return dragShape<AnnOf<typeof t>>({ t, ...segmentAt(pointer.at), ...penStyle() }, endingAt, (line) =>
      extentOf(line) > MIN_EXTENT ? addAnn(line) : showPending(line),
    );
  },
  hover(pointer) {
    const { tmp } = toolState();
    if (tmp?.t === t) showPending(endingAt(tmp, pointer));
  },
});

async function finishLeader(leader: AnnOf<'leader'>): Promise<void> {
  // An extent of 2 or less adds nothing, 3 adds the callout with its default text, and 5 asks for
  // the text first.
  if (extentOf(leader) <= MIN_CALLOUT_EXTENT) return addIfDragged(leader);
  // Taken before the dialog, since another page may be on screen when it is answered.
  const place = here();
  const answer = await dialog(
    'Leader Callout Text',
    [{ id: 'text', label: 'Annotation Text', value: 'Check tolerance & clearance' }, { type: 'symbols' }],
    'Add Callout',
  );
  // A cancelled dialog or an empty text adds no callout.
  if (answer?.text) addAnn({ ...leader, text: answer.text }, false, place);
}

export const leaderTool: ToolHandler = {
  press: ({ at }) =>
    dragShape<AnnOf<'leader'>>(
      { t: 'leader', ...segmentAt(at), ...penStyle(), text: DEFAULT_CALLOUT },
      endingAt,
      finishLeader,
    ),
};

export const distanceTool: ToolHandler = {
  // Colour and size are fixed for distances, whatever the ribbon says.
  press: ({ at }) =>
    dragShape<AnnOf<'meas'>>(
      { t: 'meas', ...segmentAt(at), color: MEASURE_COLOURS.meas, size: 1.5 },
      endingAt,
      (line) => extentOf(line) > MIN_EXTENT && addMeasurement(line),
    ),
};
