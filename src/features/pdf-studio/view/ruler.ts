import { html, nothing } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { clamp } from '#core/geometry';
import { POINTS_PER_INCH } from '#core/numbers';
import { currentDocument, K } from '../document/state';

const LEAST_INCHES = 2;
const MOST_INCHES = 24;
/** CSS pixels that a label needs; on a page zoomed far out only every second, third, … inch is labelled. */
const LABEL_ROOM = 28;

/** The inch ruler above the page. */
export function rulerView(): unknown {
  const inch = POINTS_PER_INCH * K();
  const inches = clamp(Math.round((currentDocument().vp?.width ?? 0) / POINTS_PER_INCH), LEAST_INCHES, MOST_INCHES);
  const every = Math.ceil(LABEL_ROOM / inch);
  const mark = (at: number) =>
    html`<span style=${styleMap({ left: `${at * inch}px` })} class=${at % every ? 'crowded' : nothing}>${at}″</span>`;
  return html`<div id="qv-pdf-ruler" aria-hidden="true" style=${styleMap({ '--inch': `${inch}px` })}>
    <div id="qv-pdf-ruler-ticks">${Array.from({ length: inches - 1 }, (_, i) => mark(i + 1))}</div>
  </div>`;
}
