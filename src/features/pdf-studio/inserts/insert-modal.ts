/** What the four modals of the inserts have in common. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { styleMap } from 'lit-html/directives/style-map.js';
import { button } from '#ui/controls';
import { isEditable } from '#ui/keys';
import { type Modal, type ModalOptions, openModal } from '#ui/modal';
import { fontsArrived, loadSymbolFonts } from '#ui/symbol-fonts';
import { here, type Place } from '../annotations/page-records';
import { currentDocument } from '../document/state';
import { reportError } from '../document/status';
import { isOpen, switchTo } from '../document/tabs';
import { goto } from '../view/navigation';
import { DPR } from '../view/page-layers';
import { type Drawing, paintOnCanvas } from './drawing';
import './insert-modal.css';

/** Whatever size is typed, the preview stays within what a canvas can hold. */
const MAX_PREVIEW_SIDE = 8192;
/** The browser halves a canvas smoothly, but drops thin strokes from one it has to shrink further. */
const OVERSAMPLING = 2;

interface InsertModalOptions extends ModalOptions {
  /** What the user is composing, as plain data. */
  entry?(): unknown;
}

/** The page that each modal was opened on. */
const places = new WeakMap<Modal, Place>();

/** Another document may have been opened from outside while the user composed. */
async function returnToPlace(modal: Modal): Promise<void> {
  const place = places.get(modal);
  if (!place || !isOpen(place.document) || place.document === currentDocument()) return;
  await switchTo(place.document);
  await goto(place.page);
}

export function openInsertModal({ entry, ...options }: InsertModalOptions): Modal {
  // Placing waits for them, and what is typed at once into a new table would go elsewhere meanwhile.
  void loadSymbolFonts();
  const untouched = JSON.stringify(entry?.());
  const holdsEntry = () => JSON.stringify(entry?.()) !== untouched;
  const modal = openModal({ width: 760, signals: [fontsArrived], holdsEntry, ...options });
  places.set(modal, here());
  // Closing would throw away a whole typed table, so Escape in a field only leaves the field.
  modal.element.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.isComposing || !isEditable(event.target)) return;
    event.stopPropagation();
    modal.element.focus();
  });
  return modal;
}

/** A command that closes the modal and then does its work where it was opened; a failure goes to the status line. */
export const closeAnd = (modal: Modal, work: () => Promise<unknown>) => (): Promise<unknown> => {
  modal.close();
  return returnToPlace(modal).then(work).catch(reportError);
};

interface Confirmation {
  cancelId: string;
  id: string;
  label: string;
  work(): Promise<unknown>;
}

export const cancelOrConfirm = (modal: Modal, { cancelId, id, label, work }: Confirmation): TemplateResult => html`
  ${button({ id: cancelId, label: 'Cancel', command: modal.close })}
  ${button({ id, label, className: 'btn primary', command: closeAnd(modal, work) })}
`;

/** One CSS pixel to the point. */
export function drawingView(drawing: Drawing): TemplateResult {
  const paint = (canvas?: Element): void => {
    if (!(canvas instanceof HTMLCanvasElement)) return;
    paintOnCanvas(canvas, drawing, Math.min(OVERSAMPLING * DPR(), MAX_PREVIEW_SIDE / Math.max(drawing.w, drawing.h)));
  };
  return html`<canvas style=${styleMap({ width: `${drawing.w}px`, height: `${drawing.h}px` })} ${ref(paint)}></canvas>`;
}

export const previewStage = (id: string, caption: string, drawing: Drawing): TemplateResult => html`
  <figure class="insert-preview">
    <figcaption class="muted">${caption}</figcaption>
    <div id=${id} class="insert-stage">${drawingView(drawing)}</div>
  </figure>
`;
