import type { IPCClass } from '#engines/cam';
import { showToast } from '#ui/toast';
import { hasLooseGerberPair, runCAMClearanceScan } from './dfm/scan';
import { promptCAMCompare, promptIPCD356Netlist } from './intake/prompts';
import { showCAMPreCompareModal } from './setup/dialog';
import { reRenderActiveCAMLayers } from './stack/stack-compare';
import { setIPCClass } from './state/rules';
import { type CAMSettings, setCAMSettings } from './state/state';
import { openBOMOverlayModal } from './tools/bom-locator';
import { openPCBStackupCalculator } from './tools/calculator';
import { openNetTracerModal } from './tools/net-tracer';
import { showCAMWorkbenchModal, type WorkbenchTab } from './workbench/dialog';

declare module '#ui/commands' {
  interface Commands {
    camOpen(): Promise<void>;
    camNetlist(): Promise<void>;
    camSetup(): void;
    camWorkbench(tab?: WorkbenchTab): void;
    camScan(): Promise<void>;
    netTracer(): void;
    pcbCalculator(): void;
    bomLocator(): void;
  }
}

export const CAM_COMMANDS = {
  camOpen: promptCAMCompare,
  camNetlist: promptIPCD356Netlist,
  camSetup: showCAMPreCompareModal,
  camWorkbench: showCAMWorkbenchModal,
  camScan: runCAMClearanceScan,
  netTracer: openNetTracerModal,
  pcbCalculator: openPCBStackupCalculator,
  bomLocator: openBOMOverlayModal,
};

export const CLASS_LABELS: Readonly<Record<IPCClass, string>> = {
  class1: 'Class 1 (6 mil / 0.15mm)',
  class2: 'Class 2 (4 mil / 0.10mm)',
  class3: 'Class 3 (3 mil / 0.08mm)',
  hdi: 'HDI (2 mil / 0.05mm)',
};

export function changeDisplay(settings: Partial<CAMSettings>): Promise<void> {
  setCAMSettings(settings);
  return reRenderActiveCAMLayers();
}

/** Puts a class in force and says so. A single pair of layers is quick to check, and is checked again at once. */
export async function chooseIPCClass(ipcClass: IPCClass): Promise<void> {
  setIPCClass(ipcClass);
  if (hasLooseGerberPair()) await runCAMClearanceScan();
  else showToast(`Selected ${CLASS_LABELS[ipcClass]}`);
}
