/**
 * What a PDF holds beside its drawn pages: scripts, attached files, tags, descriptions and the private data of programs.
 * Any of them may repeat the words of a drawing, and nobody sees them there.
 */
import { PDFArray, PDFDict, type PDFDocument, type PDFObject, PDFStream } from '@cantoo/pdf-lib';
import { BADGES } from './badges';
import { dictAt, listAt, removeKeys, setEntries, textAt, valueAt } from './objects';
import { Destinations } from './pages/destinations';

/** What viewers work with. Whatever else stands in the catalogue, in a page or among the properties is for programs. */
const OF_DOCUMENT = [
  ...['Type', 'Version', 'Extensions', 'Pages', 'PageLabels', 'PageLayout', 'PageMode', 'ViewerPreferences', 'Lang'],
  ...['Outlines', 'OpenAction', 'URI', 'AcroForm', 'OCProperties', 'OutputIntents'],
];
const OF_PAGE = [
  ...['Type', 'Parent', 'MediaBox', 'CropBox', 'BleedBox', 'TrimBox', 'ArtBox', 'BoxColorInfo', 'Rotate', 'UserUnit'],
  ...['Resources', 'Contents', 'Group', 'Annots', 'Tabs', 'Dur', 'Trans', 'VP', BADGES],
];
const OF_PROPERTIES = [
  ...['Title', 'Author', 'Subject', 'Keywords', 'Creator', 'Producer', 'CreationDate', 'ModDate', 'Trapped'],
];

function keepOnly(dict: PDFDict | undefined, kept: readonly string[]): void {
  for (const key of dict?.keys() ?? []) if (!kept.includes(key.decodeText())) dict?.delete(key);
}

/** An object and all that is written inside it; references are not followed. */
function* dictsIn(object: PDFObject): Generator<PDFDict, void> {
  if (object instanceof PDFStream) yield* dictsIn(object.dict);
  if (object instanceof PDFArray) for (const entry of object.asArray()) yield* dictsIn(entry);
  if (!(object instanceof PDFDict)) return;
  yield object;
  for (const value of object.values()) yield* dictsIn(value);
}

/** A description, or an action with a script. */
const isUnseen = (value: PDFObject | undefined): boolean =>
  value instanceof PDFStream
    ? textAt(value.dict, 'Type') === 'Metadata'
    : value instanceof PDFDict && textAt(value, 'S') !== '' && valueAt(value, 'JS') !== undefined;

/** Resources have names of the file's own choice, so that most entries are known by their values only. */
function clear(dict: PDFDict, destinations: Destinations): void {
  for (const key of dict.keys()) if (isUnseen(dict.lookup(key))) dict.delete(key);
  if (listAt(dict, 'Next').some(isUnseen)) removeKeys(dict, ['Next']);
  removeKeys(dict, ['PieceInfo']);
  // A bookmark may name its heading among the tags, and with it all of them.
  if (valueAt(dict, 'Title')) removeKeys(dict, ['SE']);
  // Places are often named after their headings.
  if (textAt(dict, 'Dest')) setEntries(dict, { Dest: destinations.find(valueAt(dict, 'Dest')) });
  if (textAt(dict, 'S') === 'GoTo') setEntries(dict, { D: destinations.find(valueAt(dict, 'D')), SD: undefined });
}

/** Leaves the pages as they are, and links and bookmarks that jump to them. */
export function removeAllBesidePages(document: PDFDocument): void {
  const { catalog, context } = document;
  const destinations = new Destinations(document);
  for (const [, object] of context.enumerateIndirectObjects())
    for (const dict of dictsIn(object)) clear(dict, destinations);
  keepOnly(catalog, OF_DOCUMENT);
  for (const { node } of document.getPages()) keepOnly(node, OF_PAGE);
  const properties = context.lookup(context.trailerInfo.Info);
  if (properties instanceof PDFDict) keepOnly(properties, OF_PROPERTIES);
  const form = dictAt(catalog, 'AcroForm');
  if (form) removeKeys(form, ['XFA']);
}
