import type { Point } from '#core/geometry';

export interface PagePointer {
  /** In points of the page as shown. */
  readonly at: Point;
  readonly event: MouseEvent;
  /** The press has finished an edit, and begins no new text on free paper. */
  readonly hasFinished?: boolean;
}

/** What follows a press until the button is let go. The pointer is captured meanwhile. */
export interface Gesture {
  move?(pointer: PagePointer): void;
  release?(pointer: PagePointer): unknown;
  /** The system took the pointer away, or another document came on screen. */
  abort?(): void;
}

/** What a tool does with the pointer. */
export interface ToolHandler {
  /** For a tool that acts on the press alone, and may ask a question. */
  click?(pointer: PagePointer): unknown;
  /** For a tool that is dragged. Answers nothing when this press starts no gesture. */
  press?(pointer: PagePointer): Gesture | undefined;
  /** The pointer moves with no gesture under way. */
  hover?(pointer: PagePointer): void;
  doubleClick?(pointer: PagePointer): unknown;
}
