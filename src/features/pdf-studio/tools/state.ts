import type { Point } from '#core/geometry';
import { highestNumber } from '../annotations/badges';
import type { Ann, Bucket, LayerFilter, Shape, TextFormat, Vertex } from '../annotations/types';
import type { PdfComment } from '../document/comment';
import { historyOf } from '../document/history';
import { currentDocument, perDocument, type StudioDocument } from '../document/state';
import { CRIMSON, type EraserMode, type ToolId, type ToolSettings } from './catalog';

/** A record placed since the last Done. */
export interface UncommittedPart {
  readonly bucket: Bucket;
  readonly page: number;
  /** The record as it was placed; the page may hold a later version of it. */
  readonly item: Ann;
}

/** A comment added since the last Done, from the moment that the user asked for it. */
export interface AddedComment {
  readonly page: number;
  /** The parts placed before it. */
  readonly older: readonly UncommittedPart[];
  /** Nothing when it could not be written. */
  readonly written: Promise<PdfComment | undefined>;
  /** Not known until it is written; null when it could not be. */
  key?: string | null;
}

/** Work that was cancelled or stepped back. Rewind can bring it back until another part is placed. */
export interface RewindEntry {
  readonly page: number;
  readonly items: readonly UncommittedPart[];
  readonly polyPts: readonly Vertex[];
  readonly tool: ToolId;
  /** The newest undo step there was before. */
  readonly lastStep: unknown;
  /** An outline that was left unfinished, which undo alone brings back. */
  readonly isLeft?: boolean;
}

interface PendingShape {
  /** The vertices clicked so far. */
  polyPts: readonly Vertex[];
  /** The shape that follows the pointer; it belongs to no list. */
  tmp: Shape | null;
}

interface ToolState extends PendingShape {
  tool: ToolId;
  /** The page that the pending shape is on, and what was begun on others. */
  page: number;
  begun: ReadonlyMap<number, PendingShape>;
  uncommittedAnns: UncommittedPart[];
  addedComments: readonly AddedComment[];
  rewindBuffer: RewindEntry[];
  /** The picture and the stamp that wait to be placed. */
  img: { dataUrl: string; img: HTMLImageElement } | null;
  stamp: { text: string; color: string } | null;
  nextPinNum: number;
}

const NO_SHAPE: PendingShape = { polyPts: [], tmp: null };

/** A newly opened document goes on with the tool in hand. */
let lastShown: ToolState | undefined;

export const toolState = perDocument<ToolState>(() => ({
  tool: lastShown?.tool ?? 'select',
  uncommittedAnns: [],
  addedComments: [],
  rewindBuffer: [],
  ...NO_SHAPE,
  page: 0,
  begun: new Map(),
  img: lastShown?.img ?? null,
  stamp: lastShown?.stamp ?? null,
  nextPinNum: 1,
}));

/** Call when another document has come on screen. Answers the tool of the one before. */
export function handOverToolState(): ToolId {
  const before = lastShown?.tool ?? 'select';
  lastShown = toolState();
  return before;
}

/** Call when something is placed: Rewind then takes that back, and does not return what was set aside before. */
export function forgetSetAside(document: StudioDocument): void {
  toolState(document).rewindBuffer = [];
}

/** Rewind takes a comment back like a part, also while it is being written. */
export function noteAddedComment(document: StudioDocument, page: number, written: AddedComment['written']): void {
  const state = toolState(document);
  const added: AddedComment = { page, older: state.uncommittedAnns, written };
  state.addedComments = [...state.addedComments, added];
  forgetSetAside(document);
  void written.then((comment) => {
    added.key = comment?.key ?? null;
  });
}

export const activeTool = (): ToolId => toolState().tool;

export function dropPendingShape(): void {
  Object.assign(toolState(), NO_SHAPE);
}

/** Also those begun on other pages. */
export function dropPendingShapes(document?: StudioDocument): void {
  Object.assign(toolState(document), { ...NO_SHAPE, begun: new Map() });
}

/** Drops the shape being drawn. Undo brings its points back, as long as nothing else is done. */
export function leavePendingShape(): void {
  const { tool, page, polyPts, rewindBuffer } = toolState();
  const lastStep = historyOf().past.at(-1);
  if (polyPts.length > 0) rewindBuffer.push({ page, items: [], polyPts, tool, lastStep, isLeft: true });
  dropPendingShape();
}

/** A shape stays on the page it was begun on, and goes on when that page is shown again. */
export function turnToPage(page: number): void {
  const state = toolState();
  const begun = new Map(state.begun).set(state.page, { polyPts: state.polyPts, tmp: state.tmp });
  const shape = begun.get(page) ?? NO_SHAPE;
  begun.delete(page);
  Object.assign(state, { page, begun, ...shape });
}

export function takePinNumber(): number {
  const number = Math.max(toolState().nextPinNum, highestNumber(currentDocument(), 'pin') + 1);
  toolState().nextPinNum = number + 1;
  return number;
}

interface StyleFields extends Required<ToolSettings> {
  fill: boolean;
  /** Fills shapes, and the box behind a text. */
  bgColor: string;
  eraserMode: EraserMode;
  activeLayer: LayerFilter;
}

/** What the ribbon's style controls show, and new markups take. */
export const styleFields: StyleFields = {
  size: 3,
  color: CRIMSON,
  op: 100,
  dash: 'solid',
  fill: false,
  bgColor: '#fffbeb',
  eraserMode: 'object',
  activeLayer: 'all',
};

export type TextStyle = Required<TextFormat> & { readonly size: number; readonly color: string };

/** What the ribbon's font controls show, and new texts and formulas take. The box colour is `bgColor` of `styleFields`. */
export const textFields: Omit<TextStyle, 'bgColor'> = {
  fam: 'Helvetica',
  size: 14,
  color: '#111827',
  bold: false,
  italic: false,
  underline: false,
  strike: false,
  align: 'left',
  lineHeight: 1.22,
  bgBox: false,
};

/** What the user last set for each tool; the same for every document, and forgotten at exit. */
export const toolSettings: Partial<Record<ToolId, ToolSettings>> = {};

export function saveToolSettings(tool: ToolId, settings: ToolSettings): void {
  toolSettings[tool] = { ...toolSettings[tool], ...settings };
}

interface PointerState {
  /** The centre of the eraser's ring. */
  eraserCur: Point | null;
  /** The key of the comment whose card is showing. */
  hoveredNote: string | null;
  /** The very comment, not its key: once it is read again it lies at its new place without an offset. */
  draggedNote: { note: PdfComment; dx: number; dy: number } | null;
}

export const pointerState: PointerState = { eraserCur: null, hoveredNote: null, draggedNote: null };
