/** What the Markups pane and the schedule show alike. */
import { html, nothing, type TemplateResult } from 'lit-html';
import type { Point } from '#core/geometry';
import { placeOnSheet, type TallyItem } from '#engines/measure';
import { type CompareAnnotation, setBadgeText } from '#features/markup';
import { fieldValue } from '#ui/controls';
import { showUnlessTyping } from '#ui/show-unless-typing';

export const CLEAR_STEP = 'Clear all markups';

/** As the exported schedule has it. */
export function positionOnSheet(point: Point & { dpi?: number }): string {
  const { x, y } = placeOnSheet(point);
  return `(${Math.round(x)}, ${Math.round(y)}) pt`;
}

/** Empty for one that says nothing. */
export function textOfMarkup(annotation: CompareAnnotation): string {
  if (annotation.kind === 'stamp') return annotation.stampType;
  return annotation.label || (annotation.kind === 'cloud' && annotation.revText) || '';
}

export const badgeField = (badge: TallyItem, className: string, placeholder?: string): TemplateResult => html`<input
  type="text"
  class=${className}
  data-id=${badge.id}
  aria-label="Description of badge ${badge.number}"
  placeholder=${placeholder ?? nothing}
  .value=${showUnlessTyping(badge.label)}
  @input=${(event: Event) => setBadgeText(badge, fieldValue(event))}
/>`;
