/*
 * Draws the tab with the design rules and the netlist table. Rule limits are edited in the
 * workbench's draft, while the class preset, the net highlight and the import act at once on
 * shared state. Highlighting and importing both close the workbench first. The table is created
 * once per tab, and the function returned fills it with the current nets on each draw.
 */
import { html, type TemplateResult } from 'lit-html';
import type { NetTableRow } from '#engines/cam';
import { button, selectField } from '#ui/controls';
import { showToast } from '#ui/toast';
import { importNetlist } from '../intake/prompts';
import { reRenderActiveCAMLayers } from '../stack/stack-compare';
import { setIPCClass } from '../state/rules';
import { CAMState } from '../state/state';
import { highlightNet } from '../tools/nets';
import { classOptions } from '../view/ipc-classes';
import { createLongTable } from '../view/long-table';
import { ruleField } from '../view/setting-fields';
import type { WorkbenchDraft } from './draft';

/**
 * The names are members of customRules, and `as const` keeps them literal so that ruleField
 * accepts them. Of the four, only compareTolMils may be set to zero.
 */
const RULE_FIELDS = [
  { id: 'cam-rule-clr', label: 'Min Copper Clearance', name: 'minClearanceMils' },
  { id: 'cam-rule-trc', label: 'Min Trace Width', name: 'minTraceWidthMils' },
  { id: 'cam-rule-ring', label: 'Min Annular Ring', name: 'minAnnularRingMils' },
  { id: 'cam-rule-tol', label: 'Compare Tolerance', name: 'compareTolMils' },
] as const;

function rulesSection(draft: WorkbenchDraft): TemplateResult {
  const classChoice = selectField({
    id: 'cam-wb-ipc-class',
    label: 'IPC Fabrication Class Preset:',
    value: CAMState.ipcClass,
    options: classOptions('workbench'),
    // The class is set first, and the rules then in CAMState replace those in the draft, including
    // limits typed before. They are copied because the rule fields write in place: sharing the
    // object would change the live rules before anything is saved.
    onChange(ipcClass) {
      setIPCClass(ipcClass);
      draft.customRules = { ...CAMState.customRules };
    },
  });
  return html`<section class="card cam-section">
    <h3>IPC-2221 / IPC-6012 DFM & DRC Rule Thresholds</h3>
    <div class="form-grid cam-halves">${classChoice}</div>
    <div class="form-grid">${RULE_FIELDS.map((field) => ruleField(draft.customRules, CAMState.unitSystem, field))}</div>
  </section>`;
}

/** `close` shuts the workbench, which covers the board that a highlight is drawn on. */
export function createNetlistTab(
  close: () => void,
): (draft: WorkbenchDraft, nets: readonly NetTableRow[]) => TemplateResult {
  // Null clears the highlight. The net is set before the redraw is started, so the redraw can take
  // it into account. A chosen net makes the redraw quiet, as a toast of its own follows; clearing
  // shows no toast here and leaves the redraw its usual messages.
  async function choose(net: string | null): Promise<void> {
    close();
    highlightNet(net);
    await reRenderActiveCAMLayers({ quiet: net !== null });
    if (net) showToast(`Highlighted IPC-D-356 Net: ${net}`);
  }

  // The button is a toggle: on the net that is already highlighted it passes null, and so clears
  // it.
  function highlightButton({ net }: NetTableRow): TemplateResult {
    const lit = net === CAMState.highlightNet;
    const label = lit ? '✓ Highlighted' : 'Highlight Net';
    return button({ label, lit, className: 'btn small', data: { net }, command: () => choose(lit ? null : net) });
  }

  function openNetlist(): Promise<void> {
    close();
    return importNetlist();
  }

  const table = createLongTable<NetTableRow>(
    [
      { title: 'Net Name', cell: ({ net }) => html`<b title=${net}>${net}</b>` },
      { title: 'Total Nodes', width: '95px', numeric: true, cell: ({ totalNodes }) => totalNodes },
      { title: 'Feature Breakdown', cell: (row) => `${row.thruCount} TH / ${row.smtCount} SMT / ${row.viaCount} Via` },
      {
        title: 'Connected Component Pins',
        width: '260px',
        // A net without pins shows a dash, so the cell does not look as if it failed to load.
        cell: ({ pins }) => html`<span title=${pins}>${pins || '—'}</span>`,
      },
      { title: 'Action', width: '120px', cell: highlightButton },
    ],
    'No IPC-D-356 Netlist loaded. Click "Import IPC-D-356 (.ipc/.d356)" to load a netlist.',
  );

  // Called on each draw with the draft itself, not a copy, since the rule fields and the class
  // preset both write to it.
  return (draft, nets) => html`
    ${rulesSection(draft)}
    <section class="card cam-section cam-fills">
      <h3>IPC-D-356 Bare-Board Netlist Actions</h3>
      <div class="row">
        <p class="muted grow">Load IPC-D-356 netlists in CUST 0 (English mils) or CUST 1 (Metric mm) to verify pad/via connectivity, highlight nets, and detect opens/shorts.</p>
        ${button({ id: 'cam-wb-open-ipc', icon: 'open', label: 'Import IPC-D-356 (.ipc/.d356)', command: openNetlist })}
        ${button({ id: 'cam-wb-clear-hl', label: 'Clear Net Highlight', command: () => choose(null) })}
      </div>
      ${table(nets)}
    </section>
  `;
}
