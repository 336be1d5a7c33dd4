/*
 * Runs a comparison of the two CAM stacks from start to finish: it plans and draws the sheets,
 * puts them into the Compare slots, then counts the differences, runs the design rule checks and
 * announces the result. The work before the sheets are shown belongs to a run that the user can
 * cancel, while the counting and checking go on quietly behind the visible page and are called off
 * with it. A hold on the stacks spans the time until the pages have arrived. The entry points
 * differ in how they treat failure: those for the view turn it into a toast, and the one that
 * compares two given files throws.
 */
import type { NativeFile } from '#bridge/native';
import { isCancellation, messageOf } from '#core/errors';
import { SLOTS, type Slot } from '#core/slots';
import { alertCount, sharedName } from '#engines/cam';
import { CMP, hasPair, pageCount, startPainters, tracked } from '#features/compare';
import { unlessCancelled, whileBusy } from '#ui/progress';
import { showToast } from '#ui/toast';
import { setUnitSystem } from '#ui/unit-system';
import { alertsAreCurrent, checkPairs, forgetAlerts, recordAlerts } from '../dfm/checks';
import { stageUploadedCAMFiles } from '../intake/staging';
import { headerUnits, suggestedUnitSystem } from '../setup/header-units';
import { redrawPicture, showLooseLayers, stagedPicture } from '../sheets/loose-layers';
import { boardsLieApart, differs } from '../sheets/page-regions';
import { drawSheets, presentSheets, type SlotFiles, type SlotTitle } from '../sheets/present';
import { endCAMSession } from '../sheets/session';
import { areShown, inexactLayers, shownSheets } from '../sheets/sheets';
import {
  activePair,
  archiveOf,
  enabledLayers,
  hasLooseLayer,
  hasStacks,
  layersIn,
  pathOf,
  setAside,
  stackOf,
} from '../state/layers';
import { describeUnreadable } from '../state/readability';
import { type CAMLayerCompareStat, CAMState, perSlot } from '../state/state';
import { planStackCompare, type StackPlan } from './plan';
import { beginRun, callOffRuns, holdStacks, joinRun, type Run } from './run';

const NO_LAYERS = 'No enabled CAM layers to compare. Open Gerber / Drill files first.';
const LYING_APART = 'The boards lie apart in their files: Auto-Align lays Rev B on Rev A.';
const LONG_NOTICE_MS = 7000;
/** A larger stack keeps only the active pair parsed once it is drawn. */
const MAX_PARSED_PAIRS = 24;

interface RunOptions {
  /** Only the look has changed: the alerts of a scan and the alignment stay. */
  redraw?: boolean;
  /** Leaves the notice to the caller. */
  quiet?: boolean;
}

/**
 * Answers nothing for a revision without enabled layers. A lone layer lends its own name, several
 * take that of the first archive, and otherwise the shared name is used with the enabled count:
 * three loose files sharing "ctrl", two of them enabled, give "ctrl (2 Layers).gbr".
 */
function titleOf(slot: Slot): SlotTitle | undefined {
  const [stack, count] = [stackOf(slot), enabledLayers(slot).length];
  if (count === 0) return undefined;
  const archives = [...new Set(stack.flatMap((layer) => archiveOf(layer) ?? []))];
  const board = sharedName(stack.map(({ name }) => name)) || `Rev${slot}_CAM_Stack`;
  const name = stack.length === 1 ? stack[0].name : (archives[0] ?? `${board} (${count} Layers).gbr`);
  const paths = stack.map(pathOf);
  const pathsBeside = setAside[slot].map(({ path = '' }) => path);
  // Layers from one archive share its path, so the set keeps it once. Files without a path of
  // their own come as empty strings, which the filter drops.
  return { name, path: paths[0], sourcePaths: [...new Set([...paths, ...pathsBeside])].filter(Boolean) };
}

/**
 * Pairs are told apart by identity, so `activePair` has to hand out an object from the same
 * `pairedLayers`.
 */
