/*
 * Deals with locked PDFs in two ways: a notice that tells the user to unlock the file first, and a
 * dialog that asks for the password when the PDF renderer calls for one.
 */
import { html } from 'lit-html';
import { setPasswordPrompt } from '#platform/pdf-renderer';
import { button } from './controls';
import { dialog } from './dialog/dialog';
import { openModal } from './modal';
import { showToast } from './toast';

const NOTICE =
  'This document is password-protected or encrypted. Please decrypt or unlock the file before comparing or markup.';
const NOTICE_DURATION_MS = 4500;

/**
 * Answers the notice's text as well as showing it, so a caller can pass the same words on.
 */
export function showEncryptedPdfNotice(name?: string): string {
  showToast(NOTICE, NOTICE_DURATION_MS);
  openModal({
    id: 'qv-encrypted-modal',
    title: name ? `Protected Document (${name})` : 'Encrypted PDF',
    icon: 'lock',
    body: () => html`<p>${NOTICE}</p>`,
    footer: ({ close }) => button({ label: 'OK', className: 'btn primary', command: close }),
  });
  return NOTICE;
}

export function initPasswordPrompt(): void {
  // The handler is given to the renderer once and runs at each request; `afterWrongPassword`
  // changes only the title.
  setPasswordPrompt(async (afterWrongPassword, fileName) => {
    const answer = await dialog(
      afterWrongPassword ? 'Wrong password - try again' : 'This PDF is password-protected',
      [
        { type: 'password', id: 'password', label: fileName ? `Password of ${fileName}` : 'Password' },
        { type: 'note', text: 'The password is kept only while Orvane Pro is open.' },
      ],
      'Unlock',
    );
    // Without an answer from the dialog this is `undefined`, not an empty password.
    return answer?.password;
  });
}
