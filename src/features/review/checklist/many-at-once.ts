/**
 * One status for many differences at once. The reviewer is asked first, for a slip of the hand must approve nothing;
 * scripts are not.
 */
import { counted } from '#core/text';
import { CMP, compareParams, isScannedPage } from '#features/compare';
import { confirmGuarded } from '#ui/dialog/dialog';
import { showToast } from '#ui/toast';
import { isNoise } from './classify';
import { passesFilter } from './filter';
import type { DefectRecord } from './record';
import { DefectState, flagsOffTheSheets, hiddenFlagsOn } from './state';
import { assign, beginStep } from './statuses';

const MOST_NUMBERS = 12;

/** "#2, #5 and #9", or the first few of many. */
function numbersOf(records: readonly DefectRecord[]): string {
  const numbers = records.slice(0, MOST_NUMBERS).map(({ id }) => `#${id}`);
  if (records.length > MOST_NUMBERS) numbers.push(`${records.length - MOST_NUMBERS} more`);
  return new Intl.ListFormat('en-GB').format(numbers);
}

/** An answer holds for the differences that it was given for, so not for a list that was made since. */
async function isAgreed(title: string, text: string, okLabel: string): Promise<boolean> {
  const { defects } = DefectState;
  const isConfirmed = await confirmGuarded(title, text, okLabel);
  if (isConfirmed && DefectState.defects !== defects) showToast('The differences have changed. Please look again.');
  return isConfirmed && DefectState.defects === defects;
}

const isFlagged = ({ status }: DefectRecord): boolean => status === 'Flagged';

/** As a row which says that files were not compared, or that the other rows are not to be trusted. */
const standsAlone = ({ page, regionIndex }: DefectRecord): boolean =>
  CMP.scans.get(page)?.regions[regionIndex]?.standsAlone === true;

const toApprove = (): DefectRecord[] =>
  DefectState.defects.filter(
    (record) => record.status !== 'Flagged' && record.status !== 'Approved' && !standsAlone(record),
  );

/** What was flagged stays so: only its own row takes a flag back. */
export function markAllApproved(records = toApprove()): void {
  if (records.length === 0) return;
  beginStep('Mark all reviewed', records);
  assign(records, 'Approved');
  showToast(`Approved ${counted(records.length, 'difference')} on this page. Undo takes it back.`);
}

/** Nobody has seen what the filter hides, so it is left as it is. */
export async function askToApproveAll(): Promise<void> {
  const [records, flagged] = [toApprove(), DefectState.defects.filter(isFlagged)];
  const alone = DefectState.defects.filter((record) => record.status === 'Open' && standsAlone(record));
  const shown = records.filter(passesFilter);
  const hidden = records.length - shown.length;
  const exceptions = [
    ...(hidden > 0 ? [` Left out: ${hidden} that the filter hides.`] : []),
    ...(alone.length > 0 ? [` Left open: ${numbersOf(alone)}, to be approved by itself.`] : []),
    ...(flagged.length > 0 ? [` ${numbersOf(flagged)} ${flagged.length === 1 ? 'stays' : 'stay'} flagged.`] : []),
  ].join('');
  if (shown.length === 0) {
    showToast(`There is no difference to approve on this page.${exceptions}`);
    return;
  }
  const question = `Approve ${counted(shown.length, 'difference')} on page ${DefectState._activePage}?`;
  if (await isAgreed('Approve all', question + exceptions, 'Approve')) markAllApproved(shown);
}

/** Why a small row of the page on screen may be more than noise, if it may. */
export function doubtOnNoise(): string {
  if (compareParams.edge > 0) return 'With Edge above 0, small rows may be the rest of a larger change.';
  return isScannedPage(CMP.cur) ? 'On scans, a changed digit can be as small as dust.' : '';
}

const openNoise = (): DefectRecord[] =>
  doubtOnNoise() ? [] : DefectState.defects.filter((record) => record.status === 'Open' && isNoise(record));

/** Ignores the small open records of the page, and answers how many there were. */
export function autoDismissCosmeticNoise(): number {
  const noise = openNoise();
  if (noise.length > 0) {
    beginStep('Auto-triage', noise);
    assign(noise, 'Ignored');
  }
  return noise.length;
}

/** Whether the reviewer wants the small open records ignored, where there are any. */
export async function mayDismissNoise(): Promise<boolean> {
  const noise = openNoise();
  const question = `Ignore ${counted(noise.length, 'tiny difference')} on page ${DefectState._activePage}?`;
  const text = `${question} ${numbersOf(noise)}.\n\nA lost decimal point is as small. Look at each of them first.`;
  return noise.length === 0 || isAgreed('Auto-triage', text, 'Ignore');
}

/** The flags that the active page answers for, though their differences do not show. */
export const hiddenFlags = (): DefectRecord[] => [...hiddenFlagsOn(DefectState._activePage), ...flagsOffTheSheets()];

export async function askToDismissHiddenFlags(): Promise<void> {
  const flags = hiddenFlags();
  const question = `Take the flag off ${counted(flags.length, 'difference')} that the present settings hide?`;
  if (!(await isAgreed('Unflag', question, 'Unflag'))) return;
  beginStep('Unflag hidden differences', flags);
  assign(flags, 'Open');
}
