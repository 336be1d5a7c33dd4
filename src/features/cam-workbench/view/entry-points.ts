/** The CAM controls of the Compare view: ribbon, launchpad and context menu. */

import type { RenderMode } from '#engines/cam';
import { addLaunchCard, addToCompareRibbon, contextMenuSources } from '#features/compare';
import { checkField, selectField } from '#ui/controls';
import { t, tOption } from '#ui/i18n/language';
import type { RibbonItem } from '#ui/ribbon';
import { translatedOptions } from '#ui/translated-options';
import { setUnitSystem, type UnitSystem } from '#ui/unit-system';
import { changeDisplay, chooseIPCClass } from '../commands';
import { CAMState } from '../state/state';
import { classOptions } from './ipc-classes';

/**
 * Plain objects, as nothing in them depends on state. The command is a name rather than a
 * function, so it must match the name under which the action is registered.
 */
const FILE_ITEMS: readonly RibbonItem[] = [
  {
    id: 'rib-cam-compare',
    icon: 'pcbCam',
    label: 'Gerber/Drill',
    phrase: 'openGerber',
    title: 'Load Gerber RS-274X Copper/Mask/Silk, Excellon NC Drill, or IPC-D-356 File(s)',
    command: 'camOpen',
  },
  {
    id: 'rib-cam-ipc',
    icon: 'bomTable',
    label: 'IPC-D-356',
    phrase: 'ipcNetlist',
    title: 'Load or Compare IPC-D-356 Bare-Board Test Netlists (.ipc / .d356 / .net)',
    command: 'camNetlist',
  },
];

/**
 * Functions, so that the values in CAMState and the words from t are read when the control is
 * built. A control made right here would keep the setting and language of the moment when the
 * module loaded.
 */
const DISPLAY_ITEMS: readonly RibbonItem[] = [
  () =>
    selectField({
      id: 'rib-cam-units',
      label: t('Units'),
      title: 'PCB CAM & IPC Measurement Unit System',
      value: CAMState.unitSystem,
      options: translatedOptions<UnitSystem>([
        ['english', 'IPC English (mils/in)'],
        ['metric', 'IPC Metric (mm/µm)'],
      ]),
      // Shows CAMState.unitSystem but writes through the shared setUnitSystem, unlike its
      // neighbour, which uses changeDisplay. The select therefore relies on that change reaching
      // CAMState.
      onChange: (system) => setUnitSystem(system),
    }),
  () =>
    selectField({
      id: 'rib-cam-render',
      label: t('Display'),
      title: 'PCB CAM Aperture & Trace Display Mode',
      value: CAMState.renderMode,
      options: translatedOptions<RenderMode>([
        ['fill', 'Filled (Solid)'],
        ['outline', 'Outline (Wire)'],
        ['skeleton', 'Skeleton (Center)'],
      ]),
      // Hands over only the setting that changed, so the other display settings need not be known
      // here.
      onChange: (renderMode) => changeDisplay({ renderMode }),
    }),
];

/**
 * Functions for the same reason as the display items: each checkbox has to show the flag as it is
 * when drawn.
 */
const POLARITY_ITEMS: readonly RibbonItem[] = [
  () =>
    checkField({
      id: 'rib-cam-mirror',
      label: t('Mirror X'),
      title: 'Flip layer horizontally (view Bottom Copper GBL / Bottom Silk GBO from Top)',
      value: CAMState.mirrorX,
      // The shorthand makes the parameter's name the key of the change. Renaming the parameter
      // alone would send a different setting.
      onChange: (mirrorX) => changeDisplay({ mirrorX }),
    }),
  () =>
    checkField({
      id: 'rib-cam-neg',
      label: t('Negative'),
      title: 'Invert Dark/Clear layer polarity for negative power/ground planes',
      value: CAMState.invertPolarity,
      // Changes a display setting through the same command as the mirror and the display mode, and
      // carries just this flag.
      onChange: (invertPolarity) => changeDisplay({ invertPolarity }),
    }),
];

/**
 * The class select uses the short ribbon wording and translates the label alone. The value stays a
 * key such as class2, which has to equal CAMState.ipcClass for the current class to be shown. The
 * two buttons after it hold no state and stay plain objects.
 */
