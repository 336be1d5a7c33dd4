/*
 * Describes the View menu: switching views, zooming, paging, compare modes, overlays, panel layout
 * and display settings. The lists are built once at load, but the ticks and disabling tests are
 * functions that `entriesOf` calls whenever it builds the entries. Rows with `commands` follow the
 * view on screen, and those made by `inView` lead to Compare. A row with neither runs its command
 * without switching first.
 */
import { MODES } from '#engines/raster';
import { compareMode, compareParams, isCurtainActive, MODE_LABELS } from '#features/compare';
import { QV_MEASURE } from '#features/markup';
import { isWorldViewActive } from '#features/workspace';
import { PREF } from '#platform/preferences';
import { ACT } from '#ui/commands';
import { currentTheme } from '#ui/theme';
import { currentView, type ViewName } from '#ui/views';
import { isFullScreen } from '../full-screen';
import { noPair, viewIsEmpty } from './conditions';
import { type CommandRow, inView, type MenuRow } from './rows';

/**
 * There is no `view` field, because the command itself changes the view; `actionOf` would
 * otherwise call `setView` before it.
 */
const viewRow = (view: ViewName, label: string, icon: CommandRow['icon']): CommandRow => ({
  label,
  icon,
  command: ['showView', view],
  // Written as a function because the row is created once; a plain comparison would keep the
  // answer from load time.
  checked: () => currentView() === view,
});

/**
 * `cMode` receives the position in `MODES`, not the mode, so the first row sends `['cMode', 0]`.
 * Reordering `MODES` changes both the order of the rows and the numbers they send.
 */
const MODE_ROWS = inView('compare', [
  ...MODES.map(
    (mode, index): CommandRow => ({
      label: MODE_LABELS[mode],
      command: ['cMode', index],
      checked: () => compareMode() === mode,
    }),
  ),
  '-',
  { label: MODE_LABELS.curtain, command: 'toggleCurtain', checked: isCurtainActive },
]);

/**
 * The flags are read inside functions so that each tick shows the present state; passing
 * `QV_MEASURE.gridEnabled` itself would freeze its first value. `isCurtainActive` is already a
 * function and is passed uncalled.
 */
const OPTICS_ROWS = inView('compare', [
  { label: '4x Loupe', icon: 'loupe', command: 'cLoupe', checked: () => QV_MEASURE.loupeEnabled },
  { label: 'Split Curtain', icon: 'curtain', command: 'toggleCurtain', checked: isCurtainActive },
  { label: 'Ref Grid', icon: 'grid', command: 'cGrid', checked: () => QV_MEASURE.gridEnabled },
  { label: 'Crosshair', icon: 'crosshair', command: 'cCrosshair', checked: () => QV_MEASURE.crosshairEnabled },
  { label: 'Markers', icon: 'rect', command: 'toggleMarkers', checked: () => compareParams.lM },
]);

/**
 * Kept apart from `OPTICS_ROWS` so that it gets no `view` and runs in the view on screen. The same
 * object stands in two places of the menu, which is fine because `entriesOf` builds a new entry
 * for each and leaves the row unchanged.
 */
const WORLD_VIEW_ROW: CommandRow = {
  label: 'World View',
  icon: 'globe',
  command: 'toggleWorldView',
  checked: isWorldViewActive,
};

/**
 * The presets share one command and differ in the id they pass to it, so another preset needs only
 * another row with its id.
 */
const LAYOUT_ROWS: readonly MenuRow[] = [
  { heading: 'Workspace Docking Presets' },
  { label: 'Right Split (Diffs Up / CAM Down)', icon: 'dockRU', command: ['applyDockPreset', 'dock-right-split'] },
  { label: 'Dual-Side Quad (LU/LD + RU/RD)', icon: 'layoutDock', command: ['applyDockPreset', 'dock-quad'] },
  { label: 'Left Split + Right Inspector', icon: 'dockLU', command: ['applyDockPreset', 'dock-left-split'] },
  { label: 'Bottom Console (3-Side EDA)', icon: 'dockBtm', command: ['applyDockPreset', 'dock-bottom-console'] },
  { label: 'Detach Panels as Floating Windows', icon: 'dockFloat', command: ['applyDockPreset', 'dock-floating'] },
  { label: 'Classic Single Tabbed Dock', icon: 'sidebarRight', command: ['applyDockPreset', 'classic-tabbed'] },
  '-',
  { label: 'Open Panel Docking Matrix...', icon: 'gear', command: 'toggleLayoutPopover' },
];

/**
 * The number is the step: -1 goes back a page and 1 goes forward. The two difference rows have a
 * command for Compare alone and no `home`, so in PDF Studio they are disabled whatever `noPair`
 * answers.
 */
