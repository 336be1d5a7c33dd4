/** What a report says was not compared. Signers learn to ignore a caveat that is always there, so each must be earned. */
import { SLOTS } from '#core/slots';
import { compareNatural } from '#core/text';
import { plottedLayers } from '#engines/dxf';
import { notComparedNotice } from '../state/left-out';
import { proxyIn } from './doc-proxy';

export function exclusions(): string[] {
  const proxies = SLOTS.flatMap((slot) => proxyIn(slot) ?? []);
  if (proxies.length === 0) return [];
  const [{ hiddenLayers, comparison }] = proxies;
  const plotted = new Set(proxies.flatMap(({ dxfParser }) => [...plottedLayers(dxfParser)]));
  const layers = [...hiddenLayers].filter((name) => plotted.has(name)).sort(compareNatural);
  return [
    layers.length > 0 ? `DXF layers off, frozen or not chosen (${layers.length}): ${layers.join(', ')}` : [],
    comparison?.options.ignoreText ? 'All DXF text' : [],
    comparison?.options.ignoreDimensions ? 'All DXF dimensions' : [],
    proxies.flatMap(({ slot, dxfParser }) => {
      const notice = notComparedNotice(dxfParser, comparison !== null);
      return notice ? `Rev ${slot}. ${notice}` : [];
    }),
  ].flat();
}
