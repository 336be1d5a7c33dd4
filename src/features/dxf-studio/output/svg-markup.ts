import type { Point } from '#core/geometry';
import { fixed, roundTo } from '#core/numbers';

export type Attributes = Record<string, string | number | undefined>;

const REFERENCES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
/** One of these makes an XML reader refuse the whole file. */
const NOT_XML = /[\p{Cc}\p{Cs}\ufffe\uffff]/gu;

export const escapeXml = (text: string): string =>
  text.replace(NOT_XML, ' ').replace(/[&<>"]/g, (sign) => REFERENCES[sign]);

/** Rounded first, so that nothing is written as "-0.000". */
export const decimal = (value: number, decimals = 3): string => fixed(roundTo(value, decimals), decimals);

export const pointList = (points: readonly Point[]): string =>
  points.map(({ x, y }) => `${decimal(x)},${decimal(y)}`).join(' ');

/** Numbers are lengths; an attribute without a value is left out. */
export const attributeList = (attributes: Attributes): string =>
  Object.entries(attributes)
    .flatMap(([name, value]) =>
      value === undefined ? [] : `${name}="${typeof value === 'number' ? decimal(value) : escapeXml(value)}"`,
    )
    .join(' ');

/** `content` is markup. */
export function tag(name: string, attributes: Attributes, content?: string): string {
  const opening = `<${name} ${attributeList(attributes)}`;
  return content === undefined ? `${opening}/>` : `${opening}>${content}</${name}>`;
}
