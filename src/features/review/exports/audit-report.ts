/*
 * Makes the audit report as a PDF and saves it, or hands its bytes to a caller who asks for them.
 * `generateExecutiveAuditReport` gathers the reviewed pages, `buildAuditReport` turns them and the
 * comparison's settings into plain data, and the writer, loaded on demand, draws from that data.
 * The picture and the fingerprint are made alongside; the picture may fail without costing the
 * report, the fingerprint may not.
 */
import { joinBytes } from '#core/collections';
import { isCancellation, messageOf } from '#core/errors';
import type { Rect } from '#core/geometry';
import { SLOTS } from '#core/slots';
import { counted, encodeUtf8 } from '#core/text';
import { computeDocumentSHA256, SANS_FONT } from '#engines/measure';
import { ignoredAreas, paneOffsets } from '#engines/raster';
import { CAMState, comparedText } from '#features/cam-workbench';
import {
  CMP,
  compareParams,
  describeAlignment,
  describeCalibration,
  describeCoarseness,
  describeComparedFiles,
  describeExclusions,
  describePageCounts,
  describeSessionSettings,
  formatRegionBox,
  lowestDpi,
  type PageAnalysis,
  type SlotPreview,
  sheetImage,
  shownNudge,
  shownSkew,
} from '#features/compare';
import { pageFingerprint } from '#features/markup';
import { safeGet } from '#platform/storage';
import { whileBusy } from '#ui/progress';
import { saveFile } from '#ui/save-file';
import { showToast } from '#ui/toast';
import { unitSystem } from '#ui/unit-system';
import type { DefectRecord } from '../checklist/record';
import type { AuditContent } from './audit/content';
import { describeOpenReview, type ReviewedPage } from './disposition';
import { withPicturedPage } from './pictured-page';
import { reviewedPages } from './review-snapshot';
import { describeMarkups } from './sheet-markups';

const PICTURE = { within: { width: 1800, height: 1100 }, jpegQuality: 0.92 };
/**
 * The margin and the least width are pixels of the finished picture, while `width` is in pixels of
 * the sheet and is scaled with it.
 */
const OUTLINE = { margin: 2, leastWidth: 2, width: 2.5 };
const DEFECT_STROKE = { strokeStyle: '#ff2222', dash: [] };
const IGNORED_STROKE = { strokeStyle: '#64748b', dash: [12, 8] };
const NUMBERS = { most: 200, rise: 5, font: `bold 20px ${SANS_FONT}` };
const FAILED = 'Audit Report error: ';
/**
 * Printed as the reviewer when no author is stored. `unsignedNotice` looks at the same key, so
 * notice and signature agree.
 */
const UNNAMED = 'Lead Review Engineer';
const NOT_OPEN = '(none open)';

function outline(
  context: CanvasRenderingContext2D,
  scale: number,
  boxes: readonly Rect[],
  stroke: { strokeStyle: string; dash: number[] },
): void {
  const { margin, leastWidth, width } = OUTLINE;
  context.strokeStyle = stroke.strokeStyle;
  // The dash pattern stays on the context until it is set again, so each call sets its own; an
  // empty list gives a solid line.
  context.setLineDash(stroke.dash);
  // At a scale of 0.5 the width 2.5 rounds to 1 and is raised to 2, so outlines stay visible on a
  // much reduced sheet. At a scale of 2 it is 5.
  context.lineWidth = Math.max(leastWidth, Math.round(width * scale));
  for (const { x, y, w, h } of boxes) {
    // The margin is added after scaling and so looks the same at any size: x 100 and w 50 at a
    // scale of 0.5 are stroked from 48 over a width of 29.
    context.strokeRect(x * scale - margin, y * scale - margin, w * scale + 2 * margin, h * scale + 2 * margin);
  }
}

/** The numbers by which the table names the boxes. */
function numberBoxes(context: CanvasRenderingContext2D, scale: number, defects: readonly DefectRecord[]): void {
  // All or none: with 201 records not one number is drawn, as a partial set would leave boxes that
  // look unlisted.
  if (defects.length > NUMBERS.most) return;
  context.font = NUMBERS.font;
  context.fillStyle = DEFECT_STROKE.strokeStyle;
  for (const { id, x, y } of defects) {
    context.fillText(String(id), x * scale - OUTLINE.margin, y * scale - NUMBERS.rise);
  }
}

async function pictureOf(
  page: PageAnalysis | SlotPreview,
  pages: readonly ReviewedPage[],
): Promise<AuditContent['picture']> {
  // A page without a review gets an empty list, and so a picture without defect outlines.
  const defects = pages.find(({ n }) => n === page.n)?.defects ?? [];
  const finish = (context: CanvasRenderingContext2D, scale: number): void => {
    // A preview is laid out by its own slot, an analysed page by the current mode. Where several
    // panes stand side by side, the same outlines are drawn in each.
    for (const offset of paneOffsets('image' in page ? page.slot : CMP.mode, page.W)) {
      context.save();
      // The offset is in sheet pixels and is scaled like the boxes. Saving and restoring around it
      // keeps one pane's shift from adding to the next.
      context.translate(offset * scale, 0);
      outline(context, scale, ignoredAreas(CMP.ignore, page.n, page.dpi), IGNORED_STROKE);
      outline(context, scale, defects, DEFECT_STROKE);
      numberBoxes(context, scale, defects);
      context.restore();
    }
  };
  return { ...(await sheetImage(page, { ...PICTURE, target: 'report', finish })), page: page.n };
}

