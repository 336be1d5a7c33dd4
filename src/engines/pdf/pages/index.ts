/** The page operations. They need the PDF writer, so the page reaches this module by `await import()`. */
export { createPdf, isEncryptedPdfError, loadPdf, savePdf } from '../load-save';
export { deletePages, duplicatePages, insertBlankAfter, rotatePages, setPageOrder } from './arrange';
export { extractPages, insertPages, PageSource } from './copy-pages';
export { insertCoverPage } from './cover-page';
export { drawBorders, tintPages } from './dressing';
export { cropPages, drawMarginGuides, mirrorPages, removeCrop, resizePages, shrinkIntoMargins } from './geometry';
export { appendImagePage } from './image-page';
export { holdPageLabels } from './page-labels';
export { readProperties, writeProperties } from './properties';
export { numberPages, stampBates, stampHeaderAndFooter, stampWatermark } from './stamps';
export { stampTitleBlock } from './title-block';
