/*
 * Starts the app: platform and frame first, then the features, then the frame's keys, and last the
 * view to show. The order of the calls matters, as later steps rely on what earlier ones have set
 * up.
 */
import type { LaunchView } from '#bridge/page';
import { initCamWorkbench } from '#features/cam-workbench';
import { initCompare } from '#features/compare';
import { initDxfStudio } from '#features/dxf-studio';
import { initDxfWorkbench } from '#features/dxf-workbench';
import { initMarkup } from '#features/markup';
import { initPdfStudio } from '#features/pdf-studio';
import { initReview } from '#features/review';
import { formatKeyCap, initWorkspace } from '#features/workspace';
import { initErrorBoundary } from '#platform/error-boundary';
import { loadPrefs, PREF } from '#platform/preferences';
import { initShellBridge } from '#platform/shell-bridge';
import { initHeldInput } from '#ui/held-input';
import { initKit } from '#ui/kit';
import { publishAutomation } from './automation';
import { initFrame } from './frame';
import { initFrameKeys } from './keys/dispatch';
import { warnOfOldBrowser } from './old-browser';
import { initShellApi, showLaunchView } from './shell-api';

/**
 * The key type admits null because get('view') returns null when the address has no such
 * parameter. Then, as for an unknown name, the lookup gives undefined and PREF.startView is used.
 * 'studio' is a second name for 'edit'.
 */
const VIEW_PARAMETERS = new Map<string | null, LaunchView>([
  ['edit', 'edit'],
  ['studio', 'edit'],
  ['dxf', 'dxf'],
  ['cam', 'cam'],
  ['compare', 'compare'],
]);

initErrorBoundary();
initShellBridge();
initHeldInput(formatKeyCap);
// Must run before showLaunchView below, whose fallback reads PREF.startView.
loadPrefs();
initKit();
initFrame();

// The features, each after those it builds on.
initCompare();
initMarkup();
initCamWorkbench();
initDxfWorkbench();
initReview();
initPdfStudio();
initDxfStudio();
initWorkspace();
initFrameKeys();

publishAutomation();
showLaunchView(VIEW_PARAMETERS.get(new URLSearchParams(location.search).get('view')) ?? PREF.startView);
warnOfOldBrowser();
document.body.dataset.ready = 'true';
initShellApi();
