/** A record as a row of the checklist, and as the note card above it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatRegionBox } from '#features/compare';
import { button, fieldValue, selectField } from '#ui/controls';
import { showUnlessTyping } from '#ui/show-unless-typing';
import { gistOf } from './gist';
import { closeNote, jumpTo } from './navigation';
import { type DefectRecord, type DefectType, ownWordsIn, STATUSES } from './record';
import { DefectState } from './state';
import { endNote, setOwnWords, setStatusOf } from './statuses';

/**
 * Carries the position along because `currentIndex` and `touchedIndex` are indexes into the whole
 * list, while the rows shown may be fewer.
 */
export interface Row {
  record: DefectRecord;
  /** In the page's whole list. */
  position: number;
}

/**
 * The windowed list reckons with this height, so a change to what a closed row holds must keep to
 * it. The open row is told apart by `isOpenRow`.
 */
export const ROW_HEIGHT = 58;

const TYPE_LABELS: Record<DefectType, string> = {
  removed: 'REV A (OLD)',
  added: 'REV B (NEW)',
  changed: 'REV A → REV B',
};

/**
 * The brackets are in the label only; `setStatusOf` gets the plain status.
 */
const STATUS_OPTIONS = STATUSES.map((value) => ({ value, label: `[${value}]` }));

/**
 * The first text that is not empty wins, hence `||`: an empty `_startNote` gives way to
 * `dxfSummary`, and so on.
 */
const summaryOf = ({ _startNote, dxfSummary, note, autoSummary }: DefectRecord): string =>
  _startNote || dxfSummary || note || autoSummary;

/** Else the next shortcut would be written into the note. */
function leaveOnEnter({ key, isComposing, target }: KeyboardEvent): void {
  // An Enter that ends an input method's composition belongs to the text, so it does not leave the
  // field. Leaving after an edit fires `change`, which ends the note.
  if (key === 'Enter' && !isComposing && target instanceof HTMLElement) target.blur();
}

/** The note being typed, until its field is left. */
let typedNote: EventTarget | null = null;

/**
 * Both tests are needed. A field left with its old text fires no `change`, so `typedNote` may
 * outlast the typing, and without the null test a document with no active element would match.
 */
export const isNoteHalfTyped = (): boolean => typedNote !== null && typedNote === document.activeElement;

/**
 * Serves the row and the note card alike. Each keystroke goes into the record, and `change` closes
 * the edit through `endNote`. The field holds the reviewer's words only: a note "A | B" whose
 * `_startNote` is "A" shows "B".
 */
const noteField = (record: DefectRecord, placeholder: string, id?: string): TemplateResult => html`<input
  type="text"
  id=${id ?? nothing}
  class="defect-note-input"
  aria-label="Note on difference ${record.id}"
  placeholder=${placeholder}
  .value=${showUnlessTyping(ownWordsIn(record))}
  @input=${(event: Event) => {
    typedNote = event.target;
    setOwnWords(record, fieldValue(event));
  }}
  @change=${() => {
    typedNote = null;
    endNote();
  }}
  @keydown=${leaveOnEnter}
/>`;

const summaryLine = (summary: string): TemplateResult | typeof nothing =>
  summary ? html`<p class="defect-summary selectable" title=${summary}>${summary}</p>` : nothing;

/**
 * One row at most is open, and none once `closeNote` has set the index to -1.
 */
export const isOpenRow = ({ position }: Row): boolean => position === DefectState.touchedIndex;

export function rowView({ record, position }: Row): TemplateResult {
  const { id, type, status, x, y } = record;
  // Current and open are separate: closing the note leaves the row current, so it stays marked.
  const isCurrent = position === DefectState.currentIndex;
  const isOpen = isOpenRow({ record, position });
  const classes = `defect-item status-${status.toLowerCase()}${isCurrent ? ' active' : ''}${isOpen ? ' note-open' : ''}`;
  const onClick = ({ target }: Event): void => {
    // A click on the status or the note field must not jump, for that would redraw the list and
    // move the drawing in the midst of an edit.
    if (target instanceof Element && !target.closest('select, input')) jumpTo(position);
  };
  // The gist button has no handler of its own. Its click, from the keyboard too, bubbles up to the
  // row's, which is how a row is opened without a mouse.
  return html`
    <div class=${classes} data-idx=${position} @click=${onClick}>
      <div class="row">
        <button type="button" class="grow defect-gist" aria-current=${isCurrent}>
          <span class="badge tone-${type}">#${id} ${TYPE_LABELS[type]}</span>
          <span class="muted">${record._gist ?? gistOf(record._startNote ?? '')}</span>
        </button>
        ${selectField({
          title: `Status of difference ${id}`,
          value: status,
          options: STATUS_OPTIONS,
          onChange: (chosen) => setStatusOf(record, chosen),
        })}
      </div>
      <p class="muted truncate" title="Touch to view difference note · Pixel Coords: (${Math.round(x)}, ${Math.round(y)})">${formatRegionBox(record)}</p>
      ${isOpen ? html`${summaryLine(summaryOf(record))} ${noteField(record, 'Add engineering / CAM review note...')}` : nothing}
    </div>
  `;
}

function openCard(record: DefectRecord): TemplateResult {
  const place = formatRegionBox(record);
  const type = record.type.toUpperCase();
  // Unlike a row, the card is never without a summary: where the record has no text, its type and
  // place stand in. Only the card's field gets an id, as the same record's row may show a second
  // field.
  return html`
    <div class="row">
      <span class="badge tone-${record.type}">#${record.id} ${type} NOTE</span>
      <span class="grow muted truncate" title=${place}>${place}</span>
      ${button({ id: 'qv-sdn-close-btn', icon: 'x', title: 'Hide difference note', className: 'btn quiet small', command: closeNote })}
    </div>
    ${summaryLine(summaryOf(record) || `${type} difference at ${place}`)}
    ${noteField(record, `Add or edit engineering review note for #${record.id}...`, 'qv-sdn-note-input')}
  `;
}

const idleCard = (): TemplateResult =>
  html`<p class="muted"><b>Difference Notes:</b> Touch any difference box on the drawing or in the list below to view its note.</p>`;

export function noteCard(): TemplateResult {
  // An index of -1, or one past the end of a shorter list, finds no record and gives the idle
  // card.
  const record = DefectState.defects[DefectState.touchedIndex];
  return html`<div id="qv-selected-diff-note-card" class="card">${record ? openCard(record) : idleCard()}</div>`;
}
