import { SLOTS, type Slot } from '#core/slots';
import { CAMJobStack } from '#engines/cam';
import { formatBoxFromPx, getEffectiveDpi } from '#features/compare';
import { runCAMClearanceScan } from './dfm/scan';
import { expandUploadedCAMFiles } from './intake/expand';
import { promptCAMCompare, promptIPCD356Netlist, stageAndPromptCAMFiles } from './intake/prompts';
import { stageUploadedCAMFiles } from './intake/staging';
import { showCAMPreCompareModal } from './setup/dialog';
import { executeConfiguredCAMCompare, reRenderActiveCAMLayers } from './stack/stack-compare';
import { firstLayerOf, type LayerKind, looseLayers } from './state/layers';
import { activeParse, ensureParsed, getParseKey, getParseOptions } from './state/parsing';
import { CAMState } from './state/state';
import { openBOMOverlayModal } from './tools/bom-locator';
import { openPCBStackupCalculator } from './tools/calculator';
import { openNetTracerModal } from './tools/net-tracer';
import { updateCAMSidebarPane } from './view/pane';
import { showCAMWorkbenchModal } from './workbench/dialog';

const PARSED_FIELDS = { gerber: 'parsedGerber', drill: 'parsedDrill', netlist: 'parsedIPC' } as const;

const activeParses = (): PropertyDescriptorMap =>
  Object.fromEntries(
    SLOTS.flatMap((slot) =>
      (['gerber', 'drill', 'netlist'] as const).map((kind) => [
        `${PARSED_FIELDS[kind]}${slot}`,
        { get: () => activeParse(slot, kind) ?? null },
      ]),
    ),
  );

/** The names by which scripts know this feature, page-wide and as members of `UIRibbon`. */
export const camWorkbenchAutomation = () => ({
  CAMState: Object.assign(Object.defineProperties(CAMState, activeParses()), {
    getParseKey,
    getParseOptions,
    ensureParsed,
    getEffectiveDpi,
    formatBoxFromPx,
  }),
  executeConfiguredCAMCompare,
  expandUploadedCAMFiles,
  openBOMOverlayModal,
  openNetTracerModal,
  openPCBStackupCalculator,
  promptCAMCompare,
  promptIPCD356Netlist,
  reRenderActiveCAMLayers,
  runCAMClearanceScan,
  showCAMPreCompareModal,
  showCAMWorkbenchModal,
  stageAndPromptCAMFiles,
  stageUploadedCAMFiles,
  updateCAMSidebarPane,
});

const EXTENSIONS: Record<LayerKind, string> = { gerber: 'gbr', drill: 'drl', netlist: 'ipc' };

const layerText = (slot: Slot, kind: LayerKind): PropertyDescriptor => ({
  get: () => firstLayerOf(slot, kind)?.text ?? null,
  set(text: string | null) {
    if (text)
      looseLayers[slot][kind] = CAMJobStack.createLayerEntry({ name: `Layer_${slot}.${EXTENSIONS[kind]}`, text });
    else delete looseLayers[slot][kind];
  },
});

/** The text of each revision's first layer of a kind, for scripts to read and write. */
export const camWorkbenchVariables = (): PropertyDescriptorMap => ({
  __lastGerberA: layerText('A', 'gerber'),
  __lastGerberB: layerText('B', 'gerber'),
  __lastDrill: layerText('A', 'drill'),
  __lastDrillB: layerText('B', 'drill'),
  __lastIPCA: layerText('A', 'netlist'),
  __lastIPCB: layerText('B', 'netlist'),
});