/** Over the files of both, Rev A first, as the signature is for what lies between them. With a DXF it is over the picture. */
async function fingerprintOfFiles(): Promise<string> {
  // A slot without raw bytes contributes its compared text instead, encoded as UTF-8.
  const files = SLOTS.map((slot) => CMP.rawBytes[slot] ?? encodeUtf8(comparedText(slot)));
  // A slot that is open but yields no bytes would be missing from the hash unnoticed, so the
  // fingerprint of the page is used instead. A slot that is not open does not count against the
  // whole.
  const isWhole = SLOTS.every((slot, index) => !CMP[slot] || files[index].length > 0);
  const bytes = joinBytes(files);
  return isWhole && bytes.length > 0 ? computeDocumentSHA256(bytes) : (await pageFingerprint()) || 'none';
}

/**
 * The region of the latest scan comes first; the record's own box serves when the page has no scan
 * or the scan has no region at that index.
 */
const locationOf = (defect: DefectRecord): string =>
  formatRegionBox(CMP.scans.get(defect.page)?.regions[defect.regionIndex] ?? defect);

const describeHiddenNotes = ({ n, hiddenNotes = 0 }: ReviewedPage): string[] =>
  hiddenNotes > 0 ? [`Page ${n}: the present settings hide ${counted(hiddenNotes, 'note')}.`] : [];

/**
 * The facts are collected before the first await, so names, settings and alerts all belong to one
 * moment, even if they change while the picture is drawn.
 */
export async function buildAuditReport(pages: readonly ReviewedPage[]): Promise<Uint8Array> {
  const { dpi, tol, minpx, edge } = compareParams;
  const { dx, dy } = shownNudge();
  const facts = {
    version: PRODUCT_VERSION,
    names: { A: CMP.names.A || NOT_OPEN, B: CMP.names.B || NOT_OPEN },
    madeAt: new Date(),
    reviewer: safeGet('author') || UNNAMED,
    isMetric: unitSystem() === 'metric',
    ipcClass: CAMState.ipcClass,
    parameters: { dpi, lowestDpi: lowestDpi(), tol, minpx, edge, dx, dy, skew: shownSkew() },
    conditions: [
      ...(describeCoarseness() ? [describeCoarseness()] : []),
      ...describePageCounts(),
      ...describeSessionSettings(),
      ...describeAlignment(),
      ...describeCalibration(),
      ...pages.flatMap(describeHiddenNotes),
    ],
    files: SLOTS.flatMap((slot) => {
      // An empty array vanishes in `flatMap`, so a revision without listed files gets no line.
      const files = describeComparedFiles(slot);
      return files.length > 0 ? `Rev ${slot} (${files.length}): ${files.join(', ')}` : [];
    }),
    exclusions: describeExclusions(),
    markups: pages.flatMap(({ n }) => describeMarkups(n)),
    alerts: [...CAMState.lastDFMViolations],
    pages: pages.map((page) => ({
      ...page,
      defects: page.defects.map((defect) => ({ ...defect, location: locationOf(defect) })),
    })),
  };
  // The three run together. Only the picture has its own catch; a failure of the fingerprint or of
  // loading the writer rejects the whole report.
  const [picture, fingerprint, { writeAuditReport }] = await Promise.all([
    // The table and the sign-off are worth having without the picture.
    withPicturedPage(pages, (page) => pictureOf(page, pages)).catch(() => undefined),
    fingerprintOfFiles(),
    import('./audit/write'),
  ]);
  return writeAuditReport({ ...facts, picture, fingerprint });
}

/** For whoever is about to send a report that bears nobody's name. */
export const unsignedNotice = (): string =>
  safeGet('author') ? '' : `The report is signed "${UNNAMED}". Your own name can be set under Settings.`;

/** Answers the report, or nothing when it could not be made. */
export async function generateExecutiveAuditReport(returnBytesOnly = false): Promise<Uint8Array | undefined> {
  showToast('Generating Multi-Page Executive Audit Report PDF...');
  try {
    // The busy state covers the review and the drawing, and has ended before the file is saved.
    const { pages, bytes } = await whileBusy(async () => {
      const reviewed = await reviewedPages();
      return { pages: reviewed, bytes: await buildAuditReport(reviewed) };
    });
    // The caller deals with the bytes, so no file is saved and no unsigned notice is given.
    if (returnBytesOnly) return bytes;
    await saveFile(
      {
        name: 'Executive_Audit_Report.pdf',
        bytes,
        filters: [{ name: 'PDF Document', extensions: ['pdf'] }],
      },
      {
        // The message also carries what is still open in the review, taken from the same pages
        // that went into the report.
        saved: (path) => `Executive Audit Report saved: ${path}${describeOpenReview(pages, describeExclusions())}`,
        caveat: unsignedNotice(),
        failed: FAILED,
      },
    );
    return bytes;
  } catch (error) {
    // Silent for a caller who wanted bytes, who learns of the failure from the undefined result,
    // and silent when the user cancelled.
    if (!returnBytesOnly && !isCancellation(error)) showToast(`${FAILED}${messageOf(error)}`);
    return undefined;
  }
}
