import { html, nothing, type TemplateResult } from 'lit-html';
import { SLOTS } from '#core/slots';
import { describeLeftOut } from '#engines/dxf';
import { drawingIn } from '../state/state';

/** Says what the loaded files hold beyond what the layer counts and the entity differences cover. */
export function leftOutNotice(): TemplateResult | typeof nothing {
  const sides = SLOTS.flatMap((slot) => {
    const drawing = drawingIn(slot);
    const leftOut = drawing && describeLeftOut(drawing.leftOut);
    return leftOut ? `Rev ${slot}: ${leftOut}.` : [];
  });
  if (sides.length === 0) return nothing;
  return html`<p class="notice tone-warning selectable">
    <b>Not shown and not counted here.</b> ${sides.join(' ')} Where these differ, the list of differences says so.
  </p>`;
}
