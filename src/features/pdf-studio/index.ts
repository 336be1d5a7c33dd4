/*
 * Connects the PDF studio to the rest of the application and re-exports what other features may
 * use of it. Start-up first hands the studio's document functions to hooks owned by the platform
 * and by the compare and DXF features, then mounts the layout and attaches the page listeners, and
 * last starts the annotating, page, comment, text and insert parts. Apart from the re-exports,
 * nothing happens on import until initPdfStudio is called.
 */
import { setDropHandler, unsavedSourceTests } from '#features/compare';
import { copiesWithComments, exportedPageSources } from '#features/dxf-workbench';
import { setFileOpener } from '#platform/external-files';
import { unsavedWorkTests } from '#platform/unsaved-work';
import { registerDocumentCommands } from './commands';
import { initComments } from './comments/start-up';
import { showsUnsavedVersion } from './document/compared-versions';
import { watchFileOnDisk } from './document/disk-watcher';
import { pageForDXFExport } from './document/dxf-source';
import { showAndOpen, takeDroppedFiles } from './document/intake';
import { startRecovery } from './document/recovery';
import { copyWithAllComments } from './document/shown-comments';
import { hasDocument } from './document/state';
import { isDirty } from './document/tabs';
import { initInserts } from './inserts/start-up';
import { followViews } from './lifecycle';
import { showPageMenu } from './menus/page-menu';
import { initPageOperations } from './pages/start-up';
import { initText } from './text/start-up';
import { initAnnotating } from './tools/start-up';
import { mountStudio } from './ui/layout';
import { followViewSize } from './view/fit-follower';
import { pageView } from './view/page-layers';
import { watchForOmissions } from './view/page-notice';
import { keepCurrentThumbnailInSight } from './view/thumbnails';
import { zoomByWheel } from './view/zoom';

export { setAuthorName, storedAuthor } from './annotations/author';
export { pdfStudioAutomation } from './automation';
export { markNotInFile } from './document/compared-versions';
export { pageRendered } from './document/events';
export { commitInlineEditor } from './document/inline-editor';
export { openBytes, openDocument } from './document/open';
export { hasDocument, hasDocument as hasStudioDocument, type StudioDocument } from './document/state';
export { isOpen as isOpenInStudio } from './document/tabs';
export type { ToolId } from './tools/catalog';
export { isMarkupInHand } from './tools/session';
export { preselectFontFamily } from './tools/styling';
export { pageCanvas, pageStage } from './view/page-layers';

/**
 * The functions are passed uncalled, so questions such as whether a document is open or has
 * changes are answered at the moment the hook asks, not at start-up.
 */
function initDocuments(): void {
  registerDocumentCommands();
  unsavedWorkTests.add(isDirty);
  setFileOpener('pdfStudio', showAndOpen);
  setDropHandler('edit', takeDroppedFiles, hasDocument);
  exportedPageSources.add(pageForDXFExport);
  copiesWithComments.add(copyWithAllComments);
  unsavedSourceTests.add(showsUnsavedVersion);
  startRecovery();
  watchFileOnDisk();
}

/**
 * The layout is mounted first because the later steps work on its elements; pageView() is not
 * asked for until then.
 */
function initView(): void {
  mountStudio();
  followViews();
  followViewSize();
  keepCurrentThumbnailInSight();
  watchForOmissions();
  // Not passive, so that the zoom handler is able to cancel the browser's own scrolling or
  // zooming.
  pageView().addEventListener('wheel', zoomByWheel, { passive: false });
  pageView().addEventListener('contextmenu', showPageMenu);
}

/**
 * The views are in place before the tools and inserts start, so their start-up code can count on
 * the mounted layout.
 */
export function initPdfStudio(): void {
  initDocuments();
  initView();
  initAnnotating();
  initPageOperations();
  initComments();
  initText();
  initInserts();
}
