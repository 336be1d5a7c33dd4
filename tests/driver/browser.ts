import { getChromePath } from 'chrome-launcher';

/** The installed browser that tests and benchmarks drive. */
export const browserPath = (): string => process.env.ORVANE_BROWSER ?? getChromePath();
