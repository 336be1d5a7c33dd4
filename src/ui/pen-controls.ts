/** The controls that the style groups of the markup tools have in common. */
import { html, type TemplateResult } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import type { Dash } from '#core/dash';
import { perform } from './commands';
import { selectField } from './controls';
import { tOption } from './i18n/language';
import './pen-controls.css';

/** One button for each colour; `names` holds their tooltips by colour. */
export const swatches = (
  names: Readonly<Record<string, string>>,
  chosen: string,
  onPick: (color: string) => unknown,
): TemplateResult[] =>
  Object.entries(names).map(([color, name]) => {
    // Only `chosen` is lower-cased, so the keys of `names` must be lower case already: a chosen
    // "#FF0000" lights the key "#ff0000", while a key written "#FF0000" would never light up.
    const isChosen = color === chosen.toLowerCase();
    return html`<button
      type="button"
      class="qv-swatch${isChosen ? ' on' : ''}"
      title=${name}
      aria-label=${name}
      aria-pressed=${isChosen}
      data-col=${color}
      style=${styleMap({ backgroundColor: color })}
      @click=${() => perform(() => onPick(color))}
    ></button>`;
  });

/**
 * The caller gives the id, title, value and handler, and the three line styles are filled in here.
 * `options` stands after the spread, so it wins over an `options` that came in with `field`.
 */
export const dashField = (field: { id: string; title: string; value: Dash; onChange(dash: Dash): unknown }) =>
  selectField<Dash>({
    ...field,
    options: [
      { value: 'solid', label: tOption('Solid') },
      { value: 'dashed', label: tOption('Dashed') },
      { value: 'dotted', label: tOption('Dotted') },
    ],
  });
