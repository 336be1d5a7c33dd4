/*
 * Opens the workbench dialog, whose four tabs edit one draft of the CAM settings and show the
 * tables of the inspected layers. The draft, the active tab and the tables live in the closure of
 * one opening, and the body is built from them on each draw. Edits reach CAMState through the
 * footer, where each button saves, closes and then starts its own follow-up. The unit system
 * stands apart from the draft and changes at once.
 */
import { html, type TemplateResult } from 'lit-html';
import { button } from '#ui/controls';
import { findModal, openModal } from '#ui/modal';
import { type Tab, tabStrip } from '#ui/tabs';
import { setUnitSystem, type UnitSystem, unitSystem } from '#ui/unit-system';
import { runCAMClearanceScan } from '../dfm/scan';
import { showCAMPreCompareModal } from '../setup/dialog';
import { reRenderActiveCAMLayers } from '../stack/stack-compare';
import { inspected } from '../state/parsing';
import { CAMState, setCAMSettings } from '../state/state';
import { UNIT_BADGES } from '../view/setting-fields';
import { createDraft, type WorkbenchDraft } from './draft';
import { formatTab } from './format-tab';
import { createNetlistTab } from './netlist-tab';
import { APERTURES, createScheduleTab, DRILLS } from './schedules';

export type WorkbenchTab = 'format' | 'apertures' | 'drills' | 'ipc';

const MODAL_ID = 'qv-cam-modal';

/**
 * Looks the dialog up by its id at the time of the call, so it does nothing when the workbench is
 * not open.
 */
const close = (): void => findModal(MODAL_ID)?.close();

/**
 * A kind of layer with nothing inspected gives an empty table, so the tabs can count and draw rows
 * without a check.
 */
function readTables() {
  return {
    apertures: inspected('gerber')?.getApertureTable() ?? [],
    tools: inspected('drill')?.getToolTable() ?? [],
    nets: inspected('netlist')?.getNetTable() ?? [],
  };
}

const tabsOver = ({ apertures, tools }: ReturnType<typeof readTables>): Tab<WorkbenchTab>[] => [
  { key: 'format', icon: 'gear', label: '1. Units, Format & Stackup' },
  { key: 'apertures', icon: 'pcbCam', label: `2. Apertures (D-Codes: ${apertures.length})` },
  { key: 'drills', icon: 'crosshair', label: `3. NC Drill Tools (T-Codes: ${tools.length})` },
  { key: 'ipc', icon: 'clearance', label: '4. IPC-D-356 Netlist & DFM Rules' },
];

function footer(draft: WorkbenchDraft): TemplateResult[] {
  // The order matters: the settings are stored before next runs, so a scan or redraw works with
  // the edited values. The result of next is handed back, so a promise reaches the button that ran
  // the command.
  const saveThen = (next: () => unknown) => () => {
    setCAMSettings(draft);
    close();
    return next();
  };
  const setupLabel = `Layer Stack Setup (${CAMState.pairedLayers.length} Layers)`;
  return [
    button({
      id: 'cam-wb-open-precompare',
      icon: 'layers',
      label: setupLabel,
      command: saveThen(showCAMPreCompareModal),
    }),
    button({ id: 'cam-wb-run-dfm', label: 'Run DFM / Clearance Scan', command: saveThen(runCAMClearanceScan) }),
    button({
      id: 'cam-wb-apply',
      label: 'Apply Settings & Re-Render CAM',
      className: 'btn primary',
      command: saveThen(reRenderActiveCAMLayers),
    }),
  ];
}

/** Reading and display settings, the tables of the active layers, and the design rules. */
export function showCAMWorkbenchModal(initialTab: WorkbenchTab = 'format'): void {
  const draft = createDraft();
  // A snapshot as text, because the draft is changed in place and could not be compared with
  // itself. An edit that is set back to its old value counts as no entry.
  const untouched = JSON.stringify(draft);
  // The tabs are made once per opening, and the body only calls them, so their tables are not
  // created anew on each draw.
  const apertureTab = createScheduleTab(APERTURES);
  const drillTab = createScheduleTab(DRILLS);
  const netlistTab = createNetlistTab(close);
  let active = initialTab;
  let tables = readTables();

  /** A file that states no unit is read in the chosen one, so its tables change with it. */
  function chooseUnits(system: UnitSystem): void {
    // The unit has to be set before the tables are read again, since reading depends on it.
    setUnitSystem(system);
    tables = readTables();
  }

  function chooseTab(tab: WorkbenchTab): void {
    active = tab;
  }

  // Panes of the other tabs are hidden, not left out, so their fields stay in the page while the
  // user moves between tabs.
  const pane = (tab: WorkbenchTab, content: TemplateResult) =>
    html`<div class="cam-tab-pane grow" role="tabpanel" data-pane=${tab} ?hidden=${tab !== active}>${content}</div>`;

  openModal({
    id: MODAL_ID,
    icon: 'pcbCam',
    title: 'PCB CAM Engineering Workbench & IPC Inspector',
    badge: () => UNIT_BADGES[unitSystem()],
    width: 940,
    height: 700,
    // Passed as a function, so that a change of tab, unit or tables shows when it is called again.
    body: () => html`
      ${tabStrip({ tabs: tabsOver(tables).map((tab) => ({ ...tab, data: { tab: tab.key } })), active, onSelect: chooseTab })}
      ${pane('format', formatTab(draft, chooseUnits))}
      ${pane('apertures', apertureTab(tables.apertures))}
      ${pane('drills', drillTab(tables.tools))}
      ${pane('ipc', netlistTab(draft, tables.nets))}
    `,
    footer: () => footer(draft),
    holdsEntry: () => JSON.stringify(draft) !== untouched,
  });
}
