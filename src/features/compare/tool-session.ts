import { createRegistry } from '#core/events';

/** A mode that takes the pointer away from panning and selecting: a markup tool, fiducial picking, ignore zones. */
export interface PointerTool {
  /** Its name for the context menu and its line for the pill; nothing while it is off. */
  active(): { name: string; prompt: string; hidesDone?: boolean } | null;
  turnOff(): void;
}

export const pointerTools = createRegistry<PointerTool>();

export function activePointerTool(): ReturnType<PointerTool['active']> {
  for (const tool of pointerTools.all()) {
    const active = tool.active();
    if (active) return active;
  }
  return null;
}

export function turnOffPointerTools(): void {
  for (const tool of pointerTools.all()) if (tool.active()) tool.turnOff();
}

/** What stands behind Done, Rewind, Cancel and Off, in the pill and in the context menu. */
export interface ToolSession {
  /** Points are pending, or parts are not yet committed. */
  hasOpenWork(): boolean;
  canRewind(): boolean;
  done(): void;
  rewind(): void;
  cancel(): void;
  /** Undo begins with the points of an unfinished part. Answers whether there was one. */
  takeBackPoint(): boolean;
  off(): void;
}

let session: ToolSession | null = null;

export function provideToolSession(provided: ToolSession): void {
  session = provided;
}

export const toolSession = (): ToolSession | null => session;

export function turnToolOff(): void {
  if (session) session.off();
  else turnOffPointerTools();
}
