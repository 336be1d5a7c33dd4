/*
 * Draws the bar with the names of both slots, a button for each page with the verdict of its
 * comparison, and the controls of the scan. Page buttons run up to the longer document's count and
 * take their results from `CMP.scans`, so they fill in as pages are compared. Widths are reserved
 * ahead of the results to keep the buttons still. Each button is guarded by the values that it
 * shows, which spares long documents from drawing every button on each change.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { ref } from 'lit-html/directives/ref.js';
import { otherSlot, SLOTS, type Slot } from '#core/slots';
import { perform } from '#ui/commands';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { wheelScroll } from '#ui/ribbon';
import { pageLabel } from '../analysis/providers';
import type { PageResult } from '../analysis/results';
import { isScanning, stopComparing } from '../analysis/scan';
import { describeResult, reviewedCount } from '../differences/listing';
import { emptySlot } from '../slots/install';
import { CMP, hasDocument, hasPair, pageCount } from '../state';

/** What a page is that only one revision has. */
const ONE_SIDED = { A: 'removed', B: 'added' } as const;

function slotLabel(slot: Slot): TemplateResult {
  // An empty name stands for an empty slot: the label then invites to open a file and the close
  // button is left out. The tooltip prefers the path and falls back to the name when there is no
  // path.
  const name = CMP.names[slot];
  return html`
    <span class="slot-label slot-${slot.toLowerCase()}" data-drop-slot=${slot}>
      <button type="button" class="row" title=${name ? CMP.paths[slot] || name : nothing} @click=${() => perform(`open${slot}`)}>
        <b class="toned">${slot}</b><span id="name${slot}" class="truncate${name ? '' : ' muted'}">${name || t(`Open Rev ${slot}...`)}</span>
      </button>
      ${name ? button({ icon: 'x', title: `Close Rev ${slot}`, className: 'btn quiet small', command: () => emptySlot(slot) }) : nothing}
    </span>
  `;
}

const verdictBadge = (tone: string, text: unknown): TemplateResult =>
  html`<span class="badge tone-${tone}">${text}</span>`;

/**
 * The order of the tests matters. A problem outranks all else, since its regions would prove
 * nothing, and a page in only one revision gets a word instead of a count. No result means not
 * compared yet, which must not look like the tick for zero differences.
 */
function verdict(result: PageResult | undefined, isReviewed: boolean): TemplateResult | typeof nothing {
  if (!result) return nothing;
  if (result.problem !== null) return verdictBadge('danger', '!');
  if (result.onlyIn !== null) return verdictBadge(ONE_SIDED[result.onlyIn], t(ONE_SIDED[result.onlyIn]));
  const count = result.regions.length;
  if (count === 0) return verdictBadge('success', '✓');
  // The number stays when all is reviewed and only the tone changes, so three cleared differences
  // still read "3".
  return verdictBadge(isReviewed ? 'success' : 'changed', count);
}

/** Room for it is kept from the start: the buttons may not move under a pointer that is on its way to one. */
function widestVerdict(n: number): string {
  // With 5 pages in A and 3 in B, page 4 is lacking in B, so room is kept for the word "removed".
  // A page that both have gets the width of four digits.
  const lacking = SLOTS.find((slot) => n > (CMP[slot]?.numPages ?? 0));
  return lacking ? t(ONE_SIDED[otherSlot(lacking)]) : '0000';
}

function keepInSight(chip?: Element): void {
  // lit-html calls a ref with no element when it is taken away, hence the optional chip. Waiting
  // for the next frame lets the bar finish drawing before it scrolls.
  requestAnimationFrame(() => chip?.scrollIntoView({ block: 'nearest', inline: 'nearest' }));
}

function pageButton(n: number): unknown {
  const { short, full } = pageLabel(n);
  const result = CMP.scans.get(n);
  const current = n === CMP.n;
  // Also true of a page without regions, as 0 equals 0. The title therefore asks for at least one
  // region before it says "all reviewed".
  const isReviewed = result !== undefined && reviewedCount(result) === result.regions.length;
  const title = result
    ? `${full}: ${describeResult(result)}${isReviewed && result.regions.length > 0 ? ', all reviewed' : ''}`
    : full;
  // Empty without a pair, and the verdict's span is then left out altogether.
  const room = hasPair() ? widestVerdict(n) : '';
  // The template is drawn again only when one of these values changes. Whatever else the template
  // comes to depend on has to be listed too, or the button would keep its old look.
  return guard(
    [short, title, result, isReviewed, current, room],
    () => html`<button type="button" class="chip${current ? ' on' : ''}" data-page=${n} title=${title}
      aria-current=${current ? 'page' : nothing} ${current ? ref(keepInSight) : nothing} @click=${() => perform(['cGoto', n])}>${short}${room && html`<span class="verdict" data-room=${room}>${verdict(result, isReviewed)}</span>`}</button>`,
  );
}

/** Each has its room also while it does not show, so that the pages beside them stay where they are. */
function scanControls(): TemplateResult {
  const [count, compared] = [pageCount(), CMP.scans.size];
  // Offered only for a scan that stands still partway: with 3 of 10 pages compared the tooltip
  // counts 7. With none or all compared there is nothing to resume.
  const offersScan = !isScanning() && compared > 0 && compared < count;
  return html`<span class="scan-controls">
    <span class=${isScanning() ? '' : 'unseen'}>
      ${button({ id: 'stopScanBtn', icon: 'x', label: 'Stop', className: 'btn small', command: stopComparing })}
    </span>
    <span class=${offersScan ? '' : 'unseen'}>
      ${button({
        id: 'scanPagesBtn',
        icon: 'reset',
        label: t('Scan All Pages', 'scanAll'),
        title: `${count - compared} of ${count} pages have not been compared`,
        className: 'btn small',
        command: 'rescan',
      })}
    </span>
  </span>`;
}

/**
 * The scan controls need a pair and more than one page. Within that they are only made unseen, so
 * the page buttons keep their width.
 */
export const pageBar = (): TemplateResult => html`
  <div class="page-bar" ?hidden=${!hasDocument()}>
    ${SLOTS.map(slotLabel)}
    <span class="divider"></span>
    <nav id="pages" class="grow" aria-label="Pages" @wheel=${wheelScroll}>${Array.from({ length: pageCount() }, (_, i) => pageButton(i + 1))}</nav>
    ${hasPair() && pageCount() > 1 ? scanControls() : nothing}
  </div>
`;
