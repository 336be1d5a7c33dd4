/*
 * Builds the sidebar pane for CAM comparisons and registers it with the compare feature under
 * 'cam'. The pane holds no copy of the data: each draw reads CAMState and the figures and rules
 * derived from it, and mount is given the two signals that call for another draw. Its selects act
 * at once, through setters, commands or a fresh comparison, with no draft to save. The alert list
 * is the exception to redrawing: it is created once, and each draw only hands it the current
 * violations.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { createRegistry } from '#core/events';
import { fixed, MILS_PER_INCH } from '#core/numbers';
import { counted } from '#core/text';
import { alertCount, type RenderMode, UnitConverter } from '#engines/cam';
import { addComparePane, show } from '#features/compare';
import { perform } from '#ui/commands';
import { button, selectField } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { setUnitSystem, type UnitSystem, unitSystemChanged } from '#ui/unit-system';
import { createWindowedList } from '#ui/windowed-list';
import { changeDisplay } from '../commands';
import { isLocated, locateAlert } from '../dfm/locate';
import { scanFinished } from '../dfm/scan';
import { inexactLayers, shownSheets } from '../sheets/sheets';
import { executeConfiguredCAMCompare, reRenderActiveCAMLayers } from '../stack/stack-compare';
import { activePair } from '../state/layers';
import { inspectedFigures } from '../state/parsing';
import { rulesInForce } from '../state/rules';
import { CAMState, camChanged, type DFMAlert } from '../state/state';
import { optionsOf } from './setting-fields';

/**
 * The windowed list takes this one height for each alert row, so the styling of an alert card has
 * to agree with it.
 */
const ALERT_HEIGHT = 74;

/** Views of later features that stand between the buttons and the alerts. */
export const camPaneSections = createRegistry<() => unknown>();

/**
 * Draws nothing itself. Callers that changed CAM state by other means use it to announce the
 * change, and the mounted pane follows.
 */
export const updateCAMSidebarPane = (): void => camChanged.emit();

/**
 * Takes mils, the unit the rules and measurements are held in. The metric formatter is fed inches,
 * hence the division: 6 mils go in as 0.006.
 */
const lengthText = (mils: number): string =>
  CAMState.unitSystem === 'metric' ? UnitConverter.format(mils / MILS_PER_INCH, 'metric') : `${fixed(mils, 1)} mil`;

/**
 * The index is a zero-based position in pairedLayers. It is stored and announced before any
 * waiting, so the pane shows the new choice while the board is still being worked on. In 'single'
 * mode a new layer means a new comparison, not a turn of the page.
 */
async function chooseLayer(index: number): Promise<void> {
  CAMState.activeLayerIndex = index;
  camChanged.emit();
  if (CAMState.stackCompareMode === 'single') return executeConfiguredCAMCompare();
  // Without a stack of sheets there is no page to turn to, so the choice is kept in the state and
  // nothing more happens.
  if (CAMState.stackCompareMode !== 'multipage' || CAMState.pairedLayers.length === 0 || !shownSheets()) return;
  // The sample board shows several layers on one page until it is drawn as a stack.
  if (shownSheets()?.layout === 'loose') await reRenderActiveCAMLayers({ quiet: true });
  // Pages count from 1: index 2 opens page 3. A loose layout has to be redrawn as a stack first,
  // or that page would not stand for the chosen layer.
  await show(index + 1);
}

/**
 * Both selects take their value from CAMState on each draw, so a change made elsewhere shows here
 * too.
 */
function displayChoices(): TemplateResult {
  const units = selectField({
    id: 'cam-side-units',
    label: t('IPC Units:'),
    value: CAMState.unitSystem,
    options: optionsOf<UnitSystem>([
      ['english', 'IPC English (mils / in)'],
      ['metric', 'IPC Metric (mm / µm)'],
    ]),
    onChange: (system) => setUnitSystem(system),
  });
  const renderMode = selectField({
    id: 'cam-side-render',
    label: t('Display Mode:'),
    value: CAMState.renderMode,
    options: optionsOf<RenderMode>([
      ['fill', 'Filled Copper'],
      ['outline', 'Outline (Wireframe)'],
      ['skeleton', 'Centerline (Skeleton)'],
    ]),
    onChange: (mode) => changeDisplay({ renderMode: mode }),
  });
  return html`<div class="cam-pane-choices">${units}${renderMode}</div>`;
}

/**
 * The limits come from rulesInForce, and only they pass through lengthText; the other four rows
 * are plain figures. Names are kept untranslated in the rows and go through t when the row is
 * drawn.
 */
function facts(): TemplateResult {
  const { apertures, features, hits, nets } = inspectedFigures();
  const rules = rulesInForce();
  const rows: [string, string | number][] = [
    ['D-Code Apertures:', apertures],
    ['CAM Features:', features],
    ['Excellon Hits:', hits],
    ['IPC-D-356 Nets:', nets],
    ['Min Clearance:', lengthText(rules.minClearanceMils)],
    ['Min Annular:', lengthText(rules.minAnnularRingMils)],
  ];
  return html`<div class="card cam-facts">${rows.map(([name, value]) => html`<p><span class="muted">${t(name)}</span> <b>${value}</b></p>`)}</div>`;
}

