/*
 * Writes the Gerber text of a small sample board, one file per copper layer, in inches or
 * millimetres. All positions are laid out in inches, and `size` and `at` turn them into the chosen
 * dialect. The layer's number decides its name, extension, stated function and shift.
 */
import { fixed, MM_PER_INCH } from '#core/numbers';
import { startsMetric } from '../formats/parse-options';

const DIALECTS = {
  english: { title: 'English IN', format: 'X24Y24', unit: 'IN', perInch: 1, decimals: 4 },
  metric: { title: 'Metric MM', format: 'X33Y33', unit: 'MM', perInch: MM_PER_INCH, decimals: 3 },
};

const STAGGER_INCHES = 0.04;
const REV_B_MOVE_INCHES = 0.08;

function placeInStack(layer: number, count: number) {
  // Tested before the last layer, so a stack of one layer is a top.
  if (layer === 1) return { word: 'Top', position: 'Top', extension: 'gtl' };
  if (layer === count) return { word: 'Bot', position: 'Bot', extension: 'gbl' };
  return { word: `Inner${layer - 1}`, position: 'Inr', extension: `g${layer - 1}` };
}

/** Two pads and a track on every layer; Rev B moves one pad of the top layer. */
export function generateSampleMultiLayerStack(
  layerCount = 8,
  isRevB = false,
  units = 'IN',
): { name: string; text: string }[] {
  const { title, format, unit, perInch, decimals } = DIALECTS[startsMetric({ units }) ? 'metric' : 'english'];
  const size = (inches: number): string => fixed(inches * perInch, decimals);
  // Whole numbers without a point, so `decimals` must agree with `format`: 0.54 inches gives 5400
  // in English and 13716 in metric.
  const at = (x: number, y: number): string =>
    `X${Math.round(x * perInch * 10 ** decimals)}Y${Math.round(y * perInch * 10 ** decimals)}`;

  return Array.from({ length: layerCount }, (_, index) => {
    const layer = index + 1;
    const { word, position, extension } = placeInStack(layer, layerCount);
    // Starts over at every tenth layer, which gets no shift.
    const offset = (layer % 10) * STAGGER_INCHES;
    const start = 0.5 + offset;
    // On Rev B's top layer this is 1.92 instead of 1.84, which moves the second pad and the
    // track's corner and end with it.
    const endX = 1.8 + offset + (isRevB && layer === 1 ? REV_B_MOVE_INCHES : 0);
    const endY = 1.2 + offset;
    const lines = [
      `G04 Orvane Pro Multi-Layer Stackup Layer ${layer} of ${layerCount} (${title})*`,
      `%TF.FileFunction,Copper,L${layer},${position}*%`,
      `%FSLA${format}*%`,
      `%MO${unit}*%`,
      `%ADD10C,${size(0.01)}*%`,
      `%ADD11C,${size(0.05)}*%`,
      'D11*',
      `${at(start, start)}D03*`,
      `${at(endX, endY)}D03*`,
      'D10*',
      `${at(start, start)}D02*`,
      `${at(endX, start)}D01*`,
      `${at(endX, endY)}D01*`,
      'M02*',
    ];
    return { name: `Board_L${layer}_${word}_Rev${isRevB ? 'B' : 'A'}.${extension}`, text: lines.join('\n') };
  });
}
