/*
 * Fills the text pane with the words found in only one of the two revisions, removed ones before
 * added ones, under a toolbar that opens the full text comparison. The words come from the result
 * of the page on screen, `CMP.cur`, and the pane is drawn again on each `compareChanged`.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { button } from '#ui/controls';
import { currentLanguage, t } from '#ui/i18n/language';
import { element, mount } from '#ui/mount';
import { compareChanged } from '../events';
import { CMP } from '../state';
import { addComparePane } from '../view/side-panel';

const MOST_WORDS = 1000;

function wordList(heading: string, tone: string, words: readonly string[]): TemplateResult | typeof nothing {
  if (words.length === 0) return nothing;
  const counts = new Map<string, number>();
  // The badge counts repeats, the list does not: R1, R1, C2 gives a badge of 3 and two entries, R1
  // ×2 and C2.
  for (const word of words) counts.set(word, (counts.get(word) ?? 0) + 1);
  // A map keeps the order of first appearance, so the first 1000 different words are shown; 1200
  // would end with "… and 200 more".
  const shown = [...counts].slice(0, MOST_WORDS);
  return html`
    <section class=${tone}>
      <h3 class="row">${t(heading)} <span class="badge">${words.length}</span></h3>
      <ul class="word-list selectable">
        ${shown.map(([word, count]) => html`<li>${word}${count > 1 ? html`<small> ×${count}</small>` : nothing}</li>`)}
      </ul>
      ${counts.size > shown.length ? html`<p class="muted">… and ${counts.size - shown.length} more</p>` : nothing}
    </section>
  `;
}

function textDifferences(): TemplateResult {
  if (!CMP.cur) return html`<p class="empty-hint">${t('Open Rev A and Rev B to compare their text.')}</p>`;
  const { removed, added } = CMP.cur.words;
  if (removed.length + added.length === 0) {
    return html`<p class="empty-hint">${t('No word is in one revision only. Values that have changed places show under Diffs, as does text that is drawn as lines or scanned.')}</p>`;
  }
  return html`${wordList('Only in Rev A', 'tone-removed', removed)} ${wordList('Only in Rev B', 'tone-added', added)}`;
}

const toolbar = (): TemplateResult => html`<div class="text-toolbar row">
  <span class="grow truncate muted">${t('Extracted Sheet Word & Line Diff')}</span>
  ${button({
    id: 'odock-run-lcs-btn',
    icon: 'textDiff',
    label: t('Full LCS Diff'),
    title: 'Open Full Line-by-Line LCS Text & BOM Diff Dialog (Ctrl+T)',
    className: 'btn small',
    command: 'textDiff',
  })}
</div>`;

/**
 * `compareChanged` also fires for a mere selection. `guard` rebuilds the lists only when the words
 * object or the language is another one, so words altered in place would not show.
 */
const paneView = (): TemplateResult => html`
  ${toolbar()}
  <div id="text" class="scroll">${guard([CMP.cur?.words, currentLanguage()], textDifferences)}</div>
`;

export function addTextPane(): void {
  const pane = element('div');
  addComparePane('text', pane);
  mount(pane, paneView, [compareChanged]);
}
