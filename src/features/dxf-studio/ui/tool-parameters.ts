/** What the ribbon's fields accept for the sizes that the tools work with. */
import { clamp } from '#core/geometry';
import { parseDecimal, parseWhole } from '#core/numbers';
import { StudioState } from '../document/state';

/** Nothing leaves the parameter as it is. */
type Reading = (text: string) => number | undefined;

const length =
  (isAccepted: (value: number) => boolean): Reading =>
  (text) => {
    const value = parseDecimal(text);
    // The test against undefined, not for truthiness, lets an accepted 0 through, as a fillet
    // radius needs.
    return value !== undefined && isAccepted(value) ? value : undefined;
  };

const positive = length((value) => value > 0);
const notNegative = length((value) => value >= 0);
/**
 * A typed 0 counts like unreadable text and gives 6; other numbers are clamped, so 2 becomes 3 and
 * 50 becomes 36.
 */
const sideCount: Reading = (text) => clamp(parseWhole(text) || 6, 3, 36);
const arraySize: Reading = (text) => Math.max(1, parseWhole(text) || 3);

const READINGS = {
  offsetDistance: positive,
  filletRadius: notNegative,
  chamferDist1: notNegative,
  polygonSides: sideCount,
  arrayRows: arraySize,
  arrayCols: arraySize,
  textHeight: positive,
};

export type ToolParameter = keyof typeof READINGS;

export function setToolParameter(parameter: ToolParameter, text: string): void {
  const value = READINGS[parameter](text);
  if (value === undefined) return;
  StudioState[parameter] = value;
  // One field sets both chamfer distances, so a new first distance overwrites whatever
  // chamferDist2 held; rejected text has returned by now and touches neither.
  if (parameter === 'chamferDist1') StudioState.chamferDist2 = value;
}
