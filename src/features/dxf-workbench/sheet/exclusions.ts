/** What a report says was not compared. Signers learn to ignore a caveat that is always there, so each must be earned. */
import { SLOTS } from '#core/slots';
import { compareNatural } from '#core/text';
import { type DXFParser, plottedLayers } from '#engines/dxf';
import { notComparedNotice } from '../state/left-out';
import { defaultTolerance, roundedTolerance } from '../state/state';
import { proxyIn } from './doc-proxy';
import type { SheetComparison } from './sheet-comparison';

/**
 * Leaves the unit out for a unitless drawing, so the text is the bare rounded number.
 */
export const describeLength = (length: number, { unitName }: DXFParser): string =>
  `${roundedTolerance(length)}${unitName === 'unitless' ? '' : ` ${unitName}`}`;

function passedOver({ options: { tol = 0 }, revA }: SheetComparison): string[] {
  // Both sides are rounded before they are compared, so a tolerance that exceeds the default by
  // less than rounding shows adds no caveat. A missing `tol` counts as 0.
  const isCoarse = roundedTolerance(tol) > roundedTolerance(defaultTolerance());
  return isCoarse ? [`DXF changes within ${describeLength(tol, revA)}`] : [];
}

export function exclusions(): string[] {
  const proxies = SLOTS.flatMap((slot) => proxyIn(slot) ?? []);
  if (proxies.length === 0) return [];
  // `makeProxies` hands one hidden set and one comparison to both slots, so the first proxy can
  // speak for the sheet.
  const [{ hiddenLayers, comparison }] = proxies;
  const plotted = new Set(proxies.flatMap(({ dxfParser }) => [...plottedLayers(dxfParser)]));
  // A hidden layer is named if at least one of the drawings plots it, since otherwise hiding it
  // leaves nothing out.
  const layers = [...hiddenLayers].filter((name) => plotted.has(name)).sort(compareNatural);
  return [
    layers.length > 0 ? `DXF layers off, frozen or not chosen (${layers.length}): ${layers.join(', ')}` : [],
    comparison?.options.ignoreText ? 'All DXF text' : [],
    comparison?.options.ignoreDimensions ? 'All DXF dimensions' : [],
    comparison ? passedOver(comparison) : [],
    proxies.flatMap(({ slot, dxfParser }) => {
      const notice = notComparedNotice(dxfParser, comparison !== null);
      return notice ? `Rev ${slot}. ${notice}` : [];
    }),
  ].flat();
}
