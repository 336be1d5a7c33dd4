import type { NamedBytes, SaveFileRequest } from '#bridge/native';
import { isCancellation, messageOf } from '#core/errors';
import { baseName } from '#core/file-names';
import type { Slot } from '#core/slots';
import { encodeUtf8 } from '#core/text';
import { buildZipArchive } from '#core/zip/write';
import { CMP, describeExclusions, hasDocument, hasNativeDXF, sheetImage } from '#features/compare';
import { DXFState, type ExportedDXF, notSavedNotice, revisedPageAsDXF, writeDrawing } from '#features/dxf-workbench';
import { hasRedactions, QV_MEASURE } from '#features/markup';
import { native } from '#platform/native';
import { whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { unitSystem } from '#ui/unit-system';
import { tallyCsvBytes } from '../markups/tally-csv';
import { buildAuditReport, unsignedNotice } from './audit-report';
import { buildDefectsCSVBytes } from './defect-csv';
import { describeOpenReview } from './disposition';
import { withPicturedPage } from './pictured-page';
import { reviewedPages } from './review-snapshot';

const FAILED = 'QA Package export failed: ';
const WARNING_DURATION_MS = 9000;

/** A member that could not be made leaves the package worth having, as long as its absence is told. */
interface OptionalMember {
  title: string;
  ending: string;
  /** The file whose content it is, where it could be taken for that of Rev A. */
  source?: string;
  /** A caveat says what the member lacks of its source. */
  make(): Promise<{ bytes: Uint8Array; caveat?: string }>;
}

export interface QAPackage extends SaveFileRequest {
  /** The names of the members, in order. */
  files: string[];
  /** Each missing member, with the reason. */
  leftOut: string[];
  /** Each member that is there but not whole, with what it lacks. */
  caveats: string[];
  /** Follows the name of the package where its report approves nothing. */
  openReview: string;
}

/** Letters of every script stay, or the packages of drawings with Greek or Chinese names would be called alike. */
const packageBaseName = (source: string): string =>
  (source || 'Engineering_Review').replace(/\.[^.]+$/, '').replace(/[^\p{L}\p{M}\p{N}_-]/gu, '_');

const revisedSlot = (): Slot => (CMP.B?.isNativeDXF && DXFState.parsedB ? 'B' : 'A');

async function drawingAsDXF(): Promise<ExportedDXF> {
  if (hasRedactions()) throw new Error('it would show what is redacted');
  const drawing = DXFState[`parsed${revisedSlot()}`];
  if (!drawing) throw new Error('the drawing is no longer open');
  return { text: writeDrawing(drawing), caveat: notSavedNotice(drawing) };
}

function dxfMember(): OptionalMember {
  const isNative = hasNativeDXF();
  const make = async () => {
    const { text, caveat } = await (isNative
      ? drawingAsDXF()
      : revisedPageAsDXF(unitSystem() === 'metric' ? 'mm' : 'mils'));
    return { bytes: encodeUtf8(text), caveat };
  };
  const naming = isNative ? { ending: 'Modified.dxf', source: CMP.names[revisedSlot()] } : { ending: 'Tavricks.dxf' };
  return { title: 'the DXF drawing', ...naming, make };
}

async function gather(source: string, mark?: string): Promise<QAPackage> {
  const pages = await reviewedPages();
  // Some programs that unpack an archive garble other letters.
  const memberName = (ending: string, file = source): string =>
    `${packageBaseName(file).replace(/[^\w-]/g, '_')}_${ending}`;
  const leftOut: string[] = [];
  const caveats: string[] = [];
  const member = (ending: string, bytes: Uint8Array): NamedBytes[] => [{ name: memberName(ending), bytes }];
  const attempt = async ({ title, ending, source: file, make }: OptionalMember): Promise<NamedBytes[]> => {
    try {
      const { bytes, caveat } = await make();
      const name = memberName(ending, file);
      if (caveat) caveats.push(`${name} is incomplete. ${caveat}`);
      return [{ name, bytes }];
    } catch (error) {
      leftOut.push(`${title} (${messageOf(error)})`);
      return [];
    }
  };

  // All are begun in one turn, so that they show the same review.
  const parts = await Promise.all([
    attempt({
      title: 'the audit report',
      ending: 'Executive_Audit_Report.pdf',
      make: async () => ({ bytes: await buildAuditReport(pages) }),
    }),
    member('Defect_Schedule.csv', buildDefectsCSVBytes()),
    QV_MEASURE.tally.items.length > 0 ? member('BOM_Tally_Schedule.csv', tallyCsvBytes()) : [],
    withPicturedPage(pages, async (page) => {
      const { bytes } = await sheetImage(page, { markers: true });
      return member(`Comparison_Tavrick_Page${page.n}.png`, bytes);
    }),
    hasDocument() ? attempt(dxfMember()) : [],
  ]);
  const members = parts.flatMap((part) => part ?? []);
  return {
    name: `${packageBaseName(source)}_QA_Package.zip`,
    bytes: buildZipArchive(members, mark),
    mark,
    filters: [{ name: 'QA Handover ZIP Package (.zip)', extensions: ['zip'] }],
    files: members.map(({ name }) => name),
    leftOut,
    caveats,
    openReview: describeOpenReview(pages, describeExclusions()),
  };
}

/** Named after Rev A, unless after the file that it came from. */
export const buildQAPackage = (source = CMP.names.A, mark?: string): Promise<QAPackage> =>
  whileBusy(() => gather(source, mark));

function announce({ files, leftOut, caveats, openReview }: QAPackage, path: string): void {
  const notice = `Exported QA Package (${files.length} deliverables bundled in ${baseName(path)})${openReview}.`;
  const missing = leftOut.length > 0 ? [`Left out: ${leftOut.join('; ')}.`] : [];
  const warnings = [...missing, ...caveats, unsignedNotice()].filter(Boolean);
  if (warnings.length === 0) showToast(notice);
  else showToast([notice, ...warnings].join(' '), WARNING_DURATION_MS);
}

/** Answers the archive and the names in it, or nothing after a failure, which it has reported. */
export async function exportQAPackageZip(): Promise<{ zipBytes: Uint8Array; files: string[] } | undefined> {
  showToast('Bundling 1-Click QA Handover Package (.zip)...');
  try {
    const bundle = await buildQAPackage();
    const { name, bytes, filters, files } = bundle;
    const path = await native.saveFile({ name, bytes, filters });
    if (path) announce(bundle, path);
    return { zipBytes: bytes, files };
  } catch (error) {
    if (!isCancellation(error)) showToast(`${FAILED}${messageOf(error)}`, WARNING_DURATION_MS);
    return undefined;
  }
}
