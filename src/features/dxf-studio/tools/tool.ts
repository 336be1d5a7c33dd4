import type { Point } from '#core/geometry';
import type { DXFParser } from '#engines/dxf';
import { StudioState } from '../document/state';

/** A tool's last click: the editor returns to Select, and `report` is the line left in the log. */
export interface Finished {
  report?: string;
}

export type Outcome = Finished | undefined;

/** `pointer` is where the click was made, and `point` what snapping made of that. */
type Click = (point: Point, drawing: DXFParser, pointer: Point) => Outcome | Promise<Outcome>;

export interface Tool {
  /** What selects it on the command line. */
  words: readonly string[];
  prompt?(): string;
  cursor?: 'grab';
  /** It puts new entities on the current layer, which must therefore be unlocked. */
  draws?: boolean;
  /** Its two points are opposite corners, which ortho and polar tracking would flatten. */
  spansBox?: boolean;
  /** Its clicks choose an entity or a side, so nothing is snapped to. */
  picks?: boolean;
  click: Click;
  /** Makes one entity of the pending points, for a tool that takes any number of them. */
  finish?(points: readonly Point[], close: boolean): void;
  /** Takes a number typed on the command line; false when it has no use for this one. */
  typed?(value: number, drawing: DXFParser | null): Outcome | false;
}

export const collectPoint: Click = (point) => {
  StudioState.tempPoints.push(point);
  return undefined;
};

/** A click that only collects points until there are `count` of them. */
export const afterPoints =
  (count: number, act: (points: readonly Point[], drawing: DXFParser) => Outcome): Click =>
  (point, drawing) =>
    StudioState.tempPoints.push(point) < count ? undefined : act(StudioState.tempPoints.splice(0), drawing);
