import { html, noChange, type TemplateResult } from 'lit-html';
import { classMap } from 'lit-html/directives/class-map.js';
import { createEvent, type Signal } from '#core/events';
import { colorsChanged } from '#features/compare';
import { currentLanguage } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { createFooter, createStatusLine } from '#ui/status-bar';
import { currentView, viewHost, viewLeaving } from '#ui/views';
import { getActiveParser } from '../document/active-drawing';
import { historyChanged, statusChanged, studioChanged } from '../document/events';
import { StudioState } from '../document/state';
import { canvasElements } from '../view/canvas';
import { commandBar } from './command-bar';
import { isDockShown } from './docks';
import { draftingAidBar } from './drafting-aids';
import { inspectorDock } from './inspector/inspector';
import { launchpad } from './launchpad';
import { layerDock } from './layers/dock';
import { ribbonView } from './ribbon/ribbon';
import { cursorReadout, drawingReadout } from './status-bar';
import { commitTyping, endTyping } from './typing';
import { viewCube } from './view-cube';
import './studio.css';

const isShown = (): boolean => currentView() === 'dxf';

/**
 * A part of the view follows `signals` besides `studioChanged`. Once built in a language it rests while another view is shown:
 * it must not count or compare the drawings for nobody.
 */
function part(host: HTMLElement, view: () => unknown, signals: readonly Signal<unknown>[] = []): HTMLElement {
  let builtIn: string | undefined;
  const viewUnlessResting = (): unknown => {
    if (!isShown() && builtIn === currentLanguage()) return noChange;
    builtIn = currentLanguage();
    return view();
  };
  mount(host, viewUnlessResting, [studioChanged, ...signals]);
  return host;
}

/** `statusChanged` without the pointer's moves, which change no button. */
function commandOrTurn(): Signal {
  const happened = createEvent();
  let seen = '';
  statusChanged.on(() => {
    const { cmdHistory, yaw, pitch, roll } = StudioState;
    const now = [cmdHistory.at(-1), yaw, pitch, roll].join();
    if (now !== seen) happened.emit();
    seen = now;
  });
  return happened;
}

function canvasOverlays(): TemplateResult {
  const isEmpty = getActiveParser() === null;
  return html`<div ?hidden=${isEmpty}>${draftingAidBar()}${viewCube()}</div>${launchpad(isEmpty)}`;
}

function footer(): HTMLElement {
  const status = createStatusLine('dxf-st-sel-info', 'Slot B · Ready');
  const updateStatus = (): void => {
    if (isShown() && drawingReadout() !== status.text()) status.set(drawingReadout());
  };
  for (const signal of [studioChanged, statusChanged]) signal.on(updateStatus);
  return createFooter('dxf', status, part(element('span', { id: 'dxf-st-coords' }), cursorReadout, [statusChanged]));
}

export function mountStudio(): void {
  const { wrap } = canvasElements();
  const buttonsChanged = commandOrTurn();
  const ribbon = part(element('div', { className: 'dxf-ribbon' }), ribbonView, [
    buttonsChanged,
    historyChanged,
    colorsChanged,
  ]);
  const layers = part(element('aside', { id: 'dxf-layer-dock', className: 'dxf-dock' }), layerDock);
  const inspector = part(element('aside', { id: 'dxf-props-dock', className: 'dxf-dock' }), inspectorDock);
  const commands = part(element('div', { className: 'dxf-cmdline-bar' }), commandBar, [statusChanged]);
  const statusBar = footer();
  wrap.append(part(element('div'), canvasOverlays, [buttonsChanged]));
  // What is being typed belongs to the selection that a press on the canvas is about to replace, or sets the tool in use.
  wrap.addEventListener('pointerdown', commitTyping, { capture: true });

  viewLeaving.on(commitTyping);
  // Capturing, so that the drawing has changed by the time the window asks for unsaved work.
  addEventListener('beforeunload', commitTyping, { capture: true });

  const bodyClasses = () =>
    classMap({ 'hide-left-dock': !isDockShown('layers'), 'hide-right-dock': !isDockShown('props') });
  const studio = () => html`
    ${ribbon}
    <div id="dxf-studio-body" class="dxf-studio-body ${bodyClasses()}">
      ${layers}
      <div class="dxf-center-stage">${wrap}${commands}</div>
      ${inspector}
    </div>
    ${statusBar}
  `;
  const host = viewHost('dxf');
  host.addEventListener('keydown', endTyping);
  mount(host, studio, [studioChanged]);
}
