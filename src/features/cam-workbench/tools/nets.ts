import { qvRedrawOverlay } from '#features/compare';
import { inspected } from '../state/parsing';
import { CAMState, type NetNode } from '../state/state';

const DEMONSTRATION_PINS: readonly [net: string, refDes: string, pin: string, xIn: number, yIn: number][] = [
  ['VIN_24V', 'F1', '1', 0.45, 0.85],
  ['VIN_24V', 'U1', '2', 1.1, 0.85],
  ['VCC_5V', 'U1', '8', 1.45, 0.85],
  ['VCC_5V', 'C1', '1', 1.85, 0.65],
  ['VCC_5V', 'C2', '1', 2.15, 0.65],
  ['SENSE_P', 'R1', '1', 1.6, 0.45],
  ['GND', 'C1', '2', 1.85, 0.25],
  ['GND', 'U1', '4', 1.25, 0.25],
];

/** The test points of the loaded netlist, even if it has none; a demonstration only while no netlist is loaded. */
export function netNodes(): NetNode[] {
  const records =
    inspected('netlist')?.records ??
    DEMONSTRATION_PINS.map(([net, refDes, pin, xIn, yIn]) => ({ net, refDes, pin, xIn, yIn }));
  return records.map(({ net, refDes, pin, xIn, yIn }) => ({
    net: net || 'N/C',
    netName: net || 'N/C',
    refDes,
    pin,
    xIn,
    yIn,
  }));
}

/** Marks the pins of a net on the sheet, or none. The layer pages show it from their next drawing. */
export function highlightNet(net: string | null): void {
  CAMState.highlightNet = net;
  CAMState.highlightedNodes = net === null ? [] : netNodes().filter((node) => node.net === net);
  qvRedrawOverlay();
}
