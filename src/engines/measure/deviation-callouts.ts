/**
 * Callouts that bound how far a surface or a feature may deviate: of form, orientation, place and run-out, and of
 * roughness. They have an upper limit alone, and no tolerance is added to it.
 */
import { MAGNITUDE } from './callout-units';

/** "∠" is left out, since it stands before plain angles too. */
const SIGN = '[⌖⏥⊥⟂∥⫽◎○⌭⌓⌒↗⌰⌯―⏤≡]|//';
const NAME = [
  '(?:true )?position',
  'flatness',
  'straightness',
  'circularity',
  'roundness',
  'cylindricity',
  'perpendicularity',
  'squareness',
  'parallelism',
  'angularity',
  'concentricity',
  'coaxiality',
  'symmetry',
  '(?:circular |total )?run-?out',
  'profile(?: of a (?:line|surface))?',
].join('|');

/** Blanks, and the lines between the compartments of a frame. */
const GAP = String.raw`[\s|[\]]`;
const LENGTH = String.raw`(?:\s*(?:mm|[µu]m|mils?|in|")(?![a-z]))?`;
/** Not the letters that stand for a material condition, which would add to the tolerance. */
const DATUM = '-?[A-HJKNP-Z](?:-[A-HJKNP-Z])?-?(?![a-z])';
const MAX = String.raw`(?:\s*max(?:imum)?\.?)?`;
const GEOMETRIC = new RegExp(
  String.raw`^${GAP}*(?:${SIGN}|${NAME})(?:${GAP}|:)*(?:S?[⌀Ø∅Φ]\s*)?(${MAGNITUDE}${LENGTH})${MAX}((?:${GAP}+${DATUM})*)${GAP}*$`,
  'i',
);
const ROUGHNESS = new RegExp(
  String.raw`^R(?:[apqtvyz]|max)${MAX}\s*:?\s*(${MAGNITUDE}(?:\s*[µu](?:m|in))?)${MAX}$`,
  'i',
);

/** Without a datum a larger number may be the size of the feature that is named. */
const LARGEST_WITHOUT_DATUM = 1;
const LARGEST_WITH_DATUM = 10;
const SMALL_UNIT = /[µu]m|mil/i;

/** With its unit, when one is stated. */
export function deviationLimit(callout: string): string | undefined {
  const roughness = ROUGHNESS.exec(callout);
  if (roughness) return roughness[1];
  const [, limit, datums] = GEOMETRIC.exec(callout) ?? [];
  if (!limit) return undefined;
  const largest = datums ? LARGEST_WITH_DATUM : LARGEST_WITHOUT_DATUM;
  const isTolerance = SMALL_UNIT.test(limit) || Number.parseFloat(limit.replace(',', '.')) < largest;
  return isTolerance ? limit : undefined;
}
