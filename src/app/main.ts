import { initErrorBoundary } from '#platform/error-boundary';
import { loadPrefs, PREF } from '#platform/preferences';
import { initKit } from '#ui/kit';
import { setView, type ViewName } from '#ui/views';
import { publishAutomation } from './automation';
import { initFrame } from './frame';

const VIEW_PARAMETERS = new Map<string | null, ViewName>([
  ['edit', 'edit'],
  ['studio', 'edit'],
  ['dxf', 'dxf'],
  ['cam', 'compare'],
  ['compare', 'compare'],
]);

initErrorBoundary();
loadPrefs();
initKit();
initFrame();

// The features, each after those it builds on.

publishAutomation();
setView(VIEW_PARAMETERS.get(new URLSearchParams(location.search).get('view')) ?? PREF.startView);
document.body.dataset.ready = 'true';
