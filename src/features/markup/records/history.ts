/*
 * Puts markups, badges and their numbering back when the compare history undoes a step. Once
 * joined, it notes the lists and counters at a step and hands back a function that restores them.
 * That function first carries each old record over to the present drawing fit, calibration, typed
 * text and save point.
 */
import { type HistoryStep, historyCleared, historyParticipants } from '#features/compare';
import { calibrationRevision, relabelled } from '../scale/calibration';
import { QV_MEASURE } from '../state';
import type { CompareAnnotation } from './annotation';
import { committed, savePointCount } from './commit';
import { setAnnotations } from './edits';
import { forgetReturned } from './placed';
import { refittedAnnotation, refittedBadge } from './refit';
import { forgetTypedText, textTypedSince, typedTextRevision, withText } from './typed-text';

/** Notes the markups. Whatever has changed since without an undo step stays changed when they are put back. */
function captureMarkups({ reviewedPages }: HistoryStep): (() => void) | undefined {
  if (reviewedPages) return undefined;
  const { tally, faiManager, nextPinNum } = QV_MEASURE;
  const [{ nextNum }, { nextBalloon }] = [tally, faiManager];
  const annotations = [...QV_MEASURE.annotations];
  const badges = [...tally.items];
  const noted = { text: typedTextRevision(), savePoints: savePointCount(), calibration: calibrationRevision() };

  function upToDate(annotation: CompareAnnotation): CompareAnnotation {
    const text = textTypedSince(annotation.id, noted.text);
    // Typed text goes on last, so that relabelling after a new calibration cannot replace it.
    const measured = relabelled(refittedAnnotation(annotation), noted.calibration !== calibrationRevision());
    const worded = text === undefined ? measured : withText(measured, text);
    // A save point set since then makes the record final, so it comes back without its
    // `_uncommitted` mark.
    return noted.savePoints === savePointCount() ? worded : committed(worded);
  }

  return () => {
    QV_MEASURE.nextPinNum = nextPinNum;
    tally.nextNum = nextNum;
    // Unlike the pin and badge numbers, this one never goes back: noted at 3 and now at 5, it
    // stays 5.
    faiManager.nextBalloon = Math.max(faiManager.nextBalloon, nextBalloon);
    tally.items = badges.map((badge) => ({
      ...refittedBadge(badge),
      label: textTypedSince(badge.id, noted.text) ?? badge.label,
    }));
    setAnnotations(annotations.map(upToDate));
    // Must come last, as it compares the rewind buffer with the lists just restored.
    forgetReturned();
  };
}

export function joinHistory(): void {
  historyParticipants.add(captureMarkups);
  historyCleared.on(() => {
    QV_MEASURE.rewindBuffer = [];
    forgetTypedText();
  });
}
