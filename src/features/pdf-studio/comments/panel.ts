/** The Comments tab of the side panel. */
import { html, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import type { FileFilter } from '#bridge/native';
import { lazy } from '#core/lazy';
import { encodeUtf8 } from '#core/text';
import { button, checkField, textField } from '#ui/controls';
import { currentLanguage, t } from '#ui/i18n/language';
import { mount } from '#ui/mount';
import { setAuthorName } from '../annotations/author';
import { isResolved } from '../annotations/notes';
import { enqueueForCurrent } from '../document/changes';
import type { PdfComment } from '../document/comment';
import { studioChanged } from '../document/events';
import { save, TEXT_FILTER } from '../document/save';
import { baseName, currentDocument, hasDocument } from '../document/state';
import { commentsPane } from '../ui/side-panel';
import { clearComments } from './actions';
import { card } from './card';
import { commentsAsCsv, commentsAsText } from './export';
import { reviewerFieldText } from './reviewer';
import { threadsOf } from './threads';
import './panel.css';

const NOTHING_LISTED =
  'No notes or comments on this document yet. Click Note (N) in the toolbar and click anywhere on the page.';
const CSV_FILTER: readonly FileFilter[] = [{ name: 'CSV', extensions: ['csv'] }];

/**
 * Kept for the whole panel, not per document: a filter stays on when another document comes to the
 * front.
 */
const filters = { hideResolved: false, currentPageOnly: false };

/** Changes that were asked for before are in it. */
const exportAs = (
  extension: string,
  write: (comments: readonly PdfComment[]) => string,
  filter: readonly FileFilter[],
) =>
  enqueueForCurrent((document) =>
    save(`${baseName(document)}_comments.${extension}`, encodeUtf8(write(document.comments)), filter),
  );

/**
 * The filters do not apply to either export: `exportAs` writes all comments of the document,
 * hidden ones included.
 */
const exportCsv = () => exportAs('csv', commentsAsCsv, CSV_FILTER);
const exportText = () => exportAs('txt', commentsAsText, TEXT_FILTER);

/** A CAD plot can carry thousands of comments, so a card is drawn again only when it has changed. */
function listView(): unknown {
  const { comments, selC, cur } = currentDocument();
  const onlyPage = filters.currentPageOnly ? cur : undefined;
  // The list is built anew only if one of these values differs from last time. Whatever else the
  // callback comes to read must be added here, or the list goes stale. Arrays inside are compared
  // by identity, so a changed comment needs a new `comments` array.
  return guard([comments, selC, onlyPage, filters.hideResolved, currentLanguage()], () => {
    // The first comment of a thread decides for all of it: replies stay with a shown comment and
    // vanish with a hidden one, whatever their own state. Without the page filter, `onlyPage` is
    // undefined and the page is compared with itself, which holds. `??` matters, as the first page
    // is 0.
    const listed = threadsOf(comments)
      .filter(([first]) => !(filters.hideResolved && isResolved(first)) && first.page === (onlyPage ?? first.page))
      .flat();
    if (listed.length === 0) return html`<p class="empty-hint">${t(NOTHING_LISTED)}</p>`;
    // Keyed, so that a card keeps its elements when comments before it come or go.
    return repeat(
      listed,
      ({ key }) => key,
      (comment) => {
        // Worked out outside the inner guard and passed as a boolean: a new selection redraws the
        // card that loses it and the one that gains it, not the others.
        const selected = comment.key === selC;
        return guard([comment, selected, currentLanguage()], () => card(comment, selected));
      },
    );
  });
}

const filterField = (id: string, label: string, filter: keyof typeof filters) =>
  checkField({
    id,
    label: t(label),
    value: filters[filter],
    // The computed name changes the one filter this field stands for. The object itself stays,
    // since `listView` reads from it at each drawing.
    onChange: (on) => Object.assign(filters, { [filter]: on }),
  });

/**
 * Export and clearing are disabled without a document, but the reviewer's name and the filters can
 * be set at any time.
 */
function panelView(): TemplateResult {
  const disabled = !hasDocument();
  return html`
    <div class="comment-controls">
      ${textField({ id: 'cAuthor', label: t('Reviewer'), placeholder: t('Engineer / Reviewer Name'), value: reviewerFieldText(), onChange: setAuthorName })}
      ${filterField('cHide', 'Hide resolved', 'hideResolved')}
      ${filterField('cPage', 'Current page only', 'currentPageOnly')}
    </div>
    <div id="clist" class="scroll">${listView()}</div>
    <div class="comment-controls">
      ${button({ id: 'cCsv', label: t('Export CSV'), className: 'btn small', disabled, command: exportCsv })}
      ${button({ id: 'cTxt', label: t('Export Text'), className: 'btn small', disabled, command: exportText })}
      ${button({ id: 'cClear', label: t('Clear All Comments'), className: 'btn small danger', disabled, command: () => clearComments() })}
    </div>
  `;
}

/**
 * Mounted when `renderComments` first asks for it, not on import. From then on `studioChanged` is
 * among its triggers.
 */
const panel = lazy(() => mount(commentsPane(), panelView, [studioChanged]));

export const renderComments = (): void => panel().flush();
