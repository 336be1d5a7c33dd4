/** A PDF's layers that are off on screen still belong to the drawing: a reader can turn them on, and they may print. */
import type { PDFDocumentProxy } from 'pdfjs-dist';
import type { HiddenLayers, LayerView } from './document';

type LayerStates = Awaited<ReturnType<PDFDocumentProxy['getOptionalContentConfig']>>;

/** How the renderer says which layers a piece of content depends on: one, a list, or a formula over them. */
interface Membership {
  id?: string;
  ids?: string[];
  expression?: unknown[] | null;
}

function nameOf({ id, ids = [], expression }: Membership, states: LayerStates): string {
  const terms = [id, ...ids, ...(expression ?? []).flat(Infinity)];
  return terms.flatMap((term) => states.getGroup(term)?.name ?? []).join(', ');
}

async function printedStates(pdf: PDFDocumentProxy): Promise<LayerStates> {
  const states = await pdf.getOptionalContentConfig({ intent: 'print' });
  // The renderer would not print a layer that starts switched off, whatever the layer asks for.
  for (const [id, { usage }] of states) if (usage.print?.printState === 'ON') states.setVisibility(id, true, false);
  return states;
}

/** The layers' states for one render. Whatever content the render asks about and the screen hides is noted in `met`. */
export async function layerStates(
  pdf: PDFDocumentProxy,
  view: LayerView | undefined,
  met: HiddenLayers,
): Promise<LayerStates> {
  const states = await pdf.getOptionalContentConfig();
  if ([...states].length === 0) return states;
  const printed = await printedStates(pdf);
  const isOnScreen = states.isVisible.bind(states);
  states.isVisible = (membership: Membership | null): boolean => {
    if (!membership) return true;
    const [shows, prints, name] = [isOnScreen(membership), printed.isVisible(membership), nameOf(membership, states)];
    if (!shows && !met.names.includes(name)) met.names.push(name);
    met.printsOtherwise ||= shows !== prints;
    return view === 'printed' ? prints : shows || view?.includes(name) === true;
  };
  return states;
}
