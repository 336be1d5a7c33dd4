/** The inspector's fields apply what is typed when they are left. This leaves the one that has the focus. */
export function commitTyping(): void {
  const field = document.activeElement;
  if (field instanceof HTMLElement && field.closest('#dxf-props-dock')) field.blur();
}
