/*
 * Gives the edit view its keyboard actions on records: copy, paste, finishing a polygon and
 * nudging. One listener on the window first decides whether the key press belongs to the page,
 * then looks up an action, and only a found action suppresses the browser's default.
 */
import { isEditable, keyOf } from '#ui/keys';
import { isModalOpen } from '#ui/modal';
import { currentView } from '#ui/views';
import { annClipboard, copySelectedAnn, nudgeSelection, pasteAnn } from '../annotations/actions';
import { currentDocument } from '../document/state';
import { selInfo } from '../text/selection/selection';
import { finishPolygonTool } from './polygon';
import { toolState } from './state';

/**
 * Unit steps with y growing downwards, so ArrowUp is negative.
 */
const NUDGES: Readonly<Record<string, [dx: number, dy: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** In points. */
const LONG_NUDGE = 10;

/** What the key does to the records just now, if anything. */
function actionFor(event: KeyboardEvent): (() => void) | undefined {
  const { sel } = currentDocument();
  const { tool, polyPts } = toolState();
  const key = keyOf(event);
  // Selected page text has precedence: no action is returned then, and the browser's own copy goes
  // ahead.
  if (key === 'ctrl+c' && sel && !selInfo()) return copySelectedAnn;
  if (key === 'ctrl+v' && annClipboard()) return pasteAnn;
  if (key === 'enter' && (tool === 'poly' || tool === 'area') && polyPts.length >= 2) return finishPolygonTool;
  // An own-property check, so that only the four arrow names pass.
  if (!sel || !Object.hasOwn(NUDGES, event.key)) return undefined;
  const [dx, dy] = NUDGES[event.key];
  // Shift with ArrowLeft gives -10, 0; without Shift it is -1, 0.
  const step = event.shiftKey ? LONG_NUDGE : 1;
  // The repeat flag lets `nudgeSelection` tell a held key from a fresh press.
  return () => nudgeSelection(dx * step, dy * step, event.repeat);
}

export function initAnnotationKeys(): void {
  addEventListener('keydown', (event) => {
    // Keys typed into a field or an open modal keep their usual meaning.
    const isOurs = currentView() === 'edit' && currentDocument().doc && !isModalOpen() && !isEditable(event.target);
    const action = isOurs && !event.defaultPrevented ? actionFor(event) : undefined;
    if (!action) return;
    event.preventDefault();
    action();
  });
}
