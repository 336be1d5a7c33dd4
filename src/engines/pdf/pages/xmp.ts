/** The document's properties as its XMP packet states them, which many programs read first. */
import { type PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib';
import { decodeUtf8, encodeUtf8 } from '#core/text';
import { valueAt } from '../objects';
import { streamBytes } from '../page-content';
import type { DocumentProperties } from './properties';

const DUBLIN_CORE = 'http://purl.org/dc/elements/1.1/';
const ADOBE_PDF = 'http://ns.adobe.com/pdf/1.3/';
const OLD_BASIC = 'http://ns.adobe.com/xap/1.0/';

type Place = readonly [namespace: string, name: string];

/** Where packets keep each property; the first of them is the one to read. */
const PLACES: Record<keyof DocumentProperties, readonly Place[]> = {
  title: [
    [DUBLIN_CORE, 'title'],
    [ADOBE_PDF, 'Title'],
    [OLD_BASIC, 'Title'],
  ],
  author: [
    [DUBLIN_CORE, 'creator'],
    [ADOBE_PDF, 'Author'],
    [OLD_BASIC, 'Author'],
  ],
  subject: [
    [DUBLIN_CORE, 'description'],
    [ADOBE_PDF, 'Subject'],
    [OLD_BASIC, 'Description'],
  ],
  keywords: [
    [ADOBE_PDF, 'Keywords'],
    [DUBLIN_CORE, 'subject'],
    [OLD_BASIC, 'Keywords'],
  ],
};

const ENTITIES = { '&lt;': '<', '&gt;': '>', '&quot;': '"', '&apos;': "'", '&amp;': '&' };

const escaped = (text: string): string =>
  Object.entries(ENTITIES).reduceRight((result, [entity, sign]) => result.replaceAll(sign, entity), text);

const unescaped = (text: string): string =>
  Object.entries(ENTITIES).reduce((result, [entity, sign]) => result.replaceAll(entity, sign), text);

/** A property is an element, or an attribute of the element that describes the document. */
function patternsOf(packet: string, [namespace, name]: Place): RegExp[] {
  const prefixes = [...packet.matchAll(/xmlns:([\w.-]+)\s*=\s*["']([^"']*)["']/g)]
    .filter(([, , uri]) => uri === namespace)
    .map(([, prefix]) => prefix);
  return [...new Set(prefixes)].flatMap((prefix) => {
    const tag = `${prefix}:${name}`;
    return [
      new RegExp(`<${tag}(?:\\s[^>]*)?(?:/>|(?<!/)>([\\s\\S]*?)</${tag}\\s*>)`, 'g'),
      new RegExp(`\\s${tag}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'g'),
    ];
  });
}

function valueIn(packet: string, place: Place): string {
  const [found] = patternsOf(packet, place).flatMap((pattern) => [...packet.matchAll(pattern)]);
  const content = found?.[1] ?? found?.[2] ?? '';
  const items = [...content.matchAll(/<rdf:li[^>]*>([^<]*)</g)].map(([, item]) => item);
  return unescaped((items.length > 0 ? items.join(', ') : content.replace(/<[^>]*>/g, '')).trim());
}

function packetOf({ catalog }: PDFDocument): string {
  try {
    return decodeUtf8(streamBytes(valueAt(catalog, 'Metadata')));
  } catch {
    return '';
  }
}

export function readFromPacket(document: PDFDocument): DocumentProperties {
  const packet = packetOf(document);
  const read = (key: keyof DocumentProperties): string =>
    PLACES[key].map((place) => valueIn(packet, place)).find(Boolean) ?? '';
  return { title: read('title'), author: read('author'), subject: read('subject'), keywords: read('keywords') };
}

function descriptionOf({ title, author, subject, keywords }: DocumentProperties, about: string): string {
  const list = (name: string, kind: string, text: string, attribute = ''): string =>
    text && `<dc:${name}><rdf:${kind}><rdf:li${attribute}>${escaped(text)}</rdf:li></rdf:${kind}></dc:${name}>`;
  return [
    `<rdf:Description ${about} xmlns:dc="${DUBLIN_CORE}" xmlns:pdf="${ADOBE_PDF}">`,
    list('title', 'Alt', title, ' xml:lang="x-default"'),
    list('creator', 'Seq', author),
    list('description', 'Alt', subject, ' xml:lang="x-default"'),
    keywords && `<pdf:Keywords>${escaped(keywords)}</pdf:Keywords>`,
    '</rdf:Description>',
  ].join('');
}

/** Brings the packet in step, if there is one. One that cannot be read goes: it might still name an author. */
export function writeToPacket(document: PDFDocument, properties: DocumentProperties): void {
  const { catalog, context } = document;
  const key = PDFName.of('Metadata');
  const old = catalog.get(key);
  if (!old) return;
  const packet = packetOf(document);
  const stripped = Object.values(PLACES)
    .flat()
    .flatMap((place) => patternsOf(packet, place))
    .reduce((text, pattern) => text.replace(pattern, ''), packet);
  const about = /rdf:about\s*=\s*(?:"[^"]*"|'[^']*')/.exec(packet)?.[0] ?? 'rdf:about=""';
  const end = stripped.lastIndexOf('</rdf:RDF>');
  if (old instanceof PDFRef) context.delete(old);
  if (end < 0) {
    catalog.delete(key);
    return;
  }
  const text = stripped.slice(0, end) + descriptionOf(properties, about) + stripped.slice(end);
  const stream = context.stream(encodeUtf8(text), { Type: 'Metadata', Subtype: 'XML' });
  catalog.set(key, context.register(stream));
}