function releaseInactiveParses(): void {
  const active = activePair();
  for (const pair of CAMState.pairedLayers.filter((other) => other !== active)) {
    for (const layer of SLOTS.flatMap((slot) => layersIn(pair, slot))) layer.parsedGbr = null;
  }
}

async function prepare(): Promise<(StackPlan & { files: SlotFiles; checkRun: Run }) | undefined> {
  startPainters();
  const run = beginRun();
  // Joined before the first wait, so that it shares the signal of `run`. After the planning, a
  // newer run could already have taken over, and the checks would then hang on that one.
  const checkRun = joinRun({ quiet: true });
  const titles = perSlot(titleOf);
  const plan = await planStackCompare(run);
  if (!plan) return undefined;
  return { ...plan, files: drawSheets(plan.sheets, titles), checkRun };
}

function cancelReading(): void {
  callOffRuns();
  showToast('Reading the board was cancelled.');
}

/** A run that is called off ends by itself, before its next layer. */
function prepareUnlessCancelled(): ReturnType<typeof prepare> {
  const preparing = prepare();
  // A rejection leads back to `preparing`, so the caller waits until the work has really ended. It
  // then gets the cancellation thrown by the next step, the original failure, or the finished plan
  // if no step was left to stop it.
  return unlessCancelled(preparing, cancelReading).catch(() => preparing);
}

const unreadableLayers = (): string | null => describeUnreadable(SLOTS.flatMap(enabledLayers));

function announceResult(layerCount: number, differing: number): void {
  const { lastDFMViolations, unitSystem } = CAMState;
  const layers = `${layerCount} CAM Layer(s) in ${unitSystem === 'metric' ? 'IPC Metric (mm)' : 'IPC English (mils/in)'}`;
  const summary = hasPair()
    ? `Compared ${layers}: ${differing} layer(s) with feature diffs, ${alertCount(lastDFMViolations)} DFM violation(s).`
    : `Loaded ${layers}. Upload the second revision to run A↔B comparison.`;
  const problem = [hasPair() && boardsLieApart() && LYING_APART, unreadableLayers(), inexactLayers()]
    .filter(Boolean)
    .join(' ');
  if (problem) showToast(`${summary} ${problem}`, LONG_NOTICE_MS);
  else showToast(summary);
}

async function countDiffering(stats: readonly CAMLayerCompareStat[], run: Run): Promise<number> {
  let count = 0;
  for (const [index, stat] of stats.entries()) {
    await run.step('Comparing features', index, stats.length);
    if (differs(stat)) count++;
  }
  const sheets = shownSheets();
  // Set only once the loop has come to its end, so a count that was called off does not pass for a
  // complete one.
  if (sheets) sheets.isCounted = true;
  // The parses that it goes by may be dropped soon.
  boardsLieApart();
  return count;
}

/**
 * Reads each page of both slots while the parses are still there, and so has to finish before
 * `releaseInactiveParses`. Pages count from 1 but progress from 0, hence `n - 1`.
 */
async function drawEveryPage(run: Run): Promise<void> {
  const count = pageCount();
  for (let n = 1; n <= count; n++) {
    await run.step('Drawing the layers', n - 1, count);
    for (const slot of SLOTS) await (await CMP[slot]?.getPage(n))?.source?.read();
  }
}

async function compareHeldStacks({ redraw, quiet }: RunOptions, release: () => void): Promise<boolean> {
  const prepared = await whileBusy(prepareUnlessCancelled);
  if (!prepared) {
    showToast(NO_LAYERS);
    return false;
  }
  const { sheets, pairs, files, checkRun } = prepared;
  // Asked before `presentSheets` changes what is shown. A redraw whose pages are not those on
  // screen is treated as a new comparison, and its alerts are not kept.
  const onlyRedrawn = redraw && areShown(sheets.pages);
  const keepsAlerts = onlyRedrawn && alertsAreCurrent();
  // The hold ends as soon as the pages have arrived, so other files need not wait for the counting
  // and the checks below.
  const isShown = await presentSheets(sheets, files, () => {
    release();
    if (!keepsAlerts) forgetAlerts();
  });
  if (!isShown) return false;
  // The first differences need not wait for those of other layers, nor for the design rules.
  const differing = hasPair() ? await countDiffering(sheets.stats, checkRun) : 0;
  // With the checks switched off an empty list is recorded. Alerts that are kept are neither
  // checked nor recorded again.
  if (!keepsAlerts) recordAlerts(CAMState.runDFMOnCompare ? await checkPairs(pairs, checkRun) : []);
  // The limit counts pairs, not pages: 24 pairs stay parsed, while 25 are all drawn first and then
  // dropped except for the active one.
  if (sheets.stats.length > MAX_PARSED_PAIRS) {
    await drawEveryPage(checkRun);
    releaseInactiveParses();
  }
  if (!quiet) announceResult(sheets.stats.length, differing);
  return true;
}

