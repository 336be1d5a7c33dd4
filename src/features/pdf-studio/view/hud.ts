/*
 * Builds the floating toolbar from the current document's page, page count and zoom, and from the
 * active tool. Its buttons carry a command, whereas the zoom list handles its own change event and
 * calls fit or zoomTo through choosePreset. Nothing is stored here: what is lit, chosen or hidden
 * is worked out again at each render.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { clamp } from '#core/geometry';
import { parseDecimal, roundTo } from '#core/numbers';
import { perform } from '#ui/commands';
import { type ButtonOptions, button, fieldValue } from '#ui/controls';
import { tOption } from '#ui/i18n/language';
import type { IconName } from '#ui/icons/icon';
import { currentDocument, hasDocument } from '../document/state';
import type { ToolId } from '../tools/catalog';
import { activeTool } from '../tools/state';
import { fit, zoomPercent, zoomTo } from './zoom';

const PRESET_ZOOMS = [0.5, 0.75, 1, 1.25, 1.5, 2, 3];
const LEAST_PRESET = 0.1;
const MOST_PRESET = 6;

/**
 * The options are spread last, so a className given by a caller replaces the default instead of
 * adding to it.
 */
const hudButton = (options: ButtonOptions) => button({ className: 'btn quiet', ...options });

const toolButton = (id: string, tool: ToolId, icon: IconName, title: string) =>
  hudButton({ id, icon, title, command: ['tool', tool], lit: activeTool() === tool });

function choosePreset(value: string): unknown {
  if (value === 'page' || value === 'width') return fit(value);
  // Where parseDecimal yields nothing, 1 is used. The result is held between 0.1 and 6, so 8 would
  // become 6.
  return zoomTo(clamp(parseDecimal(value) ?? 1, LEAST_PRESET, MOST_PRESET));
}

function zoomList(): TemplateResult {
  const { fitMode, zoom, doc } = currentDocument();
  // With a document loaded, its fit mode wins over the number. Rounding to two places lets a zoom
  // of 1.2500001 equal the preset 1.25.
  const chosen = (doc && fitMode) ?? roundTo(zoom, 2);
  // live compares with what the DOM holds now, not with the last rendered value, so an option the
  // user picked is set back when the zoom did not follow it.
  const option = (value: string | number, label: string, id?: string) =>
    html`<option id=${id ?? nothing} value=${value} .selected=${live(value === chosen)}>${label}</option>`;
  // A zoom such as 2.24 is not a preset and gets an option of its own; otherwise no option would
  // match it.
  const isCustom = typeof chosen === 'number' && !PRESET_ZOOMS.includes(chosen);
  return html`<select id="eZoomPreset" aria-label="Zoom" @change=${(event: Event) => perform(() => choosePreset(fieldValue(event)))}>
    ${option('page', tOption('Fit Page'))} ${option('width', tOption('Fit Width'))}
    ${PRESET_ZOOMS.map((preset) => option(preset, zoomPercent(preset)))}
    ${isCustom ? option(chosen, zoomPercent(zoom), 'eZoomCustomOpt') : nothing}
  </select>`;
}

/** The bar that floats over the foot of the page: navigation, four tools and the zoom. */
export function hudView(): TemplateResult {
  // cur is 0-based, so the label adds 1: cur 0 of 500 reads "Page 1 / 500". Without pages it reads
  // "Page 0 / 0".
  const { cur, n } = currentDocument();
  return html`<div id="e-floating-hud" class="floating-bar qv-floating-hud" role="toolbar" aria-label="Page" ?hidden=${!hasDocument()}>
    ${hudButton({ id: 'eHudFirst', icon: 'first', title: 'First Page (Ctrl+Home)', command: 'eFirst' })}
    ${hudButton({ id: 'eHudPrev', icon: 'prev', title: 'Previous Page (PageUp)', command: ['ePage', -1] })}
    ${hudButton({
      id: 'eHudPageLabel',
      label: `Page ${n > 0 ? cur + 1 : 0} / ${n}`,
      title: 'Click to Go to Page (Ctrl+G)',
      command: 'eGotoDialog',
    })}
    ${hudButton({ id: 'eHudNext', icon: 'next', title: 'Next Page (PageDown)', command: ['ePage', 1] })}
    ${hudButton({ id: 'eHudLast', icon: 'last', title: 'Last Page (Ctrl+End)', command: 'eLast' })}
    <span class="divider"></span>
    ${toolButton('eHudSelect', 'select', 'select', 'Select Tool (V)')}
    ${toolButton('eHudHand', 'hand', 'hand', 'Pan / Hand Tool (H)')}
    ${toolButton('eHudNote', 'cnote', 'note', 'Add Sticky Note (N)')}
    ${toolButton('eHudMeasure', 'measure', 'measure', 'Measure Distance (M)')}
    <span class="divider"></span>
    ${hudButton({ id: 'eHudZo', icon: 'zoomout', title: 'Zoom Out (Ctrl+-)', command: 'eZoomOut' })}
    ${zoomList()}
    ${hudButton({ id: 'eHudZi', icon: 'zoomin', title: 'Zoom In (Ctrl+=)', command: 'eZoomIn' })}
  </div>`;
}
