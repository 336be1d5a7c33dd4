import type { LaunchOptions } from '@playwright/test';
import { findBrowser } from '../../tools/setup/browser.js';

const installed = await findBrowser();

/** The installed browser that tests and benchmarks drive. */
export const browserPath = (): string | undefined => installed;

export const LAUNCH_OPTIONS: LaunchOptions = {
  executablePath: installed,
  // Every new window would preload the address bar's pop-ups, at more cost than most tests.
  args: [
    '--disable-features=Translate,MediaRouter,OptimizationHints,PaintHolding,WebUIOmniboxPopup,WebUIOmniboxAimPopup',
  ],
};
