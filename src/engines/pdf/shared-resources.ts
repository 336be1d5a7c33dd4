import { PDFDict, type PDFDocument, type PDFName, type PDFObject, type PDFPageLeaf, PDFStream } from '@cantoo/pdf-lib';
import { dictAt, listAt, textAt } from './objects';
import { drawingIn, NAMED_KINDS, namesUsedBy } from './resources';

const tablesOf = (resources: PDFDict | undefined): PDFDict[] =>
  NAMED_KINDS.flatMap((kind) => dictAt(resources, kind) ?? []);

/** Plain fonts, graphics states and layers say nothing, and to trace them would mean reading every page. */
function holdsContent(resource: PDFObject, kind: string): boolean {
  if (kind === 'Properties') return resource instanceof PDFDict && textAt(resource, 'Type') !== 'OCG';
  return resource instanceof PDFStream || drawingIn(resource).content.length > 0;
}

/** Every picture, drawing and replacement text that can be reached from a page's resources. */
export function contentOffered(resources: PDFDict | undefined, found = new Set<PDFObject>()): Set<PDFObject> {
  for (const kind of NAMED_KINDS) {
    const table = dictAt(resources, kind);
    for (const name of table?.keys() ?? []) {
      const resource = table?.lookup(name);
      if (!resource || found.has(resource) || !holdsContent(resource, kind)) continue;
      contentOffered(drawingIn(resource).resources, found.add(resource));
    }
  }
  return found;
}

/** Which entries of which resource tables the pages really draw. */
class Usage {
  readonly byTable = new Map<PDFDict, Set<PDFName>>();
  private readonly visited = new Map<PDFObject | undefined, Set<PDFDict | undefined>>();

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
    if (appearance instanceof PDFStream) this.addResource(appearance, undefined);
    if (!(appearance instanceof PDFDict) || depth === 0) return;
    for (const state of appearance.keys()) this.addAppearances(appearance.lookup(state), depth - 1);
  }

  private addResource(resource: PDFObject | undefined, callersResources: PDFDict | undefined): void {
    const { content, resources = callersResources } = drawingIn(resource);
    const seenWith = this.visited.get(resource) ?? new Set();
    if (content.length === 0 || seenWith.has(resources)) return;
    this.visited.set(resource, seenWith.add(resources));
    this.addContent(content, resources);
  }

  private addContent(streams: readonly PDFObject[], resources: PDFDict | undefined): void {
    if (![...contentOffered(resources)].some((resource) => this.suspects.has(resource))) return;
    const isUsed = namesUsedBy(streams);
    for (const table of tablesOf(resources)) {
      const used = this.byTable.get(table) ?? new Set();
      this.byTable.set(table, used);
      for (const name of table.keys().filter(isUsed)) {
        used.add(name);
        this.addResource(table.lookup(name), resources);
      }
    }
  }
}

/**
 * Many writers give all pages one resource table, which would keep the forms and scans of an emptied page in the file.
 * Takes those of `suspects` that nothing draws any more out of the tables that are left.
 */
export function withdrawUnusedContent(document: PDFDocument, suspects: ReadonlySet<PDFObject>): void {
  if (suspects.size === 0) return;
  const usage = new Usage(suspects);
  for (const page of document.getPages()) usage.addPage(page.node);
  for (const [table, used] of usage.byTable) {
    for (const name of table.keys()) {
      const resource = table.lookup(name);
      if (resource && suspects.has(resource) && !used.has(name)) table.delete(name);
    }
  }
}
