import { html, nothing, type TemplateResult } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { ensureActiveParser } from '../../document/active-drawing';
import { shownSelection } from '../../document/selection';
import { StudioState } from '../../document/state';
import { dockHeader, isDockShown } from '../docks';
import { propertiesForm } from './properties';
import { summaryForm } from './summary';
import './inspector.css';

const noDrawing = (): TemplateResult => html`
  <section>
    <h3>Drawing Summary</h3>
    <p class="muted">Open an AutoCAD <b>.dxf</b> drawing (Rev A or Rev B) or create a <b>New DXF</b> sheet to inspect entities and vector differences.</p>
  </section>
`;

function body(): unknown {
  const drawing = ensureActiveParser();
  if (!drawing) return noDrawing();
  const selection = shownSelection(drawing);
  if (selection.length === 0) return summaryForm(drawing);
  // Another entity gets other fields, so that nothing half typed is carried over to it.
  return keyed(`${StudioState.activeSlot} ${selection[0]._id}`, propertiesForm(drawing, selection));
}

export function inspectorDock(): TemplateResult {
  const action = button({
    id: 'dxf-prop-clear-sel',
    label: t('Clear'),
    title: 'Deselect All (Esc)',
    className: 'btn quiet small',
    command: 'dxfDeselect',
  });
  return html`
    ${dockHeader('props', { action })}
    <div id="dxf-props-body" class="scroll">${isDockShown('props') ? body() : nothing}</div>
  `;
}