function layerChoice(): TemplateResult {
  const { pairedLayers } = CAMState;
  const options = pairedLayers.map(({ pairIndex, code, label }, value) => ({
    value,
    label: `L${pairIndex}: ${code} — ${label}`,
  }));
  return html`<div class="form-grid">${selectField({
    id: 'cam-side-layer',
    label: `${t('Active Layer')} (${Math.max(1, options.length)}):`,
    value: (activePair()?.pairIndex ?? 1) - 1,
    options: options.length > 0 ? options : [{ value: 0, label: 'Single Layer / Default' }],
    onChange: chooseLayer,
  })}</div>`;
}

const shortcuts = (): TemplateResult => html`<div class="cam-pane-buttons">
  ${button({ icon: 'gear', label: `${t('CAM Setup')} (${CAMState.pairedLayers.length})`, command: 'camSetup' })}
  ${button({ icon: 'clearance', label: t('Run DFM Scan'), command: 'camScan' })}
  ${button({ icon: 'pcbCam', label: t('D-Codes / Drills'), command: ['camWorkbench', 'apertures'] })}
</div>`;

/**
 * Answers lit's nothing when there is no text, so no empty notice box is left in the pane.
 */
function inexactNotice(): unknown {
  const text = inexactLayers();
  return text ? html`<p id="cam-side-inexact" class="notice tone-warning selectable">${text}</p>` : nothing;
}

/**
 * The index counts from 0 and the heading from 1, so the first card reads #1. Only an undefined
 * measurement leaves the figure blank; a measured 0 is a real result and is printed.
 */
function alertCard(alert: DFMAlert, index: number): TemplateResult {
  const { category, severity, measuredMils, layerLabel, description } = alert;
  return html`<button
    type="button"
    class="card cam-alert ${severity === 'Error' ? 'tone-danger' : 'tone-warning'}"
    aria-current=${isLocated(alert)}
    title="Click to locate DFM violation on board"
    @click=${() => perform(() => locateAlert(alert), 'Locating the alert')}
  >
    <b class="truncate">DFM #${index + 1}: ${category}</b>
    <span class="cam-alert-text">${description}</span>
    <span class="cam-alert-figures"><b class="toned">${measuredMils === undefined ? '' : lengthText(measuredMils)}</b><small>${severity}</small><small>${layerLabel}</small></span>
  </button>`;
}

/**
 * Kept outside the view so that it survives redraws. It is an alert object and not an index, so
 * once a list no longer contains it, indexOf gives -1 and the search starts again from the top.
 */
let lastRevealed: DFMAlert | undefined;

/** Alerts are listed check by check, so an error can lie behind hundreds of warnings. Each click goes on to the next. */
function errorCount(reveal: (index: number) => void): unknown {
  const isError = ({ severity }: DFMAlert): boolean => severity === 'Error';
  const alerts = CAMState.lastDFMViolations;
  const count = alerts.filter(isError).length;
  if (count === 0) return nothing;
  return button({
    label: counted(count, 'error'),
    title: 'Show the next error',
    className: 'badge tone-danger',
    command() {
      const after = lastRevealed ? alerts.indexOf(lastRevealed) : -1;
      // The comparison is strict, or the same error would be found forever. With errors at 4 and
      // 9, the first click searches from -1 and finds 4, the second finds 9, and the third finds
      // none beyond 9 and falls back to 4.
      lastRevealed = alerts.find((alert, index) => index > after && isError(alert)) ?? alerts.find(isError);
      if (lastRevealed) reveal(alerts.indexOf(lastRevealed));
    },
  });
}

export function addCAMPane(): void {
  const pane = element('div', { id: 'cam-sidebar-pane', className: 'cam-pane' });
  // Created outside the view, so one list and its element serve all draws.
  const alerts = createWindowedList<DFMAlert>({
    className: 'cam-alerts',
    rowHeight: ALERT_HEIGHT,
    row: alertCard,
    empty: () => html`<p class="empty-hint">${t('No DFM rule violations detected or scan not run yet.')}</p>`,
  });
  const view = (): TemplateResult => {
    // The rows are handed over as part of drawing, which keeps the list in step with the count and
    // the error badge below.
    alerts.show(CAMState.lastDFMViolations);
    return html`
      <div class="row">
        <h3 class="grow">${t('PCB CAM & IPC Inspector')}</h3>
        ${button({ icon: 'gear', label: t('Workbench'), className: 'btn small', command: 'camWorkbench' })}
      </div>
      ${displayChoices()}${facts()}${layerChoice()}${shortcuts()}${inexactNotice()}
      ${camPaneSections.all().map((section) => section())}
      <div class="row">
        <h3 class="grow">${t('DFM / DRC Rule Alerts')}</h3>
        ${errorCount((index) => alerts.reveal(index))}
        <span id="cam-side-alert-count" class="badge">${alertCount(CAMState.lastDFMViolations)}</span>
      </div>
      ${alerts.element}
    `;
  };
  mount(pane, view, [camChanged, unitSystemChanged]);
  // Waiting for an animation frame gives the pane time to take in the new alerts before it is
  // scrolled. With 'nearest', a list already in sight stays where it is.
  scanFinished.on(() => requestAnimationFrame(() => alerts.element.scrollIntoView({ block: 'nearest' })));
  addComparePane('cam', pane);
}
