/*
 * Builds the lit-html view of one drawing's facts followed by the differences between the two
 * loaded drawings. The facts are computed from the drawing that is passed in, while the
 * differences come from the workbench's current comparison, so the two halves have separate
 * sources. Each render reads both afresh and keeps nothing. Pressing a difference card runs
 * `jumpTo` through `perform`.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { fixed } from '#core/numbers';
import type { DXFParser, EntityType, UnseenChange } from '#engines/dxf';
import {
  currentEntityDiff,
  currentUnseenChanges,
  DXFState,
  describeUnseenChange,
  drawingName,
} from '#features/dxf-workbench';
import { perform } from '#ui/commands';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { StudioState } from '../../document/state';
import { countDifferences, type Difference, firstDifferences, jumpTo } from './differences';

const MAX_CARDS = 80;
/**
 * Keyed by a difference's `kind`, which also forms the card's CSS classes, so a new kind needs a
 * label here and matching styles.
 */
const KIND_LABELS = { changed: 'MODIFIED', added: '+ ADDED', removed: '− REMOVED' };

/**
 * Bounds of which one is infinite or NaN give a size of 0 rather than a broken text: from 10 to
 * 25.5 the size is 15.5, from Infinity to -Infinity it is 0.
 */
const extent = (min: number, max: number): string => fixed(Number.isFinite(max - min) ? max - min : 0, 2);

function factsOf(drawing: DXFParser): [label: string, value: string | number][] {
  const { bounds, unitName } = drawing;
  const counts = drawing.getEntitySummary();
  // A type the drawing does not hold has no count and adds 0: with 4 LINE entities and no
  // LWPOLYLINE the sum is 4.
  const total = (...types: EntityType[]): number => types.reduce((sum, type) => sum + (counts[type] ?? 0), 0);
  return [
    ['Units ($INSUNITS)', unitName.toUpperCase()],
    ['Extents (W × H)', `${extent(bounds.minX, bounds.maxX)} × ${extent(bounds.minY, bounds.maxY)} ${unitName}`],
    ['Total Entities', drawing.entities.length],
    ['CAD Layers', `${drawing.layers.size} (${DXFState.comparedLayers.size} Cmp)`],
    ['Lines / Polylines', total('LINE', 'LWPOLYLINE')],
    ['Circles / Arcs', total('CIRCLE', 'ARC', 'ELLIPSE')],
  ];
}

/**
 * The whole `difference` goes to `jumpTo`, while the id and slot are also written to the element
 * as data attributes.
 */
function differenceCard(difference: Difference): TemplateResult {
  const { kind, slot, entity, description } = difference;
  return html`
    <button type="button" class="card dxf-diff-card" data-id=${entity._id} data-slot=${slot} @click=${() => perform(() => jumpTo(difference))}>
      <span class="row">
        <span class="badge defect-badge ${kind} tone-${kind}">${KIND_LABELS[kind]}</span>
        <b class="grow truncate" title=${entity.layer}>[${entity.layer}]</b>
        <small class="muted">${entity.type}</small>
      </span>
      <span class="muted">${description}</span>
    </button>
  `;
}

/** There is nothing to jump to, so it is no button. */
const unseenCard = (change: UnseenChange): TemplateResult => html`
  <div class="card dxf-unseen-card">
    <span class="row">
      <span class="badge defect-badge changed tone-changed">${KIND_LABELS.changed}</span>
      <b class="grow truncate">${change.kind}</b>
    </span>
    <span class="muted selectable">${describeUnseenChange(change)}</span>
  </div>
`;

function differenceSection(): TemplateResult {
  const diff = currentEntityDiff();
  const unseen = currentUnseenChanges();
  // Changes without a card to jump to count as well, but without a diff the count is 0 and they
  // are not listed either.
  const count = diff ? countDifferences(diff) + unseen.length : 0;
  // Unseen changes come first and use up part of the limit: 5 of them leave room for 75 entity
  // differences. `count` stays the full number, so the heading and the note below the list tell
  // how many there are in all.
  const list =
    diff && count > 0
      ? [
          ...unseen.map(unseenCard),
          ...firstDifferences(diff, Math.max(0, MAX_CARDS - unseen.length)).map(differenceCard),
        ]
      : html`<p class="empty-hint">No vector differences on selected layers, or only one DXF loaded.</p>`;
  return html`
    <section class="dxf-diffs">
      <div class="row">
        <h3 class="grow">Native Vector Diffs (${count})</h3>
        ${button({
          id: 'dxf-prop-precompare-btn',
          label: t('Filter Layers'),
          title: 'Select Which DXF Layers to Compare',
          className: 'btn small',
          command: 'showDXFPreCompareModal',
        })}
      </div>
      <div class="scroll">
        ${list}${count > MAX_CARDS ? html`<p class="empty-hint">The first ${MAX_CARDS} of ${count} are listed.</p>` : nothing}
      </div>
    </section>
  `;
}

/**
 * The heading takes its name from the active slot, not from `drawing`, so callers must pass the
 * drawing of that slot.
 */
export const summaryForm = (drawing: DXFParser): TemplateResult => html`
  <section>
    <h3>Drawing Summary (${drawingName(StudioState.activeSlot)})</h3>
    <div class="dxf-facts">
      ${factsOf(drawing).map(([label, value]) => html`<div><small class="muted">${t(label)}</small><b class="selectable">${value}</b></div>`)}
    </div>
  </section>
  ${differenceSection()}
`;
