/** A comparison that nobody watches: it asks nothing, and whatever goes wrong stops it. */

import type { NativeFile } from '#bridge/native';
import { isCadOrCamName, isDxfName, isSessionName } from '#core/file-kinds';
import { encodeUtf8 } from '#core/text';
import { computeDocumentSHA256 } from '#engines/measure';
import { compareCAMPair } from '#features/cam-workbench';
import { compareEveryPage, compareLoadPair, comparisonSettled, show } from '#features/compare';
import { compareDXFPair } from '#features/dxf-workbench';
import { hasPdfSignature } from '#platform/image-pdf';
import { native } from '#platform/native';
import { withoutPasswordPrompt } from '#platform/pdf-renderer';
import { buildQAPackage } from './exports/qa-package';

type Kind = 'document' | 'dxf' | 'cam';

const KIND_NAMES: Record<Kind, string> = { document: 'a PDF or image', dxf: 'a DXF drawing', cam: 'CAM data' };

async function loadDocuments(revA: NativeFile, revB: NativeFile): Promise<void> {
  await withoutPasswordPrompt(() => compareLoadPair(revA, revB));
  const { loadErrors } = await comparisonSettled();
  if (loadErrors.length > 0) throw new Error(loadErrors.join(' '));
}

const LOADERS: Record<Kind, (revA: NativeFile, revB: NativeFile) => Promise<unknown>> = {
  document: loadDocuments,
  dxf: compareDXFPair,
  cam: compareCAMPair,
};

function kindOf({ name, bytes }: NativeFile): Kind {
  if (isSessionName(name)) throw new Error(`${name} is a review session, not a drawing.`);
  if (hasPdfSignature(bytes) || !isCadOrCamName(name)) return 'document';
  return isDxfName(name) ? 'dxf' : 'cam';
}

async function comparePair(revA: NativeFile, revB: NativeFile): Promise<void> {
  const [kindA, kindB] = [kindOf(revA), kindOf(revB)];
  if (kindA !== kindB) {
    throw new Error(
      `${revA.name} is ${KIND_NAMES[kindA]} and ${revB.name} is ${KIND_NAMES[kindB]}: they cannot be compared.`,
    );
  }
  await LOADERS[kindA](revA, revB);
  if (!(await comparisonSettled()).paired) throw new Error(`${revA.name} and ${revB.name} could not both be opened.`);

  const pages = await compareEveryPage();
  const failures = pages.flatMap(({ n, problem }) =>
    problem === null ? [] : `Page ${n} could not be compared whole: ${problem}`,
  );
  if (failures.length > 0) throw new Error(failures.join('\n'));
  // The schedule and the image are of the page on screen, which should not be one without differences.
  await show(pages.find(({ regions }) => regions.length > 0)?.n ?? 1);
}

/** By it, another run of the same two files knows the package as its own. It tells nobody in which folders they lie. */
const markOf = async (...files: NativeFile[]): Promise<string> =>
  `Comparison ${await computeDocumentSHA256(encodeUtf8(files.map(({ path }) => path).join('\n')).slice())}`;

/** Answers where the package was written. */
export async function runBatch(revA: NativeFile, revB: NativeFile): Promise<string> {
  await comparePair(revA, revB);
  // An archive of one layer goes by that in Compare, and the packages of such boards could replace each other.
  const { name, bytes, filters, leftOut, mark } = await buildQAPackage(revA.name, await markOf(revA, revB));
  if (leftOut.length > 0) throw new Error(`The package would lack ${leftOut.join(' and ')}.`);
  const path = await native.saveFile({ name, bytes, filters, mark });
  if (path === null) throw new Error('Saving the package was cancelled.');
  return path;
}
