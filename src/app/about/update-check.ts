/*
 * Asks the native side for an update manifest and shows the outcome in a modal. Each status of the
 * answer, and a rejected call too, is turned into a Finding, and the modal draws whichever Finding
 * is current. The modal opens first with a waiting message and is refreshed once the answer is in.
 */
import { html, nothing } from 'lit-html';
import type { UpdateAnswer, UpdateManifest } from '#bridge/native';
import { messageOf } from '#core/errors';
import { native } from '#platform/native';
import { button } from '#ui/controls';
import { openModal } from '#ui/modal';
import { PRODUCT_NAME } from '#ui/views';
import { isLaterVersion } from './versions';
import './about.css';

/**
 * The tone becomes part of the notice's CSS class. The optional fields are left out of the dialog
 * when they are absent.
 */
interface Finding {
  tone: 'neutral' | 'success' | 'info' | 'warning';
  message: string;
  notes?: string;
  downloadPage?: string;
}

const failure = (reason: string): Finding => ({ tone: 'warning', message: `Could not check for updates. ${reason}` });

function findingIn(manifest: UpdateManifest): Finding {
  const { version, releaseDate, notes, downloadUrl, linuxDownloadUrl, websiteUrl } = manifest;
  const isLater = isLaterVersion(version, PRODUCT_VERSION);
  // Undefined has to be told from false before the negation below, or a version that cannot be
  // read would be reported as up to date.
  if (isLater === undefined) return failure(`"${version}" is not a version number.`);
  if (!isLater) return { tone: 'success', message: `${PRODUCT_NAME} is up to date.` };
  // On Linux the page is the first one given of linuxDownloadUrl, downloadUrl and websiteUrl;
  // elsewhere the Linux address is passed over. With none of them the dialog has no download
  // button.
  return {
    tone: 'info',
    message: `Version ${version} is available${releaseDate ? ` (released ${releaseDate})` : ''}.`,
    notes,
    downloadPage: (native.platform === 'linux' ? linuxDownloadUrl : undefined) ?? downloadUrl ?? websiteUrl,
  };
}

function findingOf(answer: UpdateAnswer): Finding {
  if (answer.status === 'ok') return findingIn(answer.manifest);
  if (answer.status === 'failed') return failure(answer.reason);
  return {
    tone: 'neutral',
    message: 'No update address is set, so nothing was checked. Set ORVANE_UPDATE_URL before starting the program.',
  };
}

const downloadButton = (address: string) =>
  button({
    id: 'qv-update-download',
    icon: 'download',
    label: 'Open Download Page',
    title: address,
    className: 'btn primary',
    command: () => native.openUrl(address),
  });

/** Downloads nothing itself: a later version is offered as a page in the system's browser. */
export async function checkForUpdates(): Promise<void> {
  // The body and footer closures read this variable whenever they are drawn, so a new value
  // followed by a refresh is enough to change the dialog.
  let finding: Finding = { tone: 'neutral', message: 'Checking for updates...' };
  const modal = openModal({
    id: 'qv-update-modal',
    title: 'Check for Updates',
    subtitle: `This is version ${PRODUCT_VERSION}.`,
    icon: 'refresh',
    width: 460,
    body: () => html`
      <p class="notice tone-${finding.tone}" role="status">${finding.message}</p>
      ${finding.notes ? html`<p class="quoted-text">${finding.notes}</p>` : nothing}
    `,
    footer: ({ close }) => [
      button({ label: 'Close', command: close }),
      finding.downloadPage ? downloadButton(finding.downloadPage) : nothing,
    ],
  });
  // The second handler turns a rejected call into a warning, so the waiting message is replaced in
  // that case too.
  finding = await native.checkUpdate().then(findingOf, (error) => failure(messageOf(error)));
  modal.refresh();
}
