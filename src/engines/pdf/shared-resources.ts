import { PDFDict, type PDFDocument, PDFName, type PDFObject, type PDFPageLeaf, PDFStream } from '@cantoo/pdf-lib';
import { dictAt, listAt } from './objects';
import { contentText } from './page-content';

/** The kinds of resource that hold drawings or pictures of their own. */
const DRAWING_KINDS = ['XObject', 'Pattern'];

const tablesOf = (resources: PDFDict | undefined): PDFDict[] =>
  DRAWING_KINDS.flatMap((kind) => dictAt(resources, kind) ?? []);

/** Every form, picture and pattern that can be reached from a page's resources. */
export function drawingsOffered(resources: PDFDict | undefined, found = new Set<PDFObject>()): Set<PDFObject> {
  for (const table of tablesOf(resources)) {
    for (const name of table.keys()) {
      const drawing = table.lookup(name);
      if (!(drawing instanceof PDFStream) || found.has(drawing)) continue;
      found.add(drawing);
      drawingsOffered(dictAt(drawing.dict, 'Resources'), found);
    }
  }
  return found;
}

/** Whatever looks like a name counts, and content that cannot be read may use anything: in doubt a resource stays. */
export function namesUsedBy(streams: readonly PDFObject[]): (name: PDFName) => boolean {
  try {
    const tokens = new Set(contentText(streams).match(/\/[^\s\0/[\]()<>{}%]*/g));
    const names = new Set([...tokens].map((token) => PDFName.of(token.slice(1))));
    return (name) => names.has(name) || name.asString().includes('#');
  } catch {
    return () => true;
  }
}

/** Which entries of which resource tables the pages really draw. */
class Usage {
  readonly byTable = new Map<PDFDict, Set<PDFName>>();
  private readonly visited = new Map<PDFStream, Set<PDFDict | undefined>>();

  constructor(private readonly suspects: ReadonlySet<PDFObject>) {}

  addPage(page: PDFPageLeaf): void {
    page.ascend((node) => this.addContent([], dictAt(node, 'Resources')));
    this.addContent(listAt(page, 'Contents'), page.Resources());
    for (const annotation of listAt(page, 'Annots')) {
      if (annotation instanceof PDFDict) this.addAppearances(dictAt(annotation, 'AP'), 2);
    }
  }

  /** An appearance is a form, or a table of forms by state. */
  private addAppearances(appearance: PDFObject | undefined, depth: number): void {
    if (appearance instanceof PDFStream) this.addForm(appearance, undefined);
    if (!(appearance instanceof PDFDict) || depth === 0) return;
    for (const state of appearance.keys()) this.addAppearances(appearance.lookup(state), depth - 1);
  }

  private addForm(form: PDFStream, callersResources: PDFDict | undefined): void {
    if (form.dict.lookup(PDFName.of('Subtype')) === PDFName.of('Image')) return;
    const resources = dictAt(form.dict, 'Resources') ?? callersResources;
    const seenWith = this.visited.get(form) ?? new Set();
    if (seenWith.has(resources)) return;
    this.visited.set(form, seenWith.add(resources));
    this.addContent([form], resources);
  }

  private addContent(streams: readonly PDFObject[], resources: PDFDict | undefined): void {
    if (![...drawingsOffered(resources)].some((drawing) => this.suspects.has(drawing))) return;
    const isUsed = namesUsedBy(streams);
    for (const table of tablesOf(resources)) {
      const used = this.byTable.get(table) ?? new Set();
      this.byTable.set(table, used);
      for (const name of table.keys().filter(isUsed)) {
        used.add(name);
        const drawing = table.lookup(name);
        if (drawing instanceof PDFStream) this.addForm(drawing, resources);
      }
    }
  }
}

/**
 * Many writers give all pages one resource table, which would keep the forms and scans of an emptied page in the file.
 * Takes those of `suspects` that nothing draws any more out of the tables that are left.
 */
export function withdrawUnusedDrawings(document: PDFDocument, suspects: ReadonlySet<PDFObject>): void {
  if (suspects.size === 0) return;
  const usage = new Usage(suspects);
  for (const page of document.getPages()) usage.addPage(page.node);
  for (const [table, used] of usage.byTable) {
    for (const name of table.keys()) {
      const drawing = table.lookup(name);
      if (drawing && suspects.has(drawing) && !used.has(name)) table.delete(name);
    }
  }
}
