import type { NativeFile } from '#bridge/native';
import { createQueue } from '#core/queue';
import type { Slot } from '#core/slots';
import { readDroppedFile } from '#platform/native';
import { perform } from '#ui/commands';
import { dropInTurn } from '#ui/held-input';
import { whileBusy } from '#ui/progress';
import { currentView, type ViewName } from '#ui/views';
import { tracked } from '../analysis/activity';
import { openInCompare } from './open';

/** `slot` is that of the element with `data-drop-slot` that the files were dropped on. */
export type DropHandler = (files: NativeFile[], slot: Slot | null) => Promise<unknown>;

interface StudioDrops {
  take: DropHandler;
  addsToShown(): boolean;
}

const studios = new Map<ViewName, StudioDrops>();

/** Takes the files dropped while a studio is shown. `addsToShown` tells whether they are added to the document on screen. */
export function setDropHandler(view: ViewName, take: DropHandler, addsToShown = () => false): void {
  studios.set(view, { take, addsToShown });
}

const dropIntoCompare: DropHandler = (files, slot) => openInCompare(files, { slot, road: 'drop' });

const OPENING = 'Opening the dropped files';

/** Otherwise a small file would be there before a large one that was dropped earlier, and take its slot. */
const inOrder = createQueue();

const carriesFiles = (event: DragEvent): boolean => event.dataTransfer?.types.includes('Files') ?? false;

/** Also through the busy veil, which lies over everything. */
function zoneUnder({ target, clientX, clientY }: DragEvent): Element | null {
  const elements = [target, ...document.elementsFromPoint(clientX, clientY)];
  const zones = elements.map((part) => (part instanceof Element ? part.closest('[data-drop-slot]') : null));
  return zones.find((zone) => zone !== null) ?? null;
}

let litZone: Element | null = null;

function showDragging(on: boolean, zone: Element | null = null): void {
  document.body.classList.toggle('dragging-files', on);
  litZone?.classList.remove('drop-over');
  litZone = zone;
  litZone?.classList.add('drop-over');
}

function onDragOver(event: DragEvent): void {
  if (!carriesFiles(event)) return;
  event.preventDefault();
  showDragging(true, zoneUnder(event));
}

function onDrop(event: DragEvent): void {
  // A dialog with a drop area of its own has taken the files already.
  if (!carriesFiles(event) || event.defaultPrevented) return;
  event.preventDefault();
  const letter = zoneUnder(event)?.getAttribute('data-drop-slot');
  const slot = letter === 'A' || letter === 'B' ? letter : null;
  const dropped = [...(event.dataTransfer?.files ?? [])];
  const read = (): Promise<NativeFile[]> => inOrder(() => Promise.all(dropped.map(readDroppedFile)));
  const studio = studios.get(currentView());
  if (studio) {
    // The document on screen gets the files, so whatever is done next has to wait from now on.
    const open = () => void tracked(perform(async () => studio.take(await whileBusy(read), slot), OPENING));
    dropInTurn(open, studio.addsToShown());
    return;
  }
  const readAndOpen = async (): Promise<void> => {
    const files = await read();
    // An export waits for all tracked work behind its veil, so the drop must not be tracked while it waits for the veil.
    dropInTurn(() => void tracked(perform(() => dropIntoCompare(files, slot), OPENING)));
  };
  void tracked(perform(readAndOpen, OPENING));
}

export function listenToDrops(): void {
  // The browser refuses files that are let go just as they reach another element, unless that has taken their entry.
  for (const type of ['dragenter', 'dragover'] as const) document.addEventListener(type, onDragOver);
  document.addEventListener('drop', () => showDragging(false), { capture: true });
  document.addEventListener('drop', onDrop);
  document.addEventListener('dragleave', ({ relatedTarget }) => relatedTarget === null && showDragging(false));
  // The pointer does not move while files are dragged, so the drag is over, even if what it was over has gone meanwhile.
  document.addEventListener('pointermove', () => showDragging(false), { capture: true });
}