const RULE_ITEMS: readonly RibbonItem[] = [
  () =>
    selectField({
      id: 'rib-ipc-class',
      label: t('Rule'),
      title: 'IPC-2221 / IPC-6012 DFM Rule Class Preset',
      value: CAMState.ipcClass,
      options: classOptions('ribbon').map(({ value, label }) => ({ value, label: tOption(label) })),
      onChange: chooseIPCClass,
    }),
  {
    id: 'rib-cam-clearance',
    icon: 'clearance',
    label: 'Run DRC',
    phrase: 'runDfm',
    title: 'Run Full PCB CAM DFM / DRC Analysis (Clearance, Annular Ring, Min Trace, Drill & Acid Traps)',
    command: 'camScan',
  },
  {
    id: 'rib-cam-tables',
    icon: 'gear',
    label: 'Tables',
    phrase: 'camTables',
    title: 'Open CAM Workbench: D-Code Apertures, T-Code Drills, Format & Netlist Inspector',
    command: 'camWorkbench',
  },
];

/**
 * None of these shows a current value, so they need no function around them. Each names the
 * command that opens its tool.
 */
const TOOL_ITEMS: readonly RibbonItem[] = [
  {
    id: 'rib-net-tracer',
    icon: 'netTracer',
    label: 'Net Tracer',
    phrase: 'netTracer',
    title: 'Interactive Net Tracer & Component Cross-Probe (Highlight Nets & Pins Across Schematic / PCB)',
    command: 'netTracer',
  },
  {
    id: 'rib-pcb-calc',
    icon: 'pcbCalc',
    label: 'Stackup & Z₀',
    phrase: 'stackupCalc',
    title: 'Multi-Layer PCB Stackup, IPC-2141 Impedance (Z₀) & IPC-2152 Trace Current Calculator',
    command: 'pcbCalculator',
  },
  {
    id: 'rib-bom-locator',
    icon: 'bomLoc',
    label: 'BOM',
    phrase: 'bomLocator',
    title: 'Import Bill of Materials (BOM CSV), Search RefDes & Overlay Component Centroids',
    command: 'bomLocator',
  },
];

/**
 * Positions belong to a row: 3 is a place among the modules, 2 one among the operations. The cards
 * lead to different commands, camSetup and camWorkbench.
 */
function addLaunchCards(): void {
  addLaunchCard({
    id: 'qv-card-cam-setup',
    row: 'modules',
    position: 3,
    icon: 'pcbCam',
    title: 'Multi-Layer CAM Stackup',
    titlePhrase: 'cardOpenCam',
    line: '1–100+ Layer Gerber, Drill & Netlist',
    tooltip: 'Configure Multi-Layer Gerber, Drill & IPC-D-356 Stackup',
    command: 'camSetup',
  });
  // Shares the camWorkbench command with the Tables button of the ribbon and an entry of the
  // context menu, so a new name for it has to be changed in all three.
  addLaunchCard({
    id: 'qv-cmp-launch-cam',
    row: 'operations',
    position: 2,
    icon: 'pcbCam',
    title: 'CAM Tables & DRC',
    line: 'D-Codes, Drills & IPC Class 1/2/3',
    tooltip: 'Open CAM Workbench',
    command: 'camWorkbench',
  });
}

/**
 * Loading the module only builds the lists; the controls are added by this call. It neither looks
 * for earlier additions nor removes them, so it is meant to run once, when the Compare view's
 * controls are set up.
 */
export function addCAMControls(): void {
  // Each list goes into a ribbon group of its own, and the first argument is the key of that
  // group. An item moves to another group by moving to another list.
  addToCompareRibbon('camFiles', 1, FILE_ITEMS);
  addToCompareRibbon('camDisplay', 1, DISPLAY_ITEMS);
  addToCompareRibbon('polarity', 1, POLARITY_ITEMS);
  addToCompareRibbon('dfm', 1, RULE_ITEMS);
  addToCompareRibbon('pcbTools', 1, TOOL_ITEMS);
  addLaunchCards();
  // Gives the context menu a source rather than finished entries, under a section of its own.
  contextMenuSources.add({
    section: 'cam',
    // Builds new entries on each call, so no caller can alter a shared list. The names
    // camWorkbench and camScan are also those of ribbon items and have to change together with
    // them.
    entries: () => [
      { l: 'Open CAM Workbench (D-Codes / Drills / IPC-D-356)...', ic: 'pcbCam', a: 'camWorkbench' },
      { l: 'Run IPC Class 1/2/3 DFM & Clearance Scan', ic: 'clearance', a: 'camScan' },
    ],
  });
}
