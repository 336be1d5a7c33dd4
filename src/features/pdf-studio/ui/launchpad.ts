/*
 * Draws the start screen that fills the page area while no document is open: an invitation with an
 * open button, and a row of cards for the other ways to begin. The cards are plain data, and one
 * template turns each into a button that hands its command to perform. Nothing here listens for
 * changes, so the screen appears or goes only when its caller renders it again.
 */
import { html, type TemplateResult } from 'lit-html';
import { type CommandRef, perform } from '#ui/commands';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { type IconName, icon } from '#ui/icons/icon';
import { setView } from '#ui/views';
import { hasDocument } from '../document/state';

interface LaunchCard {
  id: string;
  icon: IconName;
  title: string;
  text: string;
  phrase: string;
  /**
   * Either a reference such as ['op', 'merge'], which names the command and its argument, or a
   * function to call.
   */
  command: CommandRef | (() => unknown);
}

const TITLE = 'PDF Studio — Document, Tavrick & Engineering Markup Editor';
const INVITATION =
  'Open an existing PDF, CAD drawing, or scan, or start from a blank engineering sheet with full typography, tables, equations, and OSNAP measurement tools.';

const CARDS: readonly LaunchCard[] = [
  {
    id: 'qv-launch-blank',
    icon: 'blank',
    title: 'New Page',
    text: 'Start from a blank A4 sheet',
    phrase: 'newPage',
    command: ['op', 'blank'],
  },
  {
    id: 'qv-launch-merge',
    icon: 'merge',
    title: 'Merge PDFs',
    text: 'Join several files into one document',
    phrase: 'mergePdfs',
    command: ['op', 'merge'],
  },
  {
    id: 'qv-launch-images',
    icon: 'image',
    title: 'Images→PDF',
    text: 'Turn scans and photos into pages',
    phrase: 'imagesToPdf',
    command: ['op', 'images'],
  },
  {
    id: 'qv-launch-compare',
    icon: 'tabCompare',
    title: 'Compare',
    text: 'See what changed between two revisions',
    phrase: 'compareTab',
    // Wrapped in a function so that the view changes on the click and not when this list is built.
    command: () => setView('compare'),
  },
];

/**
 * The title is translated for display with its phrase key, while perform gets the title as it is
 * written in the list.
 */
const cardView = (card: LaunchCard) => html`
  <button type="button" id=${card.id} class="card" @click=${() => perform(card.command, card.title)}>
    ${icon(card.icon)}<b>${t(card.title, card.phrase)}</b><span>${t(card.text)}</span>
  </button>
`;

/**
 * The screen is hidden, not removed, once a document is open, so its element ids stay in the page.
 */
export const launchpadView = (): TemplateResult => html`
  <div id="eempty" class="launchpad" ?hidden=${hasDocument()}>
    <div class="qv-launchpad-badge section-label"><span>${t('PDF Studio', 'studioTab')}</span></div>
    <h1 class="qv-launchpad-title">${t(TITLE, 'pdfLaunchTitle')}</h1>
    <div class="card slot-studio">
      ${icon('pdfStudio')}
      <div class="qv-ws-slot-meta grow">
        <h3>${t('Open a document, or drop it here', 'openPdf')}</h3>
        <small class="muted">${t(INVITATION, 'pdfLaunchSub')}</small>
      </div>
      ${button({
        id: 'qv-edit-open-btn',
        icon: 'open',
        label: t('Open Document', 'openPdf'),
        title: 'Open PDF file (Ctrl+O)',
        className: 'btn primary',
        command: 'eOpen',
      })}
    </div>
    <div class="qv-ws-section-lbl section-label">${t('Tools', 'menuTools')}</div>
    <div class="launch-cards">${CARDS.map(cardView)}</div>
  </div>
`;
