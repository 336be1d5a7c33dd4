import { messageOf } from '#core/errors';
import { baseName, withEnding, withoutExtension } from '#core/file-names';
import { encodeUtf8 } from '#core/text';
import { type DXFParser, exportPDFToDXF } from '#engines/dxf';
import { whileBusy } from '#ui/progress';
import { saveFile } from '#ui/save-file';
import { showToast, showToastWithCaveat } from '#ui/toast';
import { currentView } from '#ui/views';
import { DXF_FILTER } from '../intake/load';
import { showsOtherDocuments } from '../sheet/doc-proxy';
import { beginSaving } from '../state/changes';
import { writeDrawing } from '../state/drawing-record';
import { activeDrawing, DXFState, drawingName } from '../state/state';
import { savedDrawingCaveat } from './caveats';
import { comparePage, type ExportedPage, type PageExportChoices, pageToExport } from './page-sources';

const FAILURE = 'DXF Export failed: ';

export interface ExportedDXF {
  text: string;
  /** Says what the text lacks of its source; empty when it is whole. */
  caveat: string;
}

export const exportsNativeDrawing = (): boolean =>
  DXFState._isActiveDXFSession && activeDrawing() !== null && !(currentView() === 'compare' && showsOtherDocuments());

async function saveDXF(
  sourceName: string,
  suffix: string,
  { text, caveat }: ExportedDXF,
  notice: string,
): Promise<string | null> {
  const name = withEnding(withoutExtension(sourceName) || 'Drawing', `_${suffix}.dxf`);
  const path = await saveFile({ name, bytes: encodeUtf8(text), filters: [DXF_FILTER] }, { failed: FAILURE });
  if (path !== null) showToastWithCaveat(`${notice}: ${baseName(path)}`, caveat);
  return path;
}

async function exportDrawing(drawing: DXFParser): Promise<void> {
  const markSaved = beginSaving(drawing);
  const name = drawingName(drawing === DXFState.parsedB ? 'B' : 'A');
  const dxf = { text: writeDrawing(drawing), caveat: savedDrawingCaveat(drawing) };
  const path = await saveDXF(name, 'Modified', dxf, 'Exported DXF drawing');
  if (path !== null) markSaved(path);
}

async function convertPage(source: ExportedPage, choices: PageExportChoices): Promise<ExportedDXF> {
  const unreadable: string[] = [];
  const text = await exportPDFToDXF(source.page, {
    unit: choices.unit,
    scale: choices.scale * source.trueScale,
    includeText: choices.text,
    layers: source.layers,
    pageNumber: source.pageNumber,
    imgWidth: source.imgWidth,
    shownToPage: source.shownToPage,
    diffRegions: choices.differences ? source.diffRegions : [],
    tallyItems: choices.badges ? source.tallyItems : [],
    // What is blacked out stays out, also when the markups are not written.
    ...(choices.markups ? { annotations: source.annotations } : { redactions: source.annotations }),
    onUnreadable: (content) => unreadable.push(content),
  }).finally(source.release);
  return {
    text,
    caveat: unreadable.length > 0 ? `The page's ${unreadable.join(' and ')} could not be read whole.` : '',
  };
}

/** The page that Compare shows, Rev B's where it has one, with everything the review has put on it. */
export async function revisedPageAsDXF(unit: PageExportChoices['unit']): Promise<ExportedDXF> {
  const source = await comparePage(['B', 'A']);
  if (!source) throw new Error('no page is shown');
  return convertPage(source, {
    unit,
    scale: 1,
    differences: true,
    markups: true,
    badges: true,
    text: true,
  });
}

async function exportPage(choices: PageExportChoices): Promise<void> {
  const source = await pageToExport();
  if (!source) return showToast('Please open a PDF or CAD drawing first before exporting DXF.');
  showToast('Extracting vector paths, text, clouds and measurements into DXF...');
  const dxf = await whileBusy(() => convertPage(source, choices));
  await saveDXF(source.documentName, choices.unit, dxf, 'Exported layered DXF');
}

/** Writes the open drawing as edited, or else converts the page on screen. */
export async function exportDXF(choices: PageExportChoices): Promise<void> {
  const drawing = exportsNativeDrawing() ? activeDrawing() : null;
  try {
    await (drawing ? exportDrawing(drawing) : exportPage(choices));
  } catch (error) {
    showToast(`${FAILURE}${messageOf(error)}`);
  }
}
