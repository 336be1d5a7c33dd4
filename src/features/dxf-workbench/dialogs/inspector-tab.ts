/*
 * Draws the inspector tab: facts about the active drawing above a table of the differences between
 * the two revisions. The difference list is fetched once per drawing of the tab, and the totals,
 * the table and the notice about cut rows are all derived from that one result, so they agree with
 * each other. Only the table is shortened; the totals count everything.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { boxToRect } from '#core/geometry';
import { fixed } from '#core/numbers';
import type { DXFEntity, DXFEntityDiff, DXFParser, EntityType } from '#engines/dxf';
import { button } from '#ui/controls';
import { entityDetail, exportVectorDiffCsv } from '../export/diff-csv';
import { listedEntityDiff } from '../sheet/doc-proxy';
import { activeDrawing } from '../state/state';
import { leftOutNotice } from './left-out-notice';

const MAX_ROWS = 150;
const DECIMALS = 2;

/**
 * Entities of a type not named here are left out of the three counts, so these need not add up to
 * the whole drawing.
 */
const COUNTED_TYPES: readonly [label: string, types: EntityType[]][] = [
  ['Lines & Polylines:', ['LINE', 'LWPOLYLINE']],
  ['Circles & Arcs:', ['CIRCLE', 'ARC', 'ELLIPSE']],
  ['Text / Blocks / Dims:', ['TEXT', 'INSERT', 'DIMENSION']],
];

/**
 * The keys double as the `change` value of a row and as the ending of its CSS class, such as
 * dxf-added.
 */
const CHANGES = {
  modified: { label: 'Δ MODIFIED', tone: 'tone-changed' },
  added: { label: '+ ADDED', tone: 'tone-added' },
  removed: { label: '− REMOVED', tone: 'tone-removed' },
};

interface DifferenceRow {
  change: keyof typeof CHANGES;
  type: string;
  layer: string;
  summary: string;
}

function extentsOf(drawing: DXFParser | null): string {
  const { w, h } = drawing ? boxToRect(drawing.bounds) : { w: 0, h: 0 };
  // Bounds that are not finite are shown as 0, as is the size when no drawing is open.
  const length = (value: number) => fixed(Number.isFinite(value) ? value : 0, DECIMALS);
  return `${length(w)} × ${length(h)} ${drawing?.unitName ?? 'mm'}`;
}

function factCells(drawing: DXFParser | null): TemplateResult {
  const counts = drawing?.getEntitySummary();
  const cell = (label: string, value: string | number) =>
    html`<div class="card dxf-fact"><span class="muted">${label}</span> <b>${value}</b></div>`;
  const total = (types: EntityType[]) => types.reduce((sum, type) => sum + (counts?.[type] ?? 0), 0);
  return html`<div class="columns">
    ${cell('Extents (W × H):', extentsOf(drawing))}${COUNTED_TYPES.map(([label, types]) => cell(label, total(types)))}
  </div>`;
}

/**
 * Each list is cut before its summaries are made, so a huge difference costs little, and the
 * joined list is cut once more. With 100 modified, 80 added and 10 removed entities, the table
 * shows the 100 modified, 50 of the added and none of the removed.
 */
function firstRows({ modifiedPairs, added, removed }: DXFEntityDiff): DifferenceRow[] {
  const rowsOf = (change: DifferenceRow['change'], entities: DXFEntity[]) =>
    entities.slice(0, MAX_ROWS).map((entity) => {
      return { change, type: entity.type, layer: entity.layer, summary: entityDetail(entity, DECIMALS) };
    });
  // A pair brings its own type, layer and summary; `change` comes last so that it wins over any
  // member of that name.
  const pairs = modifiedPairs.slice(0, MAX_ROWS).map((pair): DifferenceRow => ({ ...pair, change: 'modified' }));
  return [...pairs, ...rowsOf('added', added), ...rowsOf('removed', removed)].slice(0, MAX_ROWS);
}

const rowView = ({ change, type, layer, summary }: DifferenceRow): TemplateResult => html`<tr class="dxf-${change}">
  <td><span class="badge ${CHANGES[change].tone}">${CHANGES[change].label}</span></td>
  <td>${type}</td>
  <td>${layer}</td>
  <td class="selectable">${summary}</td>
</tr>`;

function tableRows(diff: DXFEntityDiff | null): unknown {
  const notice = (text: string) => html`<tr><td colspan="4" class="dxf-no-rows">${text}</td></tr>`;
  // No result at all means there is nothing to compare, which is told apart from a comparison that
  // found no differences.
  if (!diff) return notice('Load two DXF revisions (Rev A & Rev B) to inspect native vector entity-level differences.');
  const rows = firstRows(diff);
  return rows.length > 0 ? rows.map(rowView) : notice('The compared layers have no differences.');
}

const totalsOf = ({ added, removed, modifiedPairs, unchangedCount }: DXFEntityDiff): string =>
  `(+${added.length} Added, −${removed.length} Removed, ${modifiedPairs.length} Modified, ${unchangedCount} Identical)`;

export function inspectorTab(): TemplateResult {
  const diff = listedEntityDiff();
  // Exactly 150 differences still fit, so the notice starts at 151.
  const isCut = diff !== null && diff.modifiedPairs.length + diff.added.length + diff.removed.length > MAX_ROWS;
  return html`
    ${factCells(activeDrawing())}
    ${leftOutNotice()}
    <div class="dxf-toolbar">
      <h3>Native Vector CAD Primitive Diff ${diff ? totalsOf(diff) : nothing}</h3>
      ${button({ icon: 'csv', label: 'Export Vector Diff CSV', command: exportVectorDiffCsv })}
    </div>
    <div class="dxf-table-box grow">
      <table class="table">
        <thead><tr><th>Change</th><th>Entity Type</th><th>CAD Layer</th><th>Coordinates / Geometry Summary</th></tr></thead>
        <tbody>${tableRows(diff)}</tbody>
      </table>
    </div>
    ${isCut ? html`<p class="muted">The first ${MAX_ROWS} differences are shown. The CSV lists all of them.</p>` : nothing}
  `;
}
