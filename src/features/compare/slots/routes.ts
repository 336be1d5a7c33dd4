import type { FileFilter, NativeFile } from '#bridge/native';
import { createRegistry } from '#core/events';
import type { Slot } from '#core/slots';

export interface OpenRequest {
  /** The slot of the dialog or the drop zone; nothing for a drop elsewhere. */
  slot: Slot | null;
  /** A launch names Rev A and then Rev B. */
  road: 'dialog' | 'drop' | 'launch';
}

/** A kind of file that the Compare view does not read itself: DXF, CAM data, a review session. */
export interface FileRoute {
  /** Offered in the open dialogs of A and B. */
  filter: FileFilter;
  accepts(name: string): boolean;
  /** Opens one accepted file. With `skipStart` the other slot is loaded next, so nothing is compared yet. */
  open(file: NativeFile, slot: Slot | null, skipStart: boolean): Promise<unknown>;
  /** Tries a file without keeping it, and reports one that `open` would refuse. */
  canOpen?(file: NativeFile): boolean;
  /** Is shown everything picked or dropped together. Answers the work when it takes the whole set, else nothing. */
  openTogether?(files: readonly NativeFile[], request: OpenRequest): Promise<unknown> | undefined;
}

export const fileRoutes = createRegistry<FileRoute>();

export const routeFor = (name: string): FileRoute | undefined => fileRoutes.all().find((route) => route.accepts(name));
