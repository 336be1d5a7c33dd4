import { halfDoneTests } from '#ui/held-input';
import { currentView, describeViewDocument, describeViewSight, updateTitle, viewLeaving, viewShown } from '#ui/views';
import { offerEditableCopy } from './document/editable-copy';
import { documentOpened, studioChanged } from './document/events';
import { commitInlineEditor, inlineEditor } from './document/inline-editor';
import { currentDocument, hasDocument } from './document/state';
import { hasUnsavedWork, openDocuments } from './document/tabs';
import { toolState } from './tools/state';
import { clearEditorPageCache } from './view/page-renderer';
import { refit } from './view/zoom';

export function editorShown(): void {
  studioChanged.emit();
  void refit();
  void offerEditableCopy();
}

/** Joins the studio to the frame: the window title, and the comings and goings of the views. */
export function followViews(): void {
  describeViewDocument('edit', () =>
    hasDocument() ? { name: currentDocument().name, unsaved: hasUnsavedWork(currentDocument()) } : undefined,
  );
  describeViewSight('edit', () => ({ documents: [currentDocument()], open: openDocuments() }));
  studioChanged.on(updateTitle);
  documentOpened.on(() => currentView() === 'edit' && offerEditableCopy());
  halfDoneTests.add(() => Boolean(inlineEditor()?.draft()));
  halfDoneTests.add(() => currentView() === 'edit' && toolState().polyPts.length > 0);
  viewLeaving.on((view) => view === 'edit' && commitInlineEditor());
  viewShown.on((view) => {
    if (view === 'edit') editorShown();
    if (view === 'compare') clearEditorPageCache();
  });
}
