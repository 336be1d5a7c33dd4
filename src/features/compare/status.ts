import { nothing } from 'lit-html';
import { button } from '#ui/controls';
import { createStatusLine } from '#ui/status-bar';
import { CMP } from './state';

const alignOffer = () =>
  CMP.cur && !(CMP.cur.n in CMP.scanned) && CMP.cur.regions.some(({ standsAlone }) => standsAlone)
    ? button({
        id: 'align-scans',
        label: 'Align, With Settings for Scans',
        className: 'btn small primary',
        command: 'align',
      })
    : nothing;

export const compareStatusLine = createStatusLine('st', 'Open Rev A and Rev B to compare them.', alignOffer);

export const setCompareStatus = (text: string): void => compareStatusLine.set(text);
