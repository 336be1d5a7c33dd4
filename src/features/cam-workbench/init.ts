/*
 * Plugs the CAM workbench into the comparison feature. One call registers the commands, adds the
 * controls and the pane, hands providers and painters to the registries of the comparison, and
 * subscribes to its events. From then on control comes in through these callbacks: the comparison
 * asks them about its pages and sheets, and its events lead to the session code.
 */
import { CAM_PAGE } from '#engines/cam';
import {
  compareChanged,
  documentsChanged,
  drawingFitProviders,
  exclusionProviders,
  fileRoutes,
  overlayPainters,
  pageLabelProviders,
  pageProblemProviders,
  painted,
  regionProviders,
  sheetScaleProviders,
  sheetSessions,
  showCompareTab,
  slotsSwapped,
} from '#features/compare';
import { camViewRequested } from '#platform/external-files';
import { registerCommands } from '#ui/commands';
import { CAM_COMMANDS } from './commands';
import { paintLocatedAlert } from './dfm/locate';
import { camFileRoute } from './intake/open-file';
import { areSheetsOutdated, comparedFiles, describeSheetSettings } from './sheets/basis';
import { boardPixelsPerInch, boardToCAMPage } from './sheets/board-mapping';
import { describeLeftOut } from './sheets/left-out';
import { camRegionProvider, needsAligning, pageProblem } from './sheets/page-regions';
import { followDocuments, followPage, followSwap } from './sheets/session';
import { inexactLayers, pagesSharingLayersWith } from './sheets/sheets';
import { statedRegionProvider } from './sheets/stated-regions';
import { alignBoards } from './stack/align-boards';
import { reRenderActiveCAMLayers } from './stack/stack-compare';
import { CAMState, camChanged } from './state/state';
import { paintPins } from './tools/pins';
import { addCAMControls } from './view/entry-points';
import { addCAMPane } from './view/pane';
import './view/cam-workbench.css';

export function initCamWorkbench(): void {
  registerCommands(CAM_COMMANDS);
  addCAMControls();
  addCAMPane();

  fileRoutes.add(camFileRoute);
  sheetSessions.add({
    // A function and not a value, so that the state is read at each call instead of once at
    // registration.
    isActive: () => CAMState._isActiveCAMSession,
    isDark: () => true,
    isOutdated: areSheetsOutdated,
    describeSettings: describeSheetSettings,
    comparedFiles,
    needsAligning,
    alignSources: alignBoards,
    redraw: () => reRenderActiveCAMLayers({ quiet: true }),
  });
  sheetScaleProviders.add({ kind: 'cam', pixelsPerInch: boardPixelsPerInch });
  drawingFitProviders.add({ pageSize: CAM_PAGE, fit: boardToCAMPage, pagesSharingWith: pagesSharingLayersWith });
  regionProviders.add(camRegionProvider);
  regionProviders.add(statedRegionProvider);
  // Pages count from 1 and the labels from 0, so page 1 takes the label at index 0.
  pageLabelProviders.add((page) => CAMState.activeStackPageLabels[page - 1]);
  pageProblemProviders.add(pageProblem);
  exclusionProviders.add(describeLeftOut);
  // Where inexactLayers gives nothing, this yields an empty list. Flattening lets a single value
  // and a list pass alike.
  exclusionProviders.add(() => [inexactLayers() ?? []].flat());
  overlayPainters.add(paintPins);
  overlayPainters.add(paintLocatedAlert);

  documentsChanged.on(followDocuments);
  slotsSwapped.on(followSwap);
  painted.on(followPage);
  // Passes each change of the CAM state on, so that whoever listens to the comparison hears of it
  // too, for instance when an alert has been located.
  camChanged.on(compareChanged.emit);
  camViewRequested.on(() => showCompareTab('cam'));
}
