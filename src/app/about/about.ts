/*
 * Builds the About dialog: a card with the icon, product name and version, and a footer whose
 * buttons lead on to the licence list and the update check.
 */
import { html } from 'lit-html';
import { button } from '#ui/controls';
import { t } from '#ui/i18n/language';
import { openModal } from '#ui/modal';
import { PRODUCT_NAME } from '#ui/views';
import './about.css';

const card = () => html`
  <div class="row about-product">
    <img src="/icon.svg" alt="" width="64" height="64" />
    <div>
      <h1>${PRODUCT_NAME}</h1>
      <p class="muted selectable">${t('Version')} ${PRODUCT_VERSION}</p>
    </div>
  </div>
  <p>${t('A workstation for reviewing revisions of engineering drawings: PDF, scans, DXF and PCB fabrication data.')}</p>
  <p class="muted">${t('Your drawings stay on this computer. The network is used only when you check for updates.')}</p>
`;

export function showAbout(): void {
  openModal({
    id: 'modal',
    // The product name is already filled in when the text is looked up, so a translation has to be
    // keyed by the finished title, not by a pattern.
    title: () => t(`About ${PRODUCT_NAME}`),
    width: 460,
    body: card,
    // The first two buttons name registered commands by key; Close takes the function that the
    // modal hands over.
    footer: ({ close }) => [
      button({ label: t('License'), command: 'licences' }),
      button({ label: t('Check for Updates...'), command: 'checkUpdate' }),
      button({ label: t('Close'), className: 'btn primary', command: close }),
    ],
  });
}
