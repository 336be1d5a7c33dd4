import { html, nothing } from 'lit-html';
import { createEvent } from '#core/events';
import { clamp } from '#core/geometry';
import { errorEscaped } from '#platform/error-boundary';
import { chosenFilesComing } from '#platform/file-chooser';
import { native } from '#platform/native';
import { pdfLoadEnded, pdfLoadStarted } from '#platform/pdf-renderer';
import { button } from './controls';
import { element, type Mounted, mount } from './mount';
import './progress.css';

const CARD_DELAY_MS = 180;
const READY_LINGER_MS = 260;
const CANCEL_DELAY_MS = 5000;

const SUB_CAPTIONS: readonly [RegExp, string][] = [
  [/open|load|read/i, 'Reading the document'],
  [/scan|compar/i, 'Comparing Rev A with Rev B'],
  [/render/i, 'Drawing the page'],
  [/sav|export|report|writ/i, 'Writing the file'],
];

const card = {
  shown: false,
  label: 'Loading',
  subCaption: 'Initializing precision CAD/PDF pipeline',
  percent: 0,
};

let busyDepth = 0;
let pendingLoads = 0;
let cardTimer: ReturnType<typeof setTimeout> | undefined;
let cancelTimer: ReturnType<typeof setTimeout> | undefined;
/** The veil, or the card without it, has been up for so long that a way out is offered. */
let isSlow = false;
const cancels = new Set<() => void>();
let view: Mounted | undefined;

/** Whether the veil is up. */
export const isBusy = (): boolean => busyDepth > 0;

export const veilLowered = createEvent();

const isWorking = (): boolean => isBusy() || pendingLoads > 0;

/** Shows the progress card and the stage banner; without a fraction it hides both. */
export function qvProgress(label?: string, fraction?: number, subCaption?: string): void {
  if (fraction === undefined && !card.shown) return;
  const wasShown = card.shown;
  card.shown = fraction !== undefined;
  if (card.shown !== wasShown && !isBusy()) timeCancel();
  if (fraction !== undefined) {
    card.label = label || 'Loading';
    card.subCaption = subCaption ?? SUB_CAPTIONS.find(([words]) => words.test(card.label))?.[1] ?? 'One moment';
    card.percent = clamp(Math.round(fraction * 100), 0, 100);
  }
  void native.setProgress(card.shown ? card.percent / 100 : -1);
  view?.refresh();
}

/** Raises or lowers the veil by one level. Prefer `whileBusy`, which cannot leave it up. */
export function busy(on: boolean): void {
  const wasBusy = isBusy();
  busyDepth = Math.max(0, busyDepth + (on ? 1 : -1));
  if (isBusy() === wasBusy) return;
  void native.setBusyLock(on);
  clearTimeout(cardTimer);
  timeCancel();
  if (on) cardTimer = setTimeout(() => card.shown || qvProgress('Working...', 0.45), CARD_DELAY_MS);
  else if (pendingLoads === 0) qvProgress();
  view?.refresh();
  if (!on) veilLowered.emit();
}

export async function whileBusy<T>(work: () => T | Promise<T>): Promise<T> {
  busy(true);
  try {
    return await work();
  } finally {
    busy(false);
  }
}

function offerCancel(): void {
  isSlow = true;
  view?.refresh();
}

function timeCancel(): void {
  clearTimeout(cancelTimer);
  isSlow = false;
  if (isBusy() || card.shown) cancelTimer = setTimeout(offerCancel, CANCEL_DELAY_MS);
}

/**
 * For work on a page, which a file can make as long as it likes: after some seconds the user can end it,
 * and the answer rejects with a reason to show.
 */
export function unlessCancelled<T>(work: Promise<T>, stop: () => void, page = 'it'): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = (): void => {
      reject(new Error(`Drawing ${page} took long and was cancelled.`));
      stop();
    };
    const settled = (): void => {
      cancels.delete(cancel);
      if (isSlow) view?.refresh();
    };
    cancels.add(cancel);
    work.then(resolve, reject).finally(settled);
    if (isSlow) view?.refresh();
  });
}

function cancelWork(): void {
  for (const cancel of [...cancels]) cancel();
}

/** Moves the card along when a status text counts its steps ("page 3 of 12", "3/12") during long work, not its results. */
export function followCountedText(text: string): void {
  const count = /(\d+)\s*(?:of|\/)\s*(\d+)\b(?! page)/.exec(text);
  if (count && isWorking() && Number(count[2]) > 0) qvProgress(text, Number(count[1]) / Number(count[2]));
}

function onLoadEnded({ opened }: { opened: boolean }): void {
  pendingLoads--;
  if (pendingLoads > 0) return;
  if (isBusy()) {
    if (opened) qvProgress('Rendering page...', 0.65);
  } else if (opened) {
    qvProgress('Ready', 1);
    setTimeout(() => isWorking() || qvProgress(), READY_LINGER_MS);
  } else {
    qvProgress();
  }
}

const progressView = () => html`
  <div id="busy" class="busy-veil" ?hidden=${!isBusy()}></div>
  <div id="qv-load" class="progress-card" role="status" aria-live="polite" ?hidden=${!card.shown}>
    <span class="spinner"></span>
    <b id="qv-lt" class="truncate">${card.label}</b>
    <span id="qv-lp">${card.percent}%</span>
    <span id="qv-ls" class="muted truncate">${card.subCaption}</span>
    <progress id="qv-lb" max="100" value=${card.percent}></progress>
    <span class="way-out" ?hidden=${cancels.size === 0}>${isSlow ? button({ id: 'qv-lc', label: 'Cancel', className: 'btn small', command: cancelWork }) : nothing}</span>
  </div>
  <div id="qv-stage-loader" class="stage-banner" aria-hidden="true" ?hidden=${!card.shown}>
    <span class="spinner"></span>
    <b id="qv-slt" class="truncate">${card.label}</b>
    <span id="qv-sls" class="muted truncate">${card.subCaption}</span>
    <span id="qv-slp">${card.percent}%</span>
  </div>
`;

export function initProgress(): void {
  view = mount(document.body.appendChild(element('div')), progressView);
  pdfLoadStarted.on(() => {
    pendingLoads++;
    qvProgress('Opening PDF', card.shown ? card.percent / 100 : 0.15);
  });
  pdfLoadEnded.on(onLoadEnded);
  // Whoever asked for them hears of a failure.
  chosenFilesComing.on((files) => void whileBusy(() => files).catch(() => undefined));
  errorEscaped.on(() => {
    busy(false);
    qvProgress();
  });
}
