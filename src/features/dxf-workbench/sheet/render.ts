/** Puts the drawings of `DXFState` into the Compare view's slots. */

import { messageOf } from '#core/errors';
import { SLOTS } from '#core/slots';
import { isLightBackground } from '#engines/dxf';
import { compareMode, loadDrawings, type SlotContents, scaleChanged, setCompareMode, tracked } from '#features/compare';
import { yieldToEventLoop } from '#platform/scheduling';
import { qvProgress, whileBusy } from '#ui/progress';
import { loadSymbolFonts } from '#ui/symbol-fonts';
import { showToast } from '#ui/toast';
import { dxfRendered } from '../state/events';
import { ownFrame, sharedFrame } from '../state/frame';
import { syncLayerSetsFromParsers } from '../state/layers';
import { DXFState, drawingIn, drawingName, hasDrawingPair, loadedDrawings } from '../state/state';
import { NativeDXFDocProxy, proxyIn } from './doc-proxy';
import { SheetComparison } from './sheet-comparison';

const SLOW_ENTITY_COUNT = 10_000;

/** Renders that have yet to look at the drawings. */
let awaited = 0;

/** Whoever finds the sheet outdated then need not draw it. */
export const isRenderAwaited = (): boolean => awaited > 0;

function layersNotDrawn(): Set<string> {
  const rows = syncLayerSetsFromParsers();
  const { comparedLayers, hiddenLayers, frozenLayers, lockedLayers, ignoreLockedLayers } = DXFState;
  const notChosen = rows.map(({ name }) => name).filter((name) => comparedLayers.size > 0 && !comparedLayers.has(name));
  return new Set([...hiddenLayers, ...frozenLayers, ...(ignoreLockedLayers ? lockedLayers : []), ...notChosen]);
}

function suitModeToBackground(): void {
  const [unsuited, suited] = isLightBackground(DXFState.background) ? ['over', 'paper'] : ['paper', 'over'];
  if (compareMode() === unsuited) setCompareMode(suited);
}

function makeProxies(): NativeDXFDocProxy[] {
  const [first, second] = loadedDrawings();
  const effectiveHidden = layersNotDrawn();
  const frame = second ? sharedFrame(first, second, DXFState.alignmentMode) : ownFrame(first);
  DXFState.keptDiff = null;
  const comparison = second ? new SheetComparison(first, second) : null;
  DXFState.keptDiff = comparison?.withMarks() ?? null;
  DXFState.lastRenderMeta = { ...frame, effectiveHidden };
  return SLOTS.flatMap((slot) => {
    const drawing = drawingIn(slot);
    return drawing
      ? new NativeDXFDocProxy(slot, drawing, frame[`sharedBounds${slot}`], effectiveHidden, comparison)
      : [];
  });
}

function install(proxies: readonly NativeDXFDocProxy[]): Promise<void> {
  const isKept = ({ slot, dxfParser }: NativeDXFDocProxy): boolean => proxyIn(slot)?.dxfParser === dxfParser;
  const dropped = SLOTS.filter((slot) => proxyIn(slot) && !drawingIn(slot));
  const contents: SlotContents = {};
  for (const slot of dropped) contents[slot] = null;
  for (const proxy of proxies) contents[proxy.slot] = { document: proxy, name: drawingName(proxy.slot) };
  const redrawn = dropped.length === 0 && proxies.every(isKept);
  return loadDrawings(contents, { redrawn, kept: proxies.filter(isKept).map(({ slot }) => slot) });
}

async function prepare(): Promise<void> {
  // A font that arrived between the two drawings would make their symbols differ.
  await loadSymbolFonts();
  const entityCount = loadedDrawings().reduce((count, { entities }) => count + entities.length, 0);
  if (entityCount > SLOW_ENTITY_COUNT) qvProgress(hasDrawingPair() ? 'Comparing DXF entities' : 'Rendering DXF', 0.55);
  // The veil gets its chance to show before a long comparison takes the thread.
  await yieldToEventLoop();
}

async function render(): Promise<void> {
  awaited++;
  await prepare().finally(() => awaited--);
  if (loadedDrawings().length === 0) return;
  const proxies = makeProxies();
  DXFState._isActiveDXFSession = true;
  const installed = install(proxies);
  suitModeToBackground();
  await installed;
  scaleChanged.emit();
  dxfRendered.emit();
}

/** Compares and shows the drawings, and fails when that fails. */
export const renderDXFSheet = (): Promise<void> => tracked(whileBusy(render));

/** Compares and shows the drawings. Answers false after a failure, which it has reported. */
export async function reRenderActiveDXFLayers(): Promise<boolean> {
  try {
    await renderDXFSheet();
    return true;
  } catch (error) {
    showToast(`DXF Render error: ${messageOf(error)}`);
    return false;
  }
}
