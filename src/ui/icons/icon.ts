/*
 * Turns an icon's name into SVG, as bare markup or as a lit template around it. Both kinds of
 * drawing, path data and element lists, pass through the same conversion, and the markup is kept
 * by name, so each icon is converted once. In the merged table a drafting icon replaces a common
 * one of the same name.
 */
import { html, type TemplateResult } from 'lit-html';
import { unsafeSVG } from 'lit-html/directives/unsafe-svg.js';
import type { IconNode } from 'lucide';
import { COMMON_ICONS } from './common';
import { DRAFTING_ICONS } from './drafting';

/** Every icon, on a 24-unit grid: one path's data, or a list of SVG elements. */
export const IC = { ...COMMON_ICONS, ...DRAFTING_ICONS };

export type IconName = keyof typeof IC;

const markupByName = new Map<IconName, string>();

function elementsMarkup(elements: IconNode): string {
  return elements
    .map(([tag, attributes]) => {
      const written = Object.entries(attributes).map(([name, value]) => `${name}="${value}"`);
      return `<${tag} ${written.join(' ')}/>`;
    })
    .join('');
}

/** The markup inside an icon's `svg` element. */
export function ic(name: IconName): string {
  const drawing = IC[name];
  const markup =
    markupByName.get(name) ?? elementsMarkup(typeof drawing === 'string' ? [['path', { d: drawing }]] : drawing);
  markupByName.set(name, markup);
  return markup;
}

/**
 * `currentColor` makes the lines take the text colour of their surroundings. The markup is
 * inserted unescaped, so it must come from the icon table alone.
 */
export const icon = (name: IconName): TemplateResult => html`<svg
  class="icon"
  data-ic=${name}
  viewBox="0 0 24 24"
  fill="none"
  stroke="currentColor"
  stroke-width="1.7"
  stroke-linecap="round"
  stroke-linejoin="round"
  aria-hidden="true"
>${unsafeSVG(ic(name))}</svg>`;
