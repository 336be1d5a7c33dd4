declare global {
  interface Navigator {
    keyboard?: { lock(keyCodes: string[]): Promise<void> };
  }
}

export const isFullScreen = (): boolean => document.fullscreenElement !== null;

export async function toggleFullScreen(): Promise<void> {
  if (isFullScreen()) return document.exitFullscreen();
  // Escape cancels tools and closes dialogs. Unless it is locked, the browser keeps it to leave the full screen.
  navigator.keyboard?.lock(['Escape']).catch(() => undefined);
  await document.documentElement.requestFullscreen();
}
