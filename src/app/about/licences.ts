/*
 * Lists the third-party components in a modal, each as a collapsed entry that unfolds to its
 * licence text. The list comes from a virtual module that the build supplies, and is loaded when
 * the dialog is asked for.
 */
import type { Component } from 'virtual:third-party-licences';
import { html, nothing } from 'lit-html';
import { button } from '#ui/controls';
import { openModal } from '#ui/modal';
import { PRODUCT_NAME } from '#ui/views';
import './about.css';

const NO_LICENCE_FILE = 'This package names its licence and carries no licence file.';

/**
 * An empty identifier drops the badge, and an empty text is replaced by the fallback sentence, so
 * that no entry unfolds to a blank.
 */
const componentView = ({ name, version, licence, text }: Component) => html`
  <details>
    <summary tabindex="0">
      <b>${name}</b> <span class="muted">${version}</span>
      ${licence ? html`<span class="badge">${licence}</span>` : nothing}
    </summary>
    <pre class="quoted-text mono">${text || NO_LICENCE_FILE}</pre>
  </details>
`;

export async function showTerms(): Promise<void> {
  // The import at the top is for types and is erased. This one runs on the call, so the licence
  // texts are not loaded along with this module, and a failed load rejects before a modal opens.
  const { components } = await import('virtual:third-party-licences');
  openModal({
    id: 'qv-terms-modal',
    title: 'License',
    subtitle: `${PRODUCT_NAME} includes these libraries and fonts, each under its own licence.`,
    icon: 'file',
    width: 720,
    height: 640,
    body: () => html`<div class="licence-list">${components.map(componentView)}</div>`,
    footer: ({ close }) => button({ label: 'Close', className: 'btn primary', command: close }),
  });
}
