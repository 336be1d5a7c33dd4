/** The window maps this name to the server's port, so the origin, and with it the stored settings, outlives a run. */
export const PAGE_HOST = 'orvane.localhost';
export const PAGE_ORIGIN = `http://${PAGE_HOST}`;

export const TITLE = 'Orvane Pro';
export const START_SIZE = { width: 1500, height: 920 };
export const LEAST_SIZE = { width: 980, height: 600 };

/** What the window shows for the moment that it takes to attach to it, before the real page may run. */
export const HOLDING_PATH = '/starting';
export const HOLDING_PAGE = `<!doctype html>
<title>${TITLE}</title>
<link rel="icon" href="/icon.png">
<style>
  html { background: #f2f5f3 }
  @media (prefers-color-scheme: dark) { html { background: #0b100e } }
</style>`;
