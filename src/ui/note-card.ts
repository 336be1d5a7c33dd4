import { html, nothing, render, type TemplateResult } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import { createEvent } from '#core/events';
import type { Point, Size } from '#core/geometry';
import { button } from './controls';
import { element } from './mount';
import './note-card.css';

export interface NoteReply {
  author?: string;
  date?: string;
  contents?: string;
  text?: string;
}

export interface NoteAction {
  label: string;
  danger?: boolean;
  run(): unknown;
}

/** In window pixels. */
type Anchor = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

export interface NoteCardSpec {
  /** Showing the same key again only moves the card. */
  key?: string;
  title?: string;
  color?: string;
  author?: string;
  date?: string;
  sub?: string;
  status?: string;
  text?: string;
  emptyHint?: string;
  replies?: readonly NoteReply[];
  actions?: readonly NoteAction[];
  anchorRect?: Anchor;
  /** With a tool in hand every press belongs to the page, wherever the card lies, so it has no buttons either. */
  passive?: boolean;
}

const CARD_ID = 'qv-note-hover-card';
const DONE_STATUSES = ['Resolved', 'Approved'];
const DEFAULT_HIDE_MS = 160;
const LEAVE_HIDE_MS = 140;
const GAP = 12;
/** What the card keeps clear of: the window's edges, the top bar and the status bar. */
const MARGIN = { left: 10, right: 14, top: 42, bottom: 34 };

/** The card has gone, so whatever marked its note as hovered can stop. */
export const noteCardHidden = createEvent();

let card: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let shownKey: string | undefined;
let pinned = false;
let underPointer = false;

const cancelHide = (): void => clearTimeout(timer);

function createCard(): HTMLElement {
  const made = element('div', { id: CARD_ID, className: CARD_ID, role: 'note' });
  made.addEventListener('pointerenter', () => {
    underPointer = true;
    cancelHide();
  });
  made.addEventListener('pointerleave', () => {
    underPointer = false;
    if (!pinned) scheduleHide(LEAVE_HIDE_MS);
  });
  for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick']) {
    made.addEventListener(type, (event) => event.stopPropagation());
  }
  shownKey = undefined;
  return document.body.appendChild(made);
}

const replyView = ({ author, date, contents, text }: NoteReply) => html`<li>
  <b>${author || 'Reviewer'}</b> <span class="note-card-meta">${date}</span>
  <div class="note-card-text">${contents ?? text}</div>
</li>`;

const actionView = ({ label, danger, run }: NoteAction) =>
  button({
    label,
    className: danger ? 'btn small danger' : 'btn small',
    command: () => {
      hide(true);
      return run();
    },
  });

function cardView(spec: NoteCardSpec): TemplateResult {
  const { status, replies = [], passive } = spec;
  const actions = passive ? [] : (spec.actions ?? []);
  const meta = [spec.author, spec.date, spec.sub].filter(Boolean).join(' · ');
  const isEmpty = !spec.text?.trim();
  const hint = spec.emptyHint ?? 'No note text written yet. Click Edit to add details.';
  const text = isEmpty ? (passive ? 'No note text written yet.' : hint) : spec.text;
  const close = { label: '×', title: 'Close', className: 'btn small quiet', command: () => hide(true) };
  return html`
    <header>
      <i class="note-card-dot" style=${styleMap({ backgroundColor: spec.color || '#f59e0b' })}></i>
      <b class="truncate">${spec.title || 'Sticky Note'}</b>
      ${status ? html`<span class="chip ${DONE_STATUSES.includes(status) ? 'done' : ''}">${status}</span>` : nothing}
      <span class="grow"></span>
      ${pinned ? button(close) : nothing}
    </header>
    ${meta ? html`<div class="note-card-meta">${meta}</div>` : nothing}
    <div class="note-card-text ${isEmpty ? 'blank' : ''}">${text}</div>
    ${replies.length > 0 ? html`<ul>${replies.map(replyView)}</ul>` : nothing}
    ${actions.length > 0 ? html`<footer>${actions.map(actionView)}</footer>` : nothing}
  `;
}

/** To the right of the note, else to its left, else over it. */
function placeBeside(anchor: Anchor, { width, height }: Size, room: Size): Point {
  let x = anchor.right + GAP;
  if (x + width > room.width - MARGIN.right) x = anchor.left - width - GAP;
  if (x < MARGIN.left) x = Math.max(MARGIN.left, Math.min(room.width - width - MARGIN.left, anchor.left));
  const y = Math.max(MARGIN.top, Math.min(anchor.top - GAP / 2, room.height - height - MARGIN.bottom));
  return { x: Math.round(x), y: Math.round(y) };
}

function show(spec: NoteCardSpec | null | undefined, stays = false): void {
  if (!spec) {
    hide();
    return;
  }
  const isPassive = spec.passive === true;
  const pin = stays && !isPassive;
  cancelHide();
  if (!card?.isConnected) card = createCard();
  pinned ||= pin;
  const key = `${isPassive}|${spec.key ?? `${spec.title ?? ''}|${spec.text ?? ''}`}`;
  if (pin || key !== shownKey) render(cardView(spec), card);
  shownKey = key;
  card.classList.toggle('passive', isPassive);
  card.hidden = false;
  if (!spec.anchorRect) return;
  const { x, y } = placeBeside(spec.anchorRect, card.getBoundingClientRect(), {
    width: innerWidth,
    height: innerHeight,
  });
  card.style.left = `${x}px`;
  card.style.top = `${y}px`;
}

/** Without `force` the card stays while it is pinned or under the pointer. */
function hide(force = false): void {
  cancelHide();
  if (!force && (pinned || underPointer)) return;
  pinned = false;
  underPointer = false;
  shownKey = undefined;
  if (!card || card.hidden) return;
  card.hidden = true;
  noteCardHidden.emit();
}

/** Call when a tool is in hand: a card that came up before would take the next press with its buttons. */
function makeWay(): void {
  if (!card?.classList.contains('passive')) hide(true);
}

function scheduleHide(delayMs = DEFAULT_HIDE_MS): void {
  cancelHide();
  timer = setTimeout(hide, delayMs);
}

/** The one card that floats beside the note nearest the pointer, in every view. */
export const QVNotePreview = { show, hide, makeWay, scheduleHide, isPinned: (): boolean => pinned };
