import { findBrowser } from '../../tools/setup/browser.js';

const installed = await findBrowser();

/** The installed browser that tests and benchmarks drive. */
export const browserPath = (): string | undefined => installed;
