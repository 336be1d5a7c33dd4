import { createEvent } from '#core/events';
import { lazy } from '#core/lazy';
import { createSidePanel, type SidePanel } from '#ui/side-panel';

const START_WIDTH = 356;

export type ComparePaneId = 'diffs' | 'cam' | 'vis' | 'text' | 'markups';

const panes = new Map<ComparePaneId, HTMLElement>();

export const compareSidePanel: () => SidePanel = lazy(() =>
  createSidePanel(0, 'odock-dock-right', {
    startWidth: START_WIDTH,
    reopenTitle: 'Reopen Differences / CAM Sidebar (] or Ctrl+B)',
  }),
);

/** Hands a pane's content to the docks. It must be a render root of its own, as they move it about. */
export function addComparePane(id: ComparePaneId, content: HTMLElement): void {
  content.classList.add('compare-pane');
  panes.set(id, content);
}

export const comparePane = (id: ComparePaneId): HTMLElement | undefined => panes.get(id);

/** A pane has something to show: the docks bring it to view, wherever it sits. */
export const paneWanted = createEvent<ComparePaneId>();

export const activateComparePane = (id: ComparePaneId): void => paneWanted.emit(id);
