/** The document's properties as its XMP packet states them, which many programs read first. */
import { type PDFContext, type PDFDocument, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib';
import { decodeUtf8, encodeUtf8 } from '#core/text';
import { textAt, valueAt } from '../objects';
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

/** Properties that name people, among other words too. */
const CREDITS = /rights|manager|contributor|publisher|credit|owner|artist|by$/i;
/** They name a program, even where the author has the same name. */
const PROGRAMS = /^(Producer|Creator|CreatorTool|softwareAgent)$/;

const ENTITIES = { '&lt;': '<', '&gt;': '>', '&quot;': '"', '&apos;': "'", '&amp;': '&' };

const escaped = (text: string): string =>
  Object.entries(ENTITIES).reduceRight((result, [entity, sign]) => result.replaceAll(sign, entity), text);

const LAST_LETTER = 0x10ffff;

export function unescaped(text: string): string {
  const letters = text.replace(/&#(?:x([\da-f]+)|(\d+));/gi, (_, hex: string | undefined, digits: string) => {
    const code = hex ? Number.parseInt(hex, 16) : Number(digits);
    return code <= LAST_LETTER ? String.fromCodePoint(code) : '';
  });
  return Object.entries(ENTITIES).reduce((result, [entity, sign]) => result.replaceAll(entity, sign), letters);
}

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

/** One for each language or person that a property lists. */
function valuesIn(packet: string, place: Place): string[] {
  const [found] = patternsOf(packet, place).flatMap((pattern) => [...packet.matchAll(pattern)]);
  const content = found?.[1] ?? found?.[2] ?? '';
  const items = [...content.matchAll(/<rdf:li[^>]*>([^<]*)</g)].map(([, item]) => item);
  return (items.length > 0 ? items : [content.replace(/<[^>]*>/g, '')]).map((item) => unescaped(item.trim()));
}

const valueIn = (packet: string, place: Place): string => valuesIn(packet, place).join(', ');

const without = (packet: string, places: readonly Place[]): string =>
  places.flatMap((place) => patternsOf(packet, place)).reduce((text, pattern) => text.replace(pattern, ''), packet);

function packetIn(stream: PDFObject | undefined): string {
  try {
    return decodeUtf8(streamBytes(stream));
  } catch {
    return '';
  }
}

const asStream = (context: PDFContext, packet: string): PDFStream =>
  context.stream(encodeUtf8(packet), { Type: 'Metadata', Subtype: 'XML' });

export function readFromPacket({ catalog }: PDFDocument): DocumentProperties {
  const packet = packetIn(valueAt(catalog, 'Metadata'));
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
  const packet = packetIn(valueAt(catalog, 'Metadata'));
  const stripped = without(packet, Object.values(PLACES).flat());
  const about = /rdf:about\s*=\s*(?:"[^"]*"|'[^']*')/.exec(packet)?.[0] ?? 'rdf:about=""';
  const end = stripped.lastIndexOf('</rdf:RDF>');
  if (old instanceof PDFRef) context.delete(old);
  if (end < 0) {
    catalog.delete(key);
    return;
  }
  const text = stripped.slice(0, end) + descriptionOf(properties, about) + stripped.slice(end);
  catalog.set(key, context.register(asStream(context, text)));
}

const wordsOf = (text: string): string => ` ${(text.match(/[\p{L}\p{N}]+/gu) ?? []).join(' ')} `;

const isFullName = (words: string): boolean => words.trim().includes(' ');

/** Tells whether a property names somebody who is an author no longer. One word alone may well mean something else. */
export function formerAuthorTest(old: DocumentProperties, now: DocumentProperties) {
  const listed = old.author.split(/[;,]/).map(wordsOf).filter(isFullName);
  const former = [wordsOf(old.author), ...old.author.split(';').map(wordsOf), ...listed].filter(
    (name) => name.trim() !== '' && !wordsOf(now.author).includes(name),
  );
  return (property: string, text: string): boolean => {
    if (PROGRAMS.test(property)) return false;
    const words = wordsOf(text);
    return former.some((name) =>
      isFullName(name) || CREDITS.test(property) ? words.includes(name) : words === name && name.length > 4,
    );
  };
}

const ITEM = /<rdf:li[^>]*>([^<]*)<\/rdf:li\s*>/g;
/** With a text, or with a list of texts. */
const PROPERTY =
  /<([\w.-]+:([\w.-]+))(?:\s[^>]*)?>(?:([^<]*)|\s*<rdf:(Bag|Seq|Alt)[^>]*>(?:\s*<rdf:li[^>]*>[^<]*<\/rdf:li\s*>)+\s*<\/rdf:\4\s*>\s*)<\/\1\s*>/g;
const ATTRIBUTE = /\s(?!xml|rdf:)[\w.-]+:([\w.-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

function withoutNames(packet: string, isNamed: (property: string, text: string) => boolean): string {
  const isOutdated = (property: string, text: string): boolean => isNamed(property, unescaped(text));
  return packet
    .replace(ATTRIBUTE, (all, property: string, double?: string, single?: string) =>
      isOutdated(property, double ?? single ?? '') ? '' : all,
    )
    .replace(PROPERTY, (all: string, _tag, property: string, text?: string) => {
      if (text !== undefined) return isOutdated(property, text) ? '' : all;
      const rest = all.replace(ITEM, (item, name: string) => (isOutdated(property, name) ? '' : item));
      return rest.includes('<rdf:li') ? rest : '';
    });
}

/**
 * Pages and pictures may have packets of their own, which repeat what the document said in `old`. Where it says something
 * else now, that goes from them too. A sheet keeps the title that only it has. A former author goes wherever he is named.
 */
export function removeFromParts(document: PDFDocument, old: DocumentProperties, now: DocumentProperties): void {
  const { catalog, context } = document;
  const changed = (['title', 'author', 'subject', 'keywords'] as const).filter(
    (key) => old[key] && old[key] !== now[key],
  );
  if (changed.length === 0) return;
  const whole = packetIn(valueAt(catalog, 'Metadata'));
  const statements = changed.flatMap((key) => {
    const said = [old[key], ...PLACES[key].flatMap((place) => valuesIn(whole, place))].filter(Boolean);
    return PLACES[key].map((place) => ({ place, said }));
  });
  const isFormerAuthor = formerAuthorTest(old, now);
  for (const [ref, stream] of context.enumerateIndirectObjects()) {
    if (!(stream instanceof PDFStream) || textAt(stream.dict, 'Type') !== 'Metadata') continue;
    const packet = packetIn(stream);
    const repeated = statements
      .filter(({ place, said }) =>
        [valueIn(packet, place), ...valuesIn(packet, place)].some((text) => said.includes(text)),
      )
      .map(({ place }) => place);
    const text = withoutNames(without(packet, repeated), isFormerAuthor);
    if (text !== packet) context.assign(ref, asStream(context, text));
  }
}
