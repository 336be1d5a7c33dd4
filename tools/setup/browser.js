import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { which } from './project.js';

const COMMANDS = ['chromium', 'google-chrome-stable', 'google-chrome', 'chromium-browser', 'microsoft-edge'];
const USUAL_PLACES = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  join(process.env['ProgramFiles(x86)'] ?? '/', 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
];

/** The thorough search is the slow one, so it comes last. */
async function searchForChrome() {
  const { Launcher } = await import('chrome-launcher');
  try {
    return Launcher.getFirstInstallation();
  } catch {
    return undefined;
  }
}

/** The executable of the installed Chromium, Chrome or Edge, if there is one. */
export async function findBrowser() {
  const named = process.env.ORVANE_BROWSER;
  if (named) {
    const path = which(named) ?? resolve(named);
    if (!existsSync(path)) throw new Error(`ORVANE_BROWSER names ${named}, which does not exist.`);
    return path;
  }
  return COMMANDS.map(which).find(Boolean) ?? USUAL_PLACES.find((path) => existsSync(path)) ?? searchForChrome();
}
