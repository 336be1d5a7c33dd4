import { createEvent } from '#core/events';
import { lazy } from '#core/lazy';
import { element } from './mount';

export const VIEWS = ['compare', 'edit', 'dxf'] as const;
export type ViewName = (typeof VIEWS)[number];

export const VIEW_TITLES: Record<ViewName, string> = { compare: 'Compare', edit: 'PDF Studio', dxf: 'DXF Studio' };

export const PRODUCT_NAME = 'Orvane Pro';

interface ViewDocument {
  name: string;
  unsaved?: boolean;
}

/** What the user has before them. Each part is compared with `===`. */
export interface Sight {
  /** The same as long as the document is open, whatever becomes of it. */
  documents: readonly unknown[];
  /** All that the user can bring on screen, where that is more than `documents`. */
  open?: readonly unknown[];
}

let shown: ViewName = 'compare';
const documentSources = new Map<ViewName, () => ViewDocument | undefined>();
const sightSources = new Map<ViewName, () => Sight>();

const hosts = lazy(() => {
  const host = (view: ViewName) =>
    element('section', { id: `view-${view}`, className: 'view', hidden: view !== shown });
  return { compare: host('compare'), edit: host('edit'), dxf: host('dxf') };
});

/** Emitted while the old view is still on screen. */
export const viewLeaving = createEvent<ViewName>();
/** Emitted once the view is visible and can be measured, also when it was the one shown already. */
export const viewShown = createEvent<ViewName>();
export const titleChanged = createEvent();

export const currentView = (): ViewName => shown;

/** The element a view's feature fills: a column as large as the window below the top bar. */
export const viewHost = (view: ViewName): HTMLElement => hosts()[view];

export function setView(view: ViewName): void {
  if (view !== shown) viewLeaving.emit(shown);
  shown = view;
  document.body.dataset.view = view;
  for (const name of VIEWS) viewHost(name).hidden = name !== view;
  viewShown.emit(view);
  updateTitle();
}

/** Tells the frame what a view has open, for the window title and the top bar. */
export function describeViewDocument(view: ViewName, source: () => ViewDocument | undefined): void {
  documentSources.set(view, source);
}

/** Tells whether keys still mean the same after a wait. */
export function describeViewSight(view: ViewName, source: () => Sight): void {
  sightSources.set(view, source);
}

export const presentSight = (): Sight => sightSources.get(shown)?.() ?? { documents: [] };

/** The documents of all views, also those behind another tab. */
export const everythingOpen = (): unknown[] =>
  [...sightSources.values()].flatMap((source) => {
    const { documents, open = documents } = source();
    return open;
  });

export const shownDocument = (): ViewDocument | undefined => documentSources.get(shown)?.();

export function updateTitle(): void {
  const open = shownDocument();
  const title = open ? `${open.name}${open.unsaved ? ' *' : ''} - ${PRODUCT_NAME}` : PRODUCT_NAME;
  if (title === document.title) return;
  document.title = title;
  titleChanged.emit();
}
