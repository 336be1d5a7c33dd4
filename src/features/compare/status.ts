/*
 * Provides the status line of the compare view, with a button for the `align` command when the
 * page on screen gives reason for one.
 */
import { nothing } from 'lit-html';
import { button } from '#ui/controls';
import { createStatusLine } from '#ui/status-bar';
import { isScannedPage } from './alignment/scanned-pages';
import { sourcesNeedAligning } from './slots/sessions';
import { CMP } from './state';

const offerToAlign = (id: string, label: string) =>
  button({ id, label, className: 'btn small primary', command: 'align' });

function alignOffer(): unknown {
  if (!CMP.cur) return nothing;
  if (sourcesNeedAligning()) return offerToAlign('align-boards', 'Boards Lie Apart: Auto-Align');
  const { n, regions } = CMP.cur;
  // The offer ends once the page has an entry in `ownPlaces`, so a page that was placed is not
  // offered it twice.
  return !(n in CMP.ownPlaces) && isScannedPage(CMP.cur) && regions.some(({ standsAlone }) => standsAlone)
    ? offerToAlign('align-scans', 'Align, With Settings for Scans')
    : nothing;
}

export const compareStatusLine = createStatusLine('st', 'Open Rev A and Rev B to compare them.', alignOffer);

export const setCompareStatus = (text: string): void => compareStatusLine.set(text);
