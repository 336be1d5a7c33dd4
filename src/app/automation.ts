/*
 * Gathers functions and records from across the program and puts them on the window for automation
 * scripts. One function collects the names into a single object, whose type is exported for the
 * scripts' use. Publishing copies that object onto the window, then defines properties for the
 * values that have to stay live. Some sources are plain objects and others are functions that are
 * called at the moment of publishing.
 */
import { CAMEngine } from '#engines/cam';
import { DXFCompareCore, DXFEngine, decodeDXFBytes, dxfBytesToPDF } from '#engines/dxf';
import { camSwitches, camWorkbenchAutomation, camWorkbenchVariables } from '#features/cam-workbench';
import { compareAutomation } from '#features/compare';
import { dxfStudioAutomation } from '#features/dxf-studio';
import { dxfSwitches, dxfWorkbenchAutomation } from '#features/dxf-workbench';
import { markupAutomation } from '#features/markup';
import { pdfStudioAutomation } from '#features/pdf-studio';
import { reviewAutomation } from '#features/review';
import { workspaceAutomation } from '#features/workspace';
import { diagnostics } from '#platform/error-boundary';
import { native } from '#platform/native';
import { PREF, savePrefs } from '#platform/preferences';
import { addRecent } from '#platform/recent-files';
import { isDirty } from '#platform/unsaved-work';
import { ACT, isCommandRunning } from '#ui/commands';
import { dialog } from '#ui/dialog/dialog';
import { IC, ic } from '#ui/icons/icon';
import { keyOf } from '#ui/keys';
import { showCtx } from '#ui/menu';
import { busy, qvProgress } from '#ui/progress';
import { showEncryptedPdfNotice } from '#ui/protected-pdf';
import { setTheme } from '#ui/theme';
import { showToast } from '#ui/toast';
import { setUnitSystem } from '#ui/unit-system';
import { setView, updateTitle } from '#ui/views';
import { showTerms } from './about/licences';
import { showQuickGuideModal } from './guide/guide';
import { dispatchShortcutKey } from './keys/dispatch';
import { KEYS } from './keys/table';
import { MENUS } from './menus/menus';
import { openExternal, openExternalPair } from './shell-api';

/**
 * Scripts can reach the toast as qvToast and as showToast; both are the same function.
 */
const kitAutomation = {
  ACT,
  IC,
  PREF,
  addRecent,
  busy,
  diagnostics,
  dialog,
  ic,
  isCommandRunning,
  isDirty,
  keyOf,
  native,
  openExternal,
  openExternalPair,
  qvProgress,
  qvToast: showToast,
  savePrefs,
  setTheme,
  setUnitSystem,
  setView,
  showCtx,
  showEncryptedPdfNotice,
  showToast,
  updateTitle,
};

/**
 * The wrapper qvHelp passes no argument on, so it opens the guide on all topics, while
 * showQuickGuideModal lets a script name the first tab.
 */
const frameAutomation = { MENUS, qvHelp: () => showQuickGuideModal(), showQuickGuideModal, showTerms };

const dxfAutomation = { DXFCompareCore, DXFEngine, decodeDXFBytes, dxfBytesToPDF };

/** Scripts reach the workbenches and the workspace both by their own names and as members of `UIRibbon`. */
function ribbonNames() {
  // Called once and kept, so that the FiducialAligner under UIRibbon and the one among the plain
  // names come from the same result.
  const markup = markupAutomation();
  const { CompareHistory, getCurtainPct, isCurtainActive, setCompareMode, setCurtainMode, updateCurtainClip } =
    compareAutomation;
  // Built once and spread twice, into UIRibbon and into the returned names, so that a script gets
  // the same members by either route.
  const workbenches = {
    ...camWorkbenchAutomation(),
    ...dxfWorkbenchAutomation(),
    ...reviewAutomation(),
    ...workspaceAutomation(),
  };
  const UIRibbon = {
    /** Start-up has built the ribbon by the time a script runs, so this only brings it up to date. */
    init: compareAutomation.syncCompareHud,
    ...{ CompareHistory, getCurtainPct, isCurtainActive, setCompareMode, setCurtainMode, updateCurtainClip },
    FiducialAligner: markup.FiducialAligner,
    qvToast: showToast,
    setUnitSystem,
    ...workbenches,
  };
  return { ...markup, ...workbenches, UIRibbon };
}

/**
 * A function rather than a constant, so that the factories in it run when names are published and
 * not while modules load. Where two sources share a name, the later spread wins.
 */
const pageNames = () => ({
  ...kitAutomation,
  KEYS,
  dispatchShortcutKey,
  ...frameAutomation,
  CAMEngine,
  ...dxfAutomation,
  ...compareAutomation,
  ...ribbonNames(),
  ...pdfStudioAutomation(),
  ...dxfStudioAutomation,
});

/** What an automation script finds on `window`. */
export type Automation = ReturnType<typeof pageNames>;

/** Names that a script assigns to: they read and write the feature's own record. */
function publishSwitches(switches: Record<string, boolean>): void {
  // Each property passes reads and writes through to the feature's record. A copied boolean would
  // stay as it was when the feature changed its own, and a script's assignment would not reach the
  // feature.
  for (const name of Object.keys(switches)) {
    // Configurable, so that publishing a second time redefines the property instead of throwing.
    Object.defineProperty(window, name, {
      configurable: true,
      get: () => switches[name],
      set(value) {
        switches[name] = Boolean(value);
      },
    });
  }
}

/** The one place that puts names on `window`. They are for scripts; no product code reads them back. */
export function publishAutomation(): void {
  // Copies the values as they are at this moment. What changes later needs the properties defined
  // below; camWorkbenchVariables returns property descriptors for that, not values.
  Object.assign(window, pageNames());
  Object.defineProperties(window, camWorkbenchVariables());
  publishSwitches(camSwitches);
  publishSwitches(dxfSwitches);
}