const NAVIGATION_ROWS: readonly MenuRow[] = [
  { label: 'First Page', icon: 'first', commands: { compare: 'cFirst', edit: 'eFirst' } },
  { label: 'Prev Page', icon: 'prev', commands: { compare: ['cPage', -1], edit: ['ePage', -1] } },
  { label: 'Next Page', icon: 'next', commands: { compare: ['cPage', 1], edit: ['ePage', 1] } },
  { label: 'Last Page', icon: 'last', commands: { compare: 'cLast', edit: 'eLast' } },
  { label: 'Go to Page...', icon: 'number', commands: { compare: 'cGotoDialog', edit: 'eGotoDialog' } },
  '-',
  { label: 'Previous Difference', icon: 'chevronUp', commands: { compare: 'prevDefect' }, disabled: noPair },
  { label: 'Next Difference', icon: 'chevronDown', commands: { compare: 'nextDefect' }, disabled: noPair },
];

/**
 * `as const` keeps the icon and command names as literal types; as plain strings they would not
 * fit `IconName`. The `map` then gives all the rows the same test. Fit Width and Actual Size are
 * disabled outside PDF Studio even with a document open, because `behaviourOf` finds no command
 * and its `dis: true` wins.
 */
const ZOOM_ROWS = (
  [
    { label: 'Zoom In', icon: 'zoomin', commands: { compare: 'cZoomIn', edit: 'eZoomIn', dxf: 'dxfZoomIn' } },
    { label: 'Zoom Out', icon: 'zoomout', commands: { compare: 'cZoomOut', edit: 'eZoomOut', dxf: 'dxfZoomOut' } },
    { label: 'Fit to Window', icon: 'fit', commands: { compare: 'cFit', edit: 'eFit', dxf: 'dxfZoomExtents' } },
    { label: 'Fit Width', icon: 'fitWidth', commands: { edit: 'eFitWidth' } },
    { label: 'Actual Size', icon: 'scale', commands: { edit: 'eActual' } },
  ] as const
).map((row) => ({ ...row, disabled: viewIsEmpty }));

/**
 * `entriesOf` calls `checked` in whatever view is shown, even where the row is disabled, so
 * `ACT.nightOn` has to be callable in Compare and DXF Studio too. The arrow function delays the
 * lookup on `ACT` until then.
 */
const DISPLAY_ROWS: readonly MenuRow[] = [
  { label: 'Dark Theme', command: ['showTheme', 'dark'], checked: () => currentTheme() === 'dark' },
  { label: 'Light Theme', command: ['showTheme', 'light'], checked: () => currentTheme() === 'light' },
  '-',
  { label: 'Maximum Detail', command: ['cPerformance', 'detail'], checked: () => PREF.perfMode === 'detail' },
  { label: 'High Performance', command: ['cPerformance', 'perf'], checked: () => PREF.perfMode === 'perf' },
  { label: 'Automatic', command: ['cPerformance', 'auto'], checked: () => PREF.perfMode === 'auto' },
  '-',
  { label: 'Page Thumbnails', icon: 'sidebarLeft', commands: { edit: 'toggleThumbs' } },
  { label: 'Night Page', icon: 'moon', commands: { edit: 'night' }, checked: () => ACT.nightOn() },
];

export const VIEW_MENU: readonly MenuRow[] = [
  viewRow('compare', 'A/B Drawing Compare', 'tabCompare'),
  viewRow('edit', 'PDF Studio', 'pdfStudio'),
  viewRow('dxf', 'DXF Studio', 'cadDxf'),
  '-',
  ...ZOOM_ROWS,
  {
    label: 'Navigation',
    icon: 'next',
    rows: NAVIGATION_ROWS,
    // `NAVIGATION_ROWS` has no commands for DXF Studio, so the submenu would hold nothing but
    // disabled rows there. This answer stands because `behaviourOf` returns only `sub` for a
    // submenu.
    disabled: () => viewIsEmpty() || currentView() === 'dxf',
  },
  '-',
  { label: 'Mode', icon: 'layers', rows: MODE_ROWS },
  { label: '4x Loupe', icon: 'loupe', rows: [...OPTICS_ROWS, WORLD_VIEW_ROW] },
  WORLD_VIEW_ROW,
  '-',
  { label: 'Workspace Panel Layout', icon: 'layoutDock', rows: LAYOUT_ROWS },
  {
    label: 'Side Panel',
    icon: 'sidebarRight',
    commands: { compare: 'cSidePanel', edit: 'togglePanel', dxf: 'dxfToggleDocks' },
  },
  { label: 'Display', icon: 'sun', rows: DISPLAY_ROWS },
  { label: 'Full Screen', icon: 'fullscreen', command: 'fullScreen', checked: isFullScreen },
];
