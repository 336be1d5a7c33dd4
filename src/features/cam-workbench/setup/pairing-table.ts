/*
 * Draws the table of staged layer pairs, with a tick box for each pair and a remove button for
 * each file. pairingTable lays out the head and hands each row to rowView, which asks fileCell and
 * headerNote what to show for either revision. Ticks are written into the row objects that the
 * caller passed in, while removal is left to the caller's callback. Nothing here draws the table
 * again after either.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { SLOTS, type Slot } from '#core/slots';
import type { CAMLayerEntry } from '#engines/cam';
import { button, checkField } from '#ui/controls';
import { archiveOf, layersIn } from '../state/layers';
import { problemOf } from '../state/readability';
import type { PairRow } from './draft';

type RemoveLayer = (slot: Slot, layer: CAMLayerEntry) => unknown;

const NOTHING_STAGED =
  'No CAM layer files staged yet. Click + Add Rev A CAM Layers (1–100+) and + Add Rev B CAM Layers (1–100+) below.';

const MISSING_TONES = { A: 'tone-removed', B: 'tone-warning' };

/**
 * A problem hides whatever the header states. Otherwise units decide: 'MM' without a format gives
 * [MM], and a format without units still reads as no header.
 */
function headerNote(layer: CAMLayerEntry): TemplateResult {
  const problem = problemOf(layer);
  if (problem) return html`<small class="toned tone-danger">[Unreadable: ${problem}]</small>`;
  const { explicitUnits, explicitFormat } = layer;
  const stated = explicitUnits ? [explicitUnits, explicitFormat].filter(Boolean).join(' ') : 'No Header (Use Selected)';
  return html`<small class="muted">[${stated}]</small>`;
}

const fileCell = (slot: Slot, layers: readonly CAMLayerEntry[]): TemplateResult =>
  layers.length > 0
    ? html`<td class="cam-file">${layers.map((layer) => html`<div title=${layer.path || layer.name}><b>${layer.name}</b> ${headerNote(layer)}</div>`)}</td>`
    : html`<td class="toned ${MISSING_TONES[slot]}">— Missing in Rev ${slot} —</td>`;

const removeButton = (slot: Slot, layer: CAMLayerEntry, remove: RemoveLayer): TemplateResult =>
  button({
    label: `−${slot}`,
    title: `Remove from Rev ${slot}`,
    className: 'btn small',
    command: () => remove(slot, layer),
  });

function rowView(row: PairRow, remove: RemoveLayer): TemplateResult {
  // Rev A's colour wins, Rev B's serves a pair without it, and the theme's info colour comes last.
  const color = row.layerA?.layerMeta.color ?? row.layerB?.layerMeta.color ?? 'var(--info)';
  return html`<tr class=${row.ticked ? '' : 'cam-unticked'}>
    <td>${checkField({ title: `Compare ${row.label}`, value: row.ticked, onChange: (ticked) => Object.assign(row, { ticked }) })}</td>
    <td class="nowrap"><b>#${row.pairIndex}</b> (${row.code})</td>
    <td class="cam-file"><span class="cam-swatch" .style=${`background:${color}`}></span><b>${row.label}</b></td>
    ${SLOTS.map((slot) => fileCell(slot, layersIn(row, slot)))}
    <td class="nowrap">${SLOTS.map((slot) => layersIn(row, slot).map((layer) => html`${removeButton(slot, layer, remove)} `))}</td>
  </tr>`;
}

const COLUMNS = { A: 'Base (Rev A) CAM File', B: 'Revised (Rev B) CAM File' };

/** With the archives, whose members are mostly called alike in both revisions. */
function fileColumn(slot: Slot, rows: readonly PairRow[]): TemplateResult {
  const layers = rows.flatMap((row) => layersIn(row, slot));
  // Layers without an archive add nothing, and the set names an archive once however many of its
  // members are staged.
  const archives = [...new Set(layers.flatMap((layer) => archiveOf(layer) ?? []))];
  return html`<th>${COLUMNS[slot]} <small class="muted">${archives.join(', ')}</small></th>`;
}

export function pairingTable(rows: readonly PairRow[], remove: RemoveLayer): TemplateResult {
  // With no rows `every` is true, so the box of an empty table is ticked.
  const tickAll = checkField({
    id: 'cam-pre-chk-all',
    title: 'Toggle All Layers',
    value: rows.every(({ ticked }) => ticked),
    onChange(ticked) {
      for (const row of rows) row.ticked = ticked;
    },
  });
  // Rows are keyed by the Rev A layer, else by Rev B's, so lit keeps a row's elements with its
  // pair when the order changes. Removing Rev A's file changes the key and gives the pair a new
  // row. The empty notice spans six columns: tick, number, layer, two revisions and action.
  return html`<div class="cam-table-frame cam-pairing">
    <table class="table">
      <thead>
        <tr><th>${tickAll}</th><th>Layer #</th><th>Detected Stackup Layer</th>${SLOTS.map((slot) => fileColumn(slot, rows))}<th>Action</th></tr>
      </thead>
      <tbody>
        ${repeat(
          rows,
          ({ layerA, layerB }) => (layerA ?? layerB)?.id,
          (row) => rowView(row, remove),
        )}
        ${rows.length === 0 ? html`<tr><td class="cam-empty-row" colspan="6">${NOTHING_STAGED}</td></tr>` : nothing}
      </tbody>
    </table>
  </div>`;
}
