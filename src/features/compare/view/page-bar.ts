import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { ref } from 'lit-html/directives/ref.js';
import { SLOTS, type Slot } from '#core/slots';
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

function slotLabel(slot: Slot): TemplateResult {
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

function verdict(result: PageResult | undefined, isReviewed: boolean): TemplateResult | typeof nothing {
  if (!result) return nothing;
  if (result.problem !== null) return html`<span class="badge tone-danger">!</span>`;
  if (result.onlyIn === 'A') return html`<span class="badge tone-removed">${t('removed')}</span>`;
  if (result.onlyIn === 'B') return html`<span class="badge tone-added">${t('added')}</span>`;
  const count = result.regions.length;
  if (count === 0) return html`<span class="badge tone-success">✓</span>`;
  return html`<span class="badge tone-${isReviewed ? 'success' : 'changed'}">${count}</span>`;
}

function keepInSight(chip?: Element): void {
  requestAnimationFrame(() => chip?.scrollIntoView({ block: 'nearest', inline: 'nearest' }));
}

function pageButton(n: number): unknown {
  const { short, full } = pageLabel(n);
  const result = CMP.scans.get(n);
  const current = n === CMP.n;
  const isReviewed = result !== undefined && reviewedCount(result) === result.regions.length;
  const title = result
    ? `${full}: ${describeResult(result)}${isReviewed && result.regions.length > 0 ? ', all reviewed' : ''}`
    : full;
  return guard(
    [short, title, result, isReviewed, current],
    () => html`<button type="button" class="chip${current ? ' on' : ''}" data-page=${n} title=${title}
      aria-current=${current ? 'page' : nothing} ${current ? ref(keepInSight) : nothing} @click=${() => perform(['cGoto', n])}>${short}${verdict(result, isReviewed)}</button>`,
  );
}

const stopButton = (): TemplateResult =>
  button({ id: 'stopScanBtn', icon: 'x', label: 'Stop', className: 'btn small', command: stopComparing });

function scanOffer(): TemplateResult | typeof nothing {
  const count = pageCount();
  if (!hasPair() || CMP.scans.size === 0 || CMP.scans.size >= count) return nothing;
  const title = `${count - CMP.scans.size} of ${count} pages have not been compared`;
  return button({
    id: 'scanPagesBtn',
    icon: 'reset',
    label: t('Scan All Pages', 'scanAll'),
    title,
    className: 'btn small',
    command: 'rescan',
  });
}

export const pageBar = (): TemplateResult => html`
  <div class="page-bar" ?hidden=${!hasDocument()}>
    ${SLOTS.map(slotLabel)}
    <span class="divider"></span>
    <nav id="pages" class="grow" aria-label="Pages" @wheel=${wheelScroll}>${Array.from({ length: pageCount() }, (_, i) => pageButton(i + 1))}</nav>
    ${isScanning() ? stopButton() : scanOffer()}
  </div>
`;