/** Answers whether the slots now show the stacks. */
export async function compareStacks(options: RunOptions): Promise<boolean> {
  // Taken before any waiting, so that `stacksReleased` sees it from the start. The release in
  // `finally` covers failure, cancellation and sheets that were not shown; a second call has no
  // effect, as the promise is already settled.
  const release = holdStacks();
  return compareHeldStacks(options, release).finally(release);
}

/**
 * Failures of the work end here, so callers can wait for it without catching. A cancellation
 * passes without a notice.
 */
async function reportingFailure(prefix: string, work: Promise<unknown>): Promise<void> {
  try {
    await tracked(work);
  } catch (error) {
    if (!isCancellation(error)) showToast(`${prefix}: ${messageOf(error)}`, LONG_NOTICE_MS);
  }
}

/** Compares the staged stacks under the confirmed settings, and shows them in the Compare view. */
export const executeConfiguredCAMCompare = (): Promise<void> =>
  reportingFailure('CAM Compare Error', compareStacks({}));

async function redrawOnePage(shown: Promise<boolean>, quiet: boolean): Promise<void> {
  // The wait comes before the look at `quiet`, so a failed drawing still reaches
  // `reportingFailure` in a quiet call.
  if (!(await shown) || quiet) return;
  const { renderMode, mirrorX, invertPolarity } = CAMState;
  const flags = `${mirrorX ? ' [Mirrored]' : ''}${invertPolarity ? ' [Negative LPC]' : ''}`;
  showToast(`Updated CAM View: Mode=${renderMode.toUpperCase()}${flags}`);
}

/** Draws what is loaded again, after a change of how it is read or shown. */
export async function reRenderActiveCAMLayers({ quiet = false } = {}): Promise<void> {
  // The first kind that is present wins: a staged picture, then stacks, then loose layers.
  const picture = stagedPicture();
  if (picture) await reportingFailure('CAM Render error', redrawOnePage(redrawPicture(picture), quiet));
  else if (hasStacks()) await reportingFailure('CAM Compare Error', compareStacks({ redraw: true, quiet }));
  else if (SLOTS.some(hasLooseLayer))
    await reportingFailure('CAM Render error', redrawOnePage(showLooseLayers(), quiet));
  else showToast('Open a Gerber, Drill, or IPC-D-356 file to apply CAM view settings.');
}

/** Compares two layers or archives as the setup dialog would if it were confirmed untouched. Throws on any failure. */
export async function compareCAMPair(revA: NativeFile, revB: NativeFile): Promise<void> {
  const requireReadable = (): void => {
    const problem = unreadableLayers();
    if (problem) throw new Error(problem);
  };
  endCAMSession();
  for (const slot of SLOTS) {
    const file = { A: revA, B: revB }[slot];
    await stageUploadedCAMFiles([file], slot, true);
    if (stackOf(slot).length === 0) throw new Error(`${file.name} holds no CAM data.`);
  }
  requireReadable();
  // Comes after both files are staged, since the suggestion rests on the units in their headers.
  setUnitSystem(suggestedUnitSystem(headerUnits()), true);
  if (!(await tracked(compareStacks({})))) throw new Error('The CAM layers could not be shown.');
  // The layers have been parsed by now, so trouble that shows only in parsing is caught here.
  requireReadable();
}
