/** What `npm start` and `npm test` need, each put in place only when it is missing. */
import { findBrowser } from './browser.js';
import { ensureBuild } from './build.js';
import { ensurePackages } from './packages.js';
import { run, say, which } from './project.js';
import { installSystemPackages } from './system-packages.js';

const LEAST_NODE = '20.19';
const IS_LINUX = process.platform === 'linux';

/** The independent readers that check written files, by Debian package. */
const READERS = {
  'poppler-utils': () => which('pdftoppm'),
  qpdf: () => which('qpdf'),
  unzip: () => which('unzip'),
  'python3-ezdxf': () => {
    const probe = 'import importlib.util, sys; sys.exit(not importlib.util.find_spec("ezdxf"))';
    return run('/usr/bin/python3', ['-c', probe], { stdio: 'ignore' });
  },
};

/** The desktop on which the real window is tested, by Debian package. */
const TEST_DESKTOP = {
  xvfb: () => which('Xvfb'),
  openbox: () => which('openbox'),
  xdotool: () => which('xdotool'),
  zenity: () => which('zenity'),
};

function checkNode() {
  if (process.versions.node.localeCompare(LEAST_NODE, 'en', { numeric: true }) < 0) {
    throw new Error(`Node ${LEAST_NODE} or later is needed; this is ${process.versions.node}.`);
  }
}

async function ensureBrowser() {
  const installed = await findBrowser();
  if (installed) return installed;
  // A bare system has no fonts, and the browser does not depend on any.
  await installSystemPackages(['chromium', 'fonts-liberation', 'fonts-dejavu-core']);
  const browser = await findBrowser();
  if (!browser) throw new Error('Please install Chromium, Chrome or Edge, or name one in ORVANE_BROWSER.');
  return browser;
}

/** Without a display no dialog is ever shown, and the program can start without them. */
async function ensureDialogs() {
  const hasDisplay = process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
  if (!IS_LINUX || !hasDisplay || which('zenity') || which('kdialog')) return;
  if (!(await installSystemPackages(['zenity']))) say('Please install zenity or kdialog: the file dialogs need one.');
}

async function ensureTestTools() {
  const tools = Object.entries({ ...READERS, ...(IS_LINUX ? TEST_DESKTOP : {}) });
  const missing = tools.filter(([, isPresent]) => !isPresent()).map(([name]) => name);
  if (missing.length > 0 && !(await installSystemPackages(missing))) {
    throw new Error(`Please install ${missing.join(', ')}: the tests need them.`);
  }
}

/**
 * Answers the browser's executable, or ends the process with one line that says what is missing.
 * @param {() => Promise<void>} ensureTools
 */
async function prepare(ensureTools) {
  try {
    checkNode();
    await ensurePackages();
    const browser = await ensureBrowser();
    await ensureTools();
    await ensureBuild();
    return browser;
  } catch (error) {
    say(error instanceof Error ? error.message : String(error));
    return process.exit(1);
  }
}

export const prepareToStart = () => prepare(ensureDialogs);
export const prepareToTest = () => prepare(ensureTestTools);
