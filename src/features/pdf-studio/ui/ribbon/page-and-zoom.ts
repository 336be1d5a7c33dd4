/*
 * Builds the group with the page field and the zoom controls. The fixed buttons are plain data,
 * while the page field and the zoom badge are functions that read the current document when they
 * are called.
 */
import { html } from 'lit-html';
import { button, numberField } from '#ui/controls';
import type { RibbonGroup } from '#ui/ribbon';
import { currentDocument } from '../../document/state';
import { goto } from '../../view/navigation';
import { zoomPercent } from '../../view/zoom';

/** The next keys turn the pages on. */
function giveKeysBack({ key, target }: KeyboardEvent): void {
  // The listener sits on the surrounding span and gets the key as it bubbles up from the field.
  // The instanceof test narrows the event target, which need not be an element, before blur is
  // called.
  if (key === 'Enter' && target instanceof HTMLElement) target.blur();
}

/**
 * The document counts pages from 0 and the field from 1, so cur 4 is shown as 5, and typing 5
 * calls goto(4).
 */
function pageField() {
  const { cur, n } = currentDocument();
  const onChange = (page: number) => goto(page - 1);
  return html`<span class="ribbon-line" @keydown=${giveKeysBack}>
    ${numberField({ id: 'ePg', title: 'Page', value: cur + 1, min: 1, whole: true, onChange })}
    <span class="muted">/ <span id="eN">${n}</span></span>
  </span>`;
}

const zoomBadge = () =>
  button({
    id: 'eZoomBadge',
    label: zoomPercent(currentDocument().zoom),
    title: 'Current Page Zoom Level (Click to Fit Page)',
    className: 'chip',
    command: 'eFit',
  });

/**
 * pageField and zoomBadge are listed uncalled; calling them here would freeze the page number and
 * the zoom at load time.
 */
export const pageAndZoomGroup: RibbonGroup = {
  caption: 'Page & Zoom',
  lines: 2,
  items: [
    {
      row: [
        { id: 'ePrev', icon: 'prev', title: 'Previous Page (PageUp)', command: ['ePage', -1] },
        pageField,
        { id: 'eNext', icon: 'next', title: 'Next Page (PageDown)', command: ['ePage', 1] },
      ],
    },
    {
      row: [
        { id: 'eZo', icon: 'zoomout', title: 'Zoom out (Ctrl+-)', command: 'eZoomOut' },
        zoomBadge,
        { id: 'eZi', icon: 'zoomin', title: 'Zoom in (Ctrl+=)', command: 'eZoomIn' },
        { id: 'eFit', icon: 'fit', title: 'Fit page to window (Ctrl+0)', command: 'eFit' },
      ],
    },
  ],
};
