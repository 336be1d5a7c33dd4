/** The tools that put a marker where the user clicks. */
import type { Point } from '#core/geometry';
import { calloutAt, zoneAt } from '#engines/measure';
import { dialog } from '#ui/dialog/dialog';
import { whileBusy } from '#ui/progress';
import { authorName } from '../annotations/author';
import { centredOn, pinHeightFor } from '../annotations/geometry';
import { noteOfRecord } from '../annotations/notes';
import { here, listAt, type Place, recordUnder } from '../annotations/page-records';
import { takeBalloonNumber } from '../annotations/schedule';
import { addAnn } from '../annotations/store';
import type { AnnOf } from '../annotations/types';
import { toTheMinute } from '../comments/dates';
import { st } from '../document/status';
import { BALLOON_COLOUR, BALLOON_SIZE, PIN_COLOUR } from '../paint/badges';
import { pageText, pageTextRead } from '../text/page/page-text';
import { withEdits } from '../text/page/readable';
import { CRIMSON } from './catalog';
import { askForBalloon, editPin } from './editors';
import type { ToolHandler } from './handler';
import { showEditorNoteHover } from './note-hover';
import { styleFields, takePinNumber } from './state';

/**
 * The size field is shared by all tools and may hold a pen width of 2 or 3, which would make a
 * mark too small to see or hit.
 */
const MIN_MARK_SIZE = 10;
const MIN_PIN_WIDTH = 12;

/**
 * Makes the handler for either mark. A size field of 22 gives a mark of 22, one of 4 gives 10, and
 * the click is its centre.
 */
export const markTool = (t: 'checkmk' | 'crossmk'): ToolHandler => ({
  click({ at }) {
    const size = Math.max(MIN_MARK_SIZE, styleFields.size);
    addAnn({ t, ...centredOn(at, size, size), size, color: styleFields.color });
  },
});

async function placePin(tip: Point): Promise<void> {
  // Taken before the dialog opens, so the pin goes to the page that was clicked even if another is
  // shown by the time of the answer.
  const place = here();
  const w = Math.max(MIN_PIN_WIDTH, styleFields.size);
  const h = pinHeightFor(w);
  const pinNum = takePinNumber();
  // Crimson is the starting colour of many tools, so it is not taken as a choice made for pins.
  // Any other colour is offered as it stands.
  const suggested = styleFields.color === CRIMSON ? PIN_COLOUR : styleFields.color;
  const answer = await dialog(
    `Place Inspection Pin #${pinNum}`,
    [
      { id: 'text', type: 'textarea', rows: 3, label: 'Note / Callout Text (shown when cursor moves near pin):' },
      { type: 'symbols' },
      { id: 'color', type: 'color', label: 'Pin Colour', value: suggested },
    ],
    'Place Pin',
  );
  if (!answer) return;
  const text = answer.text.trim();
  const note = { pinNum, text, author: authorName(), date: toTheMinute(new Date()), color: answer.color };
  // The tip, not the centre, marks the spot: with a tip at x 100 and a width of 24, the box starts
  // at 88 and its lower edge lies at the tip.
  const pin: AnnOf<'pin'> = { t: 'pin', x: tip.x - w / 2, y: tip.y - h, w, h, size: w, ...note };
  addAnn(pin, false, place);
  showEditorNoteHover(noteOfRecord(pin));
  // An empty note leaves out the colon and quotes, as `text && …` is then the empty string.
  st(`Placed Inspection Pin #${pinNum}${text && `: "${text}"`} — move cursor near pin to view note.`);
}

/**
 * A click on a pin opens that pin; over any other record a new one is placed.
 */
export const pinTool: ToolHandler = {
  click({ at }) {
    const under = recordUnder(at);
    return under?.t === 'pin' ? editPin(under, { label: 'Pin Callout Tag / Note', tall: true }) : placePin(at);
  },
};

/** What the page says there. Its texts are taken where the file has them, which keeps those of a dimension in their order. */
function characteristicAt(at: Point, place: Place): Pick<AnnOf<'fai'>, 'reqText' | 'zone'> {
  const texts = withEdits(pageText().titems, listAt(place, 'ann')).map((item) =>
    item.piece === undefined && item.written ? item.written : item,
  );
  // Without a `vp` the zone stays empty, and the user can fill it in.
  const { vp } = place.document;
  return { reqText: calloutAt(texts, at), zone: vp ? zoneAt(texts, vp, at) : '' };
}

export const balloonTool: ToolHandler = {
  async click({ at }) {
    const place = here();
    // The suggestions come from the page's texts, so they must have been read before the dialog is
    // filled.
    await whileBusy(pageTextRead);
    const answer = await askForBalloon(characteristicAt(at, place), 'Place FAI Balloon');
    if (!answer) return;
    // Numbered only after the answer, so that a cancelled dialog leaves no gap in the schedule.
    const charNo = takeBalloonNumber(place.document);
    const reqText = answer.req.trim();
    const look = { ...centredOn(at, BALLOON_SIZE, BALLOON_SIZE), size: BALLOON_SIZE, color: BALLOON_COLOUR };
    addAnn({ t: 'fai', ...look, charNo, reqText, zone: answer.zone, actual: answer.actual }, false, place);
    st(
      `Placed AS9102 FAI Balloon #${charNo}${reqText && ` (${reqText})`} — click "FAI CSV" in Review & Measure to export Form 3 schedule.`,
    );
  },
};
