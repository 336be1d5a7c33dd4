/*
 * Shows the shortcut editor in a modal, of which there is one at a time, found again by its id.
 * The modal takes its pieces from the editor view and lists the manager's change event among its
 * signals. A recording ends when the modal closes, so that no later key is bound by surprise.
 */
import { render } from 'lit-html';
import { findModal, type Modal, openModal } from '#ui/modal';
import { element } from '#ui/mount';
import { EDITOR_TITLE, editorBadge, editorBody, editorFooter, resetAllButton, shortcutEditor } from './editor-view';
import { shortcutsChanged, stopRecording } from './manager';

const MODAL_ID = 'qv-keyboard-hud-modal';

function openEditor(): Modal {
  const modal = openModal({
    id: MODAL_ID,
    icon: 'keyboard',
    title: EDITOR_TITLE,
    badge: editorBadge,
    width: 1020,
    height: 800,
    closeId: 'qv-hud-close-btn',
    header: resetAllButton,
    body: editorBody,
    footer: editorFooter,
    signals: [shortcutsChanged],
    onClose: stopRecording,
  });
  modal.element.ariaLabel = 'Keyboard Shortcuts HUD';
  return modal;
}

/** Opens the editor, or draws it again where it stands. */
export function showKeyboardHUD(): HTMLElement {
  const modal = findModal(MODAL_ID) ?? openEditor();
  modal.flush();
  return modal.element;
}

export function closeKeyboardHUD(): void {
  // Works without an open modal too, so a recording begun elsewhere also ends.
  stopRecording();
  findModal(MODAL_ID)?.close();
}

/** The editor as it stands, in plain markup for scripts. */
export function buildKeyboardHUDHTML(): string {
  const host = element('div');
  render(shortcutEditor(), host);
  // The comments removed here are the markers that lit-html leaves around its dynamic parts.
  return host.innerHTML.replace(/<!--.*?-->/g, '');
}
