/** Handing the drawings to the other two views. */

import { messageOf } from '#core/errors';
import { createQueue } from '#core/queue';
import { type DXFParser, drawnPointsPerInch } from '#engines/dxf';
import {
  DXFState,
  hasDrawingPair,
  latestEditOf,
  redactionCaveat,
  reRenderActiveDXFLayers,
  showDXFPreCompareModal,
} from '#features/dxf-workbench';
import { isOpenInStudio, markNotInFile, openDocument, type StudioDocument } from '#features/pdf-studio';
import { whileBusy } from '#ui/progress';
import { loadSymbolFonts } from '#ui/symbol-fonts';
import { showToastWithCaveat } from '#ui/toast';
import { setView } from '#ui/views';
import { ensureActiveParser, getActiveParser } from '../document/active-drawing';
import { announce } from '../document/command-log';
import { finishOpenPart } from '../tools/dispatch';
import { activeFileName, pdfName } from './names';

const PAPER_LOOK = { background: '#ffffff', showGrid: false };

const layersLeftOut = (): Set<string> => new Set([...DXFState.hiddenLayers, ...DXFState.frozenLayers]);

async function convert(drawing: DXFParser): Promise<{ bytes: Uint8Array; calPtsPerInch: number }> {
  await loadSymbolFonts();
  const hiddenLayers = layersLeftOut();
  drawing.recomputeBoundsAndCounts({ keepBoxes: true });
  const calPtsPerInch = drawnPointsPerInch(drawing);
  return { bytes: await whileBusy(() => drawing.toVectorPDFBytes({ ...PAPER_LOOK, hiddenLayers })), calPtsPerInch };
}

/** What PDF Studio was given last of each drawing. The next one takes its place, so that no outdated copy stays behind. */
const copies = new WeakMap<DXFParser, { document: StudioDocument; version: string }>();

/** Another one whenever the drawing would give another PDF. */
const versionOf = (drawing: DXFParser): string =>
  JSON.stringify([latestEditOf(drawing), [...layersLeftOut()].filter((name) => drawing.layers.has(name))]);

/** A second press, as of a double click, finds the copy of the first. */
const inTurn = createQueue();

/** `show` runs once there is a PDF to open. After a failure the copy in PDF Studio still counts as stale. */
async function openAsPDF(drawing: DXFParser, show?: () => void): Promise<boolean> {
  const [name, version] = [pdfName(), versionOf(drawing)];
  // Cleared first, so that entering PDF Studio meanwhile does not send the drawing a second time.
  DXFState._pdfDirty = false;
  try {
    const { bytes, calPtsPerInch } = await convert(drawing);
    show?.();
    // The drawing keeps these bytes for the next time.
    const updates = copies.get(drawing)?.document;
    const document = await openDocument({ bytes: bytes.slice(), name, updates, calPtsPerInch });
    if (!document?.bytes) throw new Error(`${name} could not be opened.`);
    copies.set(drawing, { document, version });
    markNotInFile(document.bytes);
    DXFState._loadedInPdfStudio = true;
    return true;
  } catch (error) {
    DXFState._pdfDirty = true;
    announce(`Could not convert DXF to PDF Studio: ${messageOf(error)}`);
    return false;
  }
}

export async function sendDXFToPDFStudio(): Promise<void> {
  const drawing = ensureActiveParser();
  if (!drawing) return;
  finishOpenPart();
  const name = activeFileName();
  if (await inTurn(() => openAsPDF(drawing, () => setView('edit')))) {
    showToastWithCaveat(`Opened ${name} as Vector PDF in PDF Studio.`, redactionCaveat());
  }
}

/** Brings the copy in PDF Studio up to date when this very drawing was handed over and has changed since. */
export async function syncToPDFStudioIfNeeded(): Promise<boolean> {
  const drawing = DXFState._pdfDirty ? getActiveParser() : null;
  const copy = drawing && copies.get(drawing);
  const isOutdated = copy && isOpenInStudio(copy.document) && copy.version !== versionOf(drawing);
  return isOutdated ? openAsPDF(drawing) : false;
}

export async function syncAndSendToCompare(): Promise<void> {
  finishOpenPart();
  setView('compare');
  if ((await reRenderActiveDXFLayers()) && hasDrawingPair()) showDXFPreCompareModal();
}
