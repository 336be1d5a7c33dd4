/** What a right click in the page view offers. */
import { type Point, rectContains } from '#core/geometry';
import { type MenuEntry, type MenuItem, showCtx } from '#ui/menu';
import { bringSelToFront, duplicateSelectedAnn, sendSelToBack } from '../annotations/actions';
import { isResolved, isSticky } from '../annotations/notes';
import { recordAt } from '../annotations/page-records';
import { select } from '../annotations/store';
import type { Ann, AnnKind } from '../annotations/types';
import { delC, replyTo, toggleRes } from '../comments/actions';
import type { PdfComment } from '../document/comment';
import { commitInlineEditor } from '../document/inline-editor';
import { currentDocument, targets } from '../document/state';
import { openTableStudio } from '../inserts/table/studio';
import { editFromSelection } from '../text/editing/edit-items';
import { copySel, markFromSelection, selInfo } from '../text/selection/selection';
import { commentToEdit, editComment, selectComment } from '../tools/comments';
import { openEditor } from '../tools/editors';
import { canRewind, hasOpenWork } from '../tools/session';
import { activeTool } from '../tools/state';
import { syncRibbonFromSelectedAnn } from '../tools/styling';
import { pagePointOf } from '../view/page-layers';
import { addingEntries } from './adding-entries';
import { deletePagesEntry, pagesHeading } from './thumbnail-menu';

const KINDS_WITH_TEXT: readonly AnnKind[] = ['text', 'leader', 'cloud', 'stamp', 'pin'];

/** Other pages than the one shown may be selected in the strip, and the operations are about those. */
const isPageAlone = (): boolean => targets().every((page) => page === currentDocument().cur);

const generalEntries = (): MenuEntry[] => [
  { l: 'Undo', ic: 'undo', a: 'eUndo' },
  { l: 'Redo', ic: 'redo', a: 'eRedo' },
  '-',
  { h: isPageAlone() ? 'This page' : pagesHeading() },
  { l: 'Rotate right', ic: 'rotR', a: ['op', 'rotR'] },
  { l: 'Rotate left', ic: 'rotL', a: ['op', 'rotL'] },
  { l: 'Duplicate page', ic: 'copy', a: ['op', 'dup'] },
  { l: 'Insert blank page after', ic: 'blank', a: ['op', 'blank'] },
  { l: 'Extract page to new file...', ic: 'extract', a: ['op', 'extract'] },
  deletePagesEntry(),
  '-',
  { l: 'World View', ic: 'globe', a: 'toggleWorldView' },
  { l: 'Zoom in', ic: 'zoomin', a: 'eZoomIn' },
  { l: 'Zoom out', ic: 'zoomout', a: 'eZoomOut' },
  { l: 'Fit page', ic: 'fit', a: 'eFit' },
  '-',
  { l: 'Find...', ic: 'search', a: 'find' },
  { l: 'Print...', ic: 'print', a: ['op', 'print'] },
  { l: 'Send to Compare as A', ic: 'send', a: ['op', 'toA'] },
  { l: 'Send to Compare as B', ic: 'send', a: ['op', 'toB'] },
];

const SELECTED_TEXT_ENTRIES: readonly MenuEntry[] = [
  { h: 'Selected text' },
  { l: 'Copy text', ic: 'copy', a: copySel },
  { l: 'Highlight', ic: 'highlight', a: () => markFromSelection('Highlight') },
  { l: 'Underline', ic: 'underline', a: () => markFromSelection('Underline') },
  { l: 'Strikeout', ic: 'strike', a: () => markFromSelection('StrikeOut') },
  { l: 'Edit this text', ic: 'edittext', a: editFromSelection },
  '-',
];

function toolEntries(): MenuEntry[] {
  const tool = activeTool();
  const inHand = tool !== 'select';
  const atWork = inHand || hasOpenWork();
  const turnOff: MenuItem[] = inHand ? [{ l: 'Turn Off Tool', ic: 'select', a: 'edToolOff' }] : [];
  return [
    { h: inHand ? `Active Tool: ${tool.toUpperCase()}` : 'Drawing Options' },
    { l: 'Done', ic: 'check', a: 'edToolDone', dis: !atWork },
    { l: 'Rewind', ic: 'undo', a: 'edToolRewind', dis: !canRewind() },
    { l: 'Cancel', ic: 'x', a: 'edToolCancel', dis: !atWork },
    ...turnOff,
    '-',
  ];
}

function commentEntries(comment: PdfComment): MenuEntry[] {
  const kind = isSticky(comment) ? 'Sticky' : comment.type;
  const resolved = isResolved(comment);
  return [
    { h: `${kind} Note${comment.author ? ` (${comment.author})` : ''}` },
    { l: 'Edit note text...', ic: 'edittext', a: () => editComment(comment) },
    { l: 'Reply to note...', ic: 'note', a: () => replyTo(comment) },
    { l: resolved ? 'Reopen note' : 'Mark note resolved', ic: 'check', a: () => toggleRes(comment) },
    { l: 'Delete note', ic: 'trash', a: () => delC(comment) },
    '-',
  ];
}

function editingItems(ann: Ann, at: Point): MenuItem[] {
  if (ann.t === 'image' && ann.tableSpec) {
    const firstCell = { x: ann.x, y: ann.y };
    return [
      { l: 'Edit table cells on page...', ic: 'table', a: () => openEditor(ann, firstCell) },
      { l: 'Open Table Studio...', ic: 'gear', a: () => openTableStudio(ann) },
    ];
  }
  if (!KINDS_WITH_TEXT.includes(ann.t)) return [];
  return [{ l: 'Edit text / formatting...', ic: 'edittext', a: () => openEditor(ann, at) }];
}

const recordEntries = (ann: Ann, at: Point): MenuEntry[] => [
  { h: `Selected Annotation (${ann.t === 'image' && ann.tableSpec ? 'TABLE' : ann.t.toUpperCase()})` },
  ...editingItems(ann, at),
  { l: 'Duplicate item', ic: 'copy', a: duplicateSelectedAnn },
  { l: 'Bring to front', ic: 'layers', a: bringSelToFront },
  { l: 'Send to back', ic: 'flatten', a: sendSelToBack },
  { l: 'Delete item', ic: 'trash', a: 'eDeleteAnn' },
  '-',
];

/** Selects the comment or the markup at a point, and answers what can be done with it. */
function selectForMenu(at: Point): MenuEntry[] {
  // An open editor stays, for "Done" and "Cancel" to act on, unless the click turns to something else.
  if (commentToEdit(at) || recordAt(at)) commitInlineEditor();
  const comment = commentToEdit(at);
  if (comment) {
    selectComment(comment);
    return commentEntries(comment);
  }
  const ann = recordAt(at);
  if (!ann) return [];
  select(ann);
  if (activeTool() === 'select') syncRibbonFromSelectedAnn(ann);
  return recordEntries(ann, at);
}

function entriesAt(at: Point): MenuEntry[] {
  const { doc, vp } = currentDocument();
  if (!doc || !vp || !rectContains({ x: 0, y: 0, w: vp.width, h: vp.height }, at)) return [];
  return [...selectForMenu(at), ...(selInfo() ? SELECTED_TEXT_ENTRIES : []), ...addingEntries(at)];
}

export function showPageMenu(event: MouseEvent): void {
  if (event.target instanceof HTMLSelectElement) return;
  event.preventDefault();
  const onPage = entriesAt(pagePointOf(event));
  showCtx(event.clientX, event.clientY, [...toolEntries(), ...onPage, ...generalEntries()]);
}
