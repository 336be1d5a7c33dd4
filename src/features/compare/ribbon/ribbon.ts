/*
 * Draws the whole compare ribbon: the visible tabs, a pill for the active pointer tool, and a
 * hidden set of controls with short ids. Everything is read from the settings, CMP and the tool
 * session at the time of the call, so compareRibbon has to be called again after a change to show
 * it. Visible and hidden controls use the same setters, which keeps them in step.
 */
import { html, type TemplateResult } from 'lit-html';
import { MODES } from '#engines/raster';
import { button, checkField, numberField, selectField } from '#ui/controls';
import { tOption } from '#ui/i18n/language';
import { type RibbonButton, ribbon, toolPill } from '#ui/ribbon';
import { shownParams } from '../alignment/shown-placement';
import { compareParams, DPI_CHOICES } from '../params';
import { setAnalysisSettings, setIgnoreAllPages, setLayerVisibility } from '../settings';
import { MODE_LABELS, setCompareMode } from '../sheet/mode';
import { CMP } from '../state';
import { activePointerTool, toolSession } from '../tool-session';
import { activeCompareTab, ribbonTabs, showCompareTab } from './layout';

/**
 * Kept apart from the session buttons because it is offered with or without a session.
 */
const OFF_BUTTON: RibbonButton = { id: 'qv-off-tool-btn', label: 'Off', title: 'Turn Off Tool', command: 'cToolOff' };

/**
 * Works without an active tool too: the prompt is then undefined and toolPill receives no name.
 */
function activeToolPill(): TemplateResult {
  const tool = activePointerTool();
  // Done is not left out for a tool that hides it but gets the class "unused", so the button stays
  // in the list under its id.
  const sessionButtons: RibbonButton[] = [
    {
      id: 'qv-finish-tool-btn',
      label: 'Done',
      title: 'Done',
      command: 'cToolDone',
      className: tool?.hidesDone ? 'unused' : '',
    },
    { id: 'qv-rewind-tool-btn', label: 'Rewind', title: 'Rewind', command: 'cToolRewind' },
    { id: 'qv-cancel-tool-btn', label: 'Cancel', title: 'Cancel', command: 'cToolCancel' },
  ];
  // During a session the pill holds Done, Rewind, Cancel and Off, in that order. Without one there
  // is nothing to finish or take back, so only Off remains.
  const buttons = toolSession() ? [...sessionButtons, OFF_BUTTON] : [OFF_BUTTON];
  return toolPill({ id: 'qv-active-tool-pill', nameId: 'qv-active-tool-name', name: tool?.prompt, buttons });
}

/** Never shown. Automation scripts reach the settings and the main commands by these short ids. */
const scriptControls = (): TemplateResult => html`
  <div class="ribbon qv-categorized-ribbon" hidden>
    ${(['openA', 'openB', 'swap', 'align'] as const).map((command) => button({ id: command, title: command, command }))}
    ${button({ id: 'png', title: 'PNG image', command: 'savePng' })}
    ${button({ id: 'csv', title: 'Difference CSV', command: 'saveCsv' })}
    ${button({ id: 'report', title: 'Comparison report', command: 'report' })}
    ${button({ id: 'ignBtn', title: 'Ignore', command: 'ignore', lit: CMP.ignMode })}
    ${checkField({ id: 'ignAll', value: compareParams.ignAll, onChange: setIgnoreAllPages })}
    ${selectField({
      id: 'mode',
      value: CMP.mode,
      options: MODES.map((value) => ({ value, label: tOption(MODE_LABELS[value]) })),
      onChange: setCompareMode,
    })}
    ${selectField({
      id: 'dpi',
      value: compareParams.dpi,
      options: DPI_CHOICES.map((value) => ({ value, label: String(value) })),
      onChange: (dpi) => setAnalysisSettings({ dpi }),
    })}
    ${(['tol', 'minpx', 'edge', 'dx', 'dy'] as const).map((id) =>
      numberField({ id, value: shownParams()[id], onChange: (value) => setAnalysisSettings({ [id]: value }) }),
    )}
    ${(['lA', 'lB', 'lC', 'lM'] as const).map((id) =>
      checkField({ id, value: compareParams[id], onChange: (on) => setLayerVisibility({ [id]: on }) }),
    )}
  </div>
`;

/**
 * The tabs are built anew for each drawing, so controls added since the last one are included. The
 * script controls come along each time, so their values are as fresh as the visible ones.
 */
export const compareRibbon = (): TemplateResult => html`
  ${ribbon({ tabs: ribbonTabs(), active: activeCompareTab(), onSelect: showCompareTab, trailing: activeToolPill() })}
  ${scriptControls()}
`;
