import { html, render, type TemplateResult } from 'lit-html';
import { boxToRect } from '#core/geometry';
import { lazy } from '#core/lazy';
import { CMP, centreOn, visibleSheetBox } from '#features/compare';
import { DefectState } from '#features/review';
import { contextOf } from '#platform/canvas';
import { callCommand } from '#ui/commands';
import { button } from '#ui/controls';
import { trackDrag } from '#ui/drag';
import { t } from '#ui/i18n/language';
import { element } from '#ui/mount';
import { showToast } from '#ui/toast';
import { currentView } from '#ui/views';
import { clearMap, drawDefects, drawRadar, drawStudioFrame, drawThumbnail, drawViewport } from './draw';
import { forceWorldView, showsWorldView, worldViewChoice } from './mode';
import { MAP_SIZE, projectOntoMap, toDrawing, toMap } from './projection';
import { hasDrawing, hasRoomForMap, shownSource } from './sources';
import { thumbnailOf } from './thumbnail';
import './minimap.css';

const panel = lazy(() =>
  element('div', {
    id: 'odock-minimap',
    className: 'odock-minimap',
    title: '2D World View Radar — Click or drag to pan viewport across drawing',
  }),
);

const mapCanvas = lazy(() => {
  const canvas = element('canvas', { id: 'odock-mm-cv', ...MAP_SIZE });
  canvas.addEventListener('pointerdown', startPan);
  return canvas;
});

/** Compare's, as last seen; the studios leave it as it is. */
let zoomPercent = 100;

const isOnScreen = (): boolean => showsWorldView(hasDrawing() && hasRoomForMap());

function panTo({ clientX, clientY }: PointerEvent): void {
  if (currentView() !== 'compare' || !hasDrawing()) return;
  const { left, top, width, height } = mapCanvas().getBoundingClientRect();
  const onMap = { x: ((clientX - left) / width) * MAP_SIZE.width, y: ((clientY - top) / height) * MAP_SIZE.height };
  centreOn(toDrawing(projectOntoMap(shownSource().canvas()), onMap));
}

function startPan(press: PointerEvent): void {
  press.stopPropagation();
  panTo(press);
  trackDrag(press, { move: (_, event) => panTo(event) });
}

function drawMap(): void {
  const ctx = contextOf(mapCanvas());
  clearMap(ctx);
  if (!hasDrawing()) {
    drawRadar(ctx);
    return;
  }
  const source = shownSource();
  const projection = projectOntoMap(source.canvas());
  drawThumbnail(ctx, thumbnailOf(source, projection), projection);
  if (currentView() !== 'compare') {
    drawStudioFrame(ctx, projection);
    return;
  }
  drawViewport(ctx, toMap(projection, boxToRect(visibleSheetBox())), projection);
  drawDefects(ctx, projection, DefectState.defects);
  zoomPercent = Math.round(CMP.view.k * 100);
}

function panelView(): TemplateResult {
  const className = 'btn quiet small';
  return html`
    <header>
      <b class="grow truncate">${t('WORLD VIEW')}</b>
      <span id="odock-mm-zoom">${zoomPercent}%</span>
      ${button({ id: 'odock-mm-fit', label: t('Fit'), title: 'Fit World Extents', className, command: () => callCommand(shownSource().fit) })}
      ${button({ id: 'odock-mm-close', icon: 'x', title: 'Hide World View', className, command: () => toggleWorldView(false) })}
    </header>
    ${mapCanvas()}
  `;
}

export function renderWorldViewMinimap(): void {
  const { isHidden, toggledOn } = worldViewChoice;
  const map = panel();
  const area = shownSource().area();
  if (map.parentElement !== area) area.append(map);
  map.classList.toggle('user-hidden', isHidden);
  if (toggledOn !== undefined) map.dataset.userToggledOn = toggledOn ? '1' : '0';
  map.hidden = !isOnScreen();
  if (!map.hidden) drawMap();
  render(panelView(), map);
}

/** Switches the map on or off; flips what is on screen when not told which. Answers whether it is on. */
export function toggleWorldView(force?: boolean): boolean {
  const on = typeof force === 'boolean' ? force : !isOnScreen();
  forceWorldView(on);
  showToast(on ? 'World View enabled' : 'World View hidden');
  return on;
}
