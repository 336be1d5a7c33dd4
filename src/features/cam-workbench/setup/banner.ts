/*
 * Renders the notice at the top of the setup dialog from the stacks as they are now. With no files
 * staged it invites an upload; otherwise it sums up file counts, pairs and header units. Names of
 * left-out files and a warning about unreadable layers follow when there are any.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { SLOTS } from '#core/slots';
import { hasStacks, stackOf } from '../state/layers';
import { describeUnreadable } from '../state/readability';
import { headerUnits } from './header-units';

const INVITATION =
  'Upload 1 to 100+ CAM layer files for Base (Rev A) and Revised (Rev B) below (1 layer = 1 CAM file, 100 layers = 100 CAM files).';
const MIXED_UNITS =
  'Mixed Metric & English files detected — Orvane Pro will auto-scale both to shared physical coordinates!';
const MAX_NAMES = 12;

/**
 * The sentence on headers ends with a full stop or, when files state no unit, runs on into the
 * warning, which therefore starts with a comma. The note on mixed units needs at least one file of
 * each system.
 */
function detected(pairs: number): TemplateResult {
  const { metric, english, bare } = headerUnits();
  const files = html`Detected <b>${stackOf('A').length}</b> Rev A layer file(s) and <b>${stackOf('B').length}</b> Rev B layer file(s) (<b>${pairs}</b> paired ${pairs === 1 ? 'layer' : 'layers'}).`;
  const headers = html`Headers: <b>${metric}</b> Metric (mm), <b>${english}</b> English (in/mil)`;
  const unstated = html`<b class="toned tone-warning">, ${bare} file(s) without unit header (RS-274D/Excellon) — confirm Metric or English below.</b>`;
  const mixed = html` <b class="toned tone-info">${MIXED_UNITS}</b>`;
  return html`${files} ${headers}${bare > 0 ? unstated : '.'}${metric > 0 && english > 0 ? mixed : nothing}`;
}

/**
 * Names at most twelve files: of 14, the first 12 are listed, followed by "and 2 more".
 */
function leftOutNote(names: readonly string[]): TemplateResult {
  const more = names.length > MAX_NAMES ? ` and ${names.length - MAX_NAMES} more` : '';
  return html`<p id="cam-pre-left-out" class="muted">Left out as not CAM layers: ${names.slice(0, MAX_NAMES).join(', ')}${more}.</p>`;
}

/**
 * Repeated names are merged before they are counted, so two files of the same name take one place
 * in the list.
 */
export function banner(pairs: number, leftOut: readonly string[]): TemplateResult {
  const unreadable = describeUnreadable(SLOTS.flatMap(stackOf));
  return html`
    <div class="notice">
      <p>${hasStacks() ? detected(pairs) : INVITATION}</p>
      ${leftOut.length > 0 ? leftOutNote([...new Set(leftOut)]) : nothing}
    </div>
    ${unreadable ? html`<p id="cam-pre-unreadable" class="notice tone-danger" role="alert">${unreadable} A layer that cannot be read never counts as equal: replace it, or untick it.</p>` : nothing}
  `;
}
