/*
 * Shows the block library dialog, where the user saves blocks of their own and places any block on
 * the page. One Library object lives as long as the dialog: the text fields write into it, saving
 * moves its text into a new block, and the body is drawn from it. Clicking a card closes the
 * dialog and turns the block's drawing into a picture annotation.
 */
import { html, type TemplateResult } from 'lit-html';
import { releaseCanvas } from '#platform/canvas';
import { button, textField } from '#ui/controls';
import type { Modal } from '#ui/modal';
import { whileBusy } from '#ui/progress';
import { addAnn } from '../../annotations/store';
import { st } from '../../document/status';
import { loadImg } from '../../paint/pictures';
import { renderDrawing } from '../drawing';
import { closeAnd, drawingView, openInsertModal } from '../insert-modal';
import { prepareToInsert } from '../placing';
import {
  BUILTIN_ENGINEERING_BLOCKS,
  CUSTOM,
  type EngineeringBlock,
  layerOf,
  readCustomBlocks,
  saveCustomBlock,
} from './catalog';
import { blockDrawing } from './paint';
import './library.css';

/**
 * Each block lands at this same spot, whatever the page.
 */
const BLOCK_AT = { x: 90, y: 130 };
/** Pixels per point. */
const PLACED_DENSITY = 4;

/**
 * Changed in place, since the views and the save command all hold the same object.
 */
interface Library {
  blocks: EngineeringBlock[];
  /** Of the block being typed. */
  title: string;
  code: string;
}

/** A placed block is a plain picture. */
async function placeBlock(block: EngineeringBlock): Promise<void> {
  // A refusal here ends the placing before a canvas is made.
  if (!(await prepareToInsert())) return;
  // A tile of 136 by 52 points becomes a canvas of 544 by 208 pixels, yet the annotation keeps the
  // size in points, so the extra pixels only add sharpness.
  const { cv, wPt, hPt } = renderDrawing(blockDrawing(block), PLACED_DENSITY);
  const dataUrl = cv.toDataURL();
  // The data URL must be taken first, as the released canvas can no longer supply the picture.
  releaseCanvas(cv);
  const img = await whileBusy(() => loadImg(dataUrl));
  // The image is awaited before this, so the annotation enters the store with a picture ready to
  // paint.
  addAnn({ t: 'image', ...BLOCK_AT, w: wPt, h: hPt, dataUrl, img, layer: layerOf(block) });
  st(`Placed engineering symbol block "${block.name}" on PDF page.`);
}

function save(library: Library, modal: Modal): void {
  const [title, code] = [library.title.trim(), library.code.trim()];
  // Blank text in either field saves nothing and leaves what was typed in place.
  if (!title || !code) return;
  // saveCustomBlock writes to storage and returns the block; pushing it here brings it into the
  // open dialog without another read.
  library.blocks.push(saveCustomBlock(title, code));
  Object.assign(library, { title: '', code: '' });
  // The new card has to be in the DOM before the query below can find it.
  modal.flush();
  modal.element.querySelector('.block-card:last-child')?.scrollIntoView({ block: 'nearest' });
}

function newBlockView(library: Library, modal: Modal): TemplateResult {
  const field = (name: 'title' | 'code', id: string, placeholder: string) =>
    textField({
      id,
      placeholder,
      title: placeholder,
      continuous: true,
      value: library[name],
      // The field's name doubles as the key in Library, so title and code share this one handler.
      onChange: (text) => Object.assign(library, { [name]: text }),
    });
  return html`<div class="block-form">
    ${field('title', 'bl-custom-name', 'Custom Block Title (e.g. QC Inspector Sign-Off)')}
    ${field('code', 'bl-custom-sym', 'Code / Stamp Text (e.g. PASS REV 2)')}
    ${button({ id: 'bl-save-custom', label: '+ Save Custom Block', command: () => save(library, modal) })}
  </div>`;
}

/** The whole card takes the click; its button is the way there by keyboard. */
const cardView = (block: EngineeringBlock, modal: Modal): TemplateResult => html`
  <article class="card block-card" @click=${closeAnd(modal, () => placeBlock(block))}>
    <header><b>${block.name}</b><span class="badge">${block.cat || CUSTOM}</span></header>
    ${drawingView(blockDrawing(block))}
    <button type="button" class="btn small">Place on PDF Page</button>
  </article>
`;

export function openBlockLibraryModal(): void {
  // Spreading into a new array keeps later pushes out of the built-in list.
  const library: Library = { blocks: [...BUILTIN_ENGINEERING_BLOCKS, ...readCustomBlocks()], title: '', code: '' };
  openInsertModal({
    id: 'qv-block-lib-modal',
    icon: 'blockLib',
    badge: 'SYMBOL LIBRARY',
    title: 'Engineering Schematic Symbols, GD&T Marks & QA Blocks',
    closeId: 'bl-close-top',
    width: 860,
    entry: () => [library.title, library.code],
    body: (modal) => html`
      ${newBlockView(library, modal)}
      <div id="bl-grid">${library.blocks.map((block) => cardView(block, modal))}</div>
    `,
    footer: (modal) => button({ id: 'bl-close-btn', label: 'Close', command: modal.close }),
  });
}
