/*
 * Fills the Markups pane with two lists, annotations above and tally badges below, both read from
 * QV_MEASURE at render time. The pane keeps no copy: the inputs and buttons call functions of the
 * markup feature, and markupsChanged is the signal given to mount for drawing paneView again. Both
 * lists go through one generic section, which handles the heading, count, action button and empty
 * hint, while a row function supplies the markup for one record.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import type { TallyItem } from '#engines/measure';
import { addComparePane } from '#features/compare';
import {
  type CompareAnnotation,
  clearMarkups,
  deleteAnnotation,
  markupsChanged,
  QV_MEASURE,
  setAnnotationText,
} from '#features/markup';
import { button, fieldValue } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { showUnlessTyping } from '#ui/show-unless-typing';
import { badgeField, CLEAR_STEP, positionOnSheet, textOfMarkup } from './fields';
import { exportTallyCsv, hasBadges } from './tally-csv';
import './markups.css';

const NO_ANNOTATIONS = 'No measurements or tavrick markups placed yet. Use Measure or Markup tabs above.';
const NO_BADGES = 'No BOM Tally badges placed yet. Click "Tally / BOM Badge" in Measure tab.';

/**
 * Pins and leaders edit their label, clouds their revText, and other kinds get no input. A cloud
 * that has a label therefore shows that label as its caption while the input below holds the
 * revision tag.
 */
function textField(annotation: CompareAnnotation): TemplateResult | typeof nothing {
  const isCloud = annotation.kind === 'cloud';
  if (!isCloud && annotation.kind !== 'pin' && annotation.kind !== 'leader') return nothing;
  return html`<input
    type="text"
    aria-label=${isCloud ? 'Revision tag' : 'Note'}
    placeholder=${isCloud ? 'Delta tag (e.g. Δ Rev 2)...' : 'Callout / Pin note...'}
    .value=${showUnlessTyping((isCloud ? annotation.revText : annotation.label) ?? '')}
    @input=${(event: Event) => setAnnotationText(annotation, fieldValue(event))}
  />`;
}

function annotationRow(annotation: CompareAnnotation, index: number): TemplateResult {
  // A missing or zero pinNum adds nothing. The third annotation, a pin with pinNum 2, reads "#3
  // PIN #2": place in the list first, then the pin's own number.
  const pinNumber = annotation.kind === 'pin' && annotation.pinNum ? ` #${annotation.pinNum}` : '';
  const caption = textOfMarkup(annotation) || 'Markup';
  return html`
    <div class="markup-item">
      <div class="row">
        <span class="badge tone-changed">#${index + 1} ${annotation.kind.toUpperCase()}${pinNumber}</span>
        <span class="grow truncate selectable" title=${caption}>${caption}</span>
        ${button({ icon: 'x', title: 'Remove Markup', className: 'btn quiet small', command: () => deleteAnnotation(annotation) })}
      </div>
      ${textField(annotation)}
    </div>
  `;
}

const badgeRow = (badge: TallyItem): TemplateResult => html`
  <div class="markup-item">
    <div class="row">
      <span class="badge tone-added">BOM #${badge.number}</span>
      <span class="muted">Page ${badge.page} · ${positionOnSheet(badge)}</span>
    </div>
    ${badgeField(badge, 'markup-badge-input', 'Component / BOM note...')}
  </div>
`;

/** Records never change in place, so only the rows of new ones are rendered again. */
function section<Item>(
  heading: string,
  action: TemplateResult,
  items: readonly Item[],
  row: (item: Item, index: number) => TemplateResult,
  emptyHint: string,
): TemplateResult {
  // The guard belongs to a position in the list and checks only the item there. The index needs no
  // check: when the first of three is removed, the other two move up, each position meets another
  // item, and the rows are rendered with their new numbers. An item changed in place would keep
  // its old row.
  return html`
    <header class="markups-header">
      <h4 class="grow">${t(heading)} <span class="badge">${items.length}</span></h4>
      ${action}
    </header>
    ${items.map((item, index) => guard([item], () => row(item, index)))}
    ${items.length === 0 ? html`<p class="empty-hint">${t(emptyHint)}</p>` : nothing}
  `;
}

/**
 * The two buttons are built anew on each render, so the CSV button follows hasBadges as badges
 * come and go.
 */
function paneView(): TemplateResult {
  const className = 'btn small';
  const clear = button({
    id: 'qv-side-clear-anns',
    label: t('Clear All'),
    className,
    command: () => clearMarkups(CLEAR_STEP),
  });
  const csv = button({
    id: 'qv-side-bom-csv',
    icon: 'csv',
    label: 'CSV',
    className,
    disabled: !hasBadges(),
    command: exportTallyCsv,
  });
  return html`
    ${section('Measurements & Markups', clear, QV_MEASURE.annotations, annotationRow, NO_ANNOTATIONS)}
    ${section('BOM Tally Counter', csv, QV_MEASURE.tally.items, badgeRow, NO_BADGES)}
  `;
}

export function addMarkupsPane(): void {
  const pane = element('div', { id: 'markups-sidebar-pane', className: 'scroll' });
  addComparePane('markups', pane);
  mount(pane, paneView, [markupsChanged]);
}
