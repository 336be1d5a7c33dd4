/*
 * Binds the commands of the CAM workbench to the functions that carry them out, and adds their
 * signatures to the command interface of the UI, so that calls from elsewhere are type-checked.
 * The table holds references only and runs nothing until init.ts has registered it. Changed
 * display settings and a changed IPC class are applied here too, together with the redraw or scan
 * that follows from them.
 */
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
import { CLASS_LABELS } from './view/ipc-classes';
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

export function changeDisplay(settings: Partial<CAMSettings>): Promise<void> {
  // Stored before the redraw starts. The promise returned is that of the redraw, so a caller can
  // wait for it.
  setCAMSettings(settings);
  return reRenderActiveCAMLayers();
}

/** Puts a class in force and says so. A single pair of layers is quick to check, and is checked again at once. */
export async function chooseIPCClass(ipcClass: IPCClass): Promise<void> {
  setIPCClass(ipcClass);
  // The scan reads the rules in force, so the class has to be set first. A finished scan shows a
  // toast of its own that names the rules.
  if (hasLooseGerberPair()) await runCAMClearanceScan();
  else showToast(`Selected ${CLASS_LABELS[ipcClass].ribbon}`);
}
