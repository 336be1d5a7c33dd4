/** The tools that work on text: Type Text, Edit Text and the ordered multi-select. */

import type { Point } from '#core/geometry';
import { lastBaselineOf } from '../annotations/geometry';
import { recordUnder } from '../annotations/page-records';
import { select } from '../annotations/store';
import { type Ann, standsForPageText } from '../annotations/types';
import { st } from '../document/status';
import { scheduleOverlay } from '../paint/overlay';
import { openEditor } from '../tools/editors';
import type { PagePointer, ToolHandler } from '../tools/handler';
import { beginMove, editRecordAt, isOrderedPick, recordToSelect } from '../tools/select';
import { editPageTextAt, openInlineTextEditor } from './editing/text-editor';
import { lookClosely } from './letters/close-up';
import { pickInOrder } from './ordered/list';
import { pageText } from './page/page-text';
import { editableAt, itemAt, wordAt } from './page/readable';
import type { TextItem } from './page/runs';

const SELECTED_INSTEAD = 'Selected the markup that lies here — click on free paper to type.';

export function showHovered(item: TextItem | null): void {
  if (pageText().hov === item) return;
  pageText().hov = item;
  scheduleOverlay();
}

const editOnDoubleClick = (pointer: PagePointer) => isOrderedPick(pointer) || editRecordAt(pointer.at);

/**
 * Whether there is room to type within a record: inside a cloud, on what was whited out, and below the letters of a text,
 * where its box still reaches, as lines are typed closely one under the other.
 */
function isFreeToType(ann: Ann, at: Point): boolean {
  if (ann.t === 'text') return !(ann.bgBox || ann.angle) && at.y > lastBaselineOf(ann);
  return ann.t === 'cloud' || (ann.t === 'whiteout' && !standsForPageText(ann));
}

/** The selection ends before a text is begun, or the font controls would restyle the text before it as well. */
export const typeTextTool: ToolHandler = {
  press({ at, hasFinished }) {
    const ann = recordUnder(at, (record) => !isFreeToType(record, at));
    if (ann) {
      st(SELECTED_INSTEAD);
      return beginMove(ann, at);
    }
    if (hasFinished) return undefined;
    select(null);
    openInlineTextEditor(at);
    return undefined;
  },
  doubleClick: editOnDoubleClick,
};

const REST_MS = 120;
let resting: ReturnType<typeof setTimeout> | undefined;

export const editTextTool: ToolHandler = {
  click(pointer) {
    const { at, hasFinished } = pointer;
    if (isOrderedPick(pointer)) return pickInOrder(at);
    const ann = recordToSelect(at);
    // Of the texts of the page, edited or not, the nearest is meant.
    const holdsText = (ann?.t === 'text' && !standsForPageText(ann)) || (ann?.t === 'image' && ann.tableSpec);
    showHovered(null);
    select(holdsText ? ann : null);
    return holdsText ? openEditor(ann, at) : editPageTextAt(at, hasFinished);
  },
  hover({ at }) {
    const item = editableAt(at);
    showHovered(item);
    clearTimeout(resting);
    // Whether it can be edited is then known by the click.
    if (item && !item.placed) resting = setTimeout(() => pageText().hov === item && lookClosely(item), REST_MS);
  },
  doubleClick: editOnDoubleClick,
};

export const orderedSelectTool: ToolHandler = {
  click: ({ at }) => pickInOrder(at),
  hover: ({ at }) => showHovered(wordAt(at.x, at.y) ?? itemAt(at.x, at.y)),
};
