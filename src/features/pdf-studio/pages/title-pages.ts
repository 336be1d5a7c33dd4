/** The title block and the cover page. Without a document each makes one. */
import type { PDFDocument } from '@cantoo/pdf-lib';
import { computeDocumentSHA256 } from '#engines/measure';
import { landscape, PAPER_SIZES } from '#engines/pdf/pages/paper';
import { authorName } from '../annotations/author';
import { baseName, hasDocument } from '../document/state';
import { type Answers, asking } from './form';
import { editPages, openNewDocument, type PageEngine, pickSet, today, typesetter, which } from './operation';

const COMPANY = 'ORVANE STUDIO · PRECISION ENGINEERING';
const ORGANIZATION = 'Orvane Studio · Precision Engineering';
const FULL_SCALE = '1:1 (MM)';
const FRAME_COLOR = '#0f172a';
const COVER_COLOR = '#185abd';

/**
 * A function and not a constant, so that the document's name and the author are read when the
 * fields are asked for. A constant would keep whatever they were when the module was loaded.
 */
const titleBlockFields = () =>
  [
    { id: 'company', label: 'Company / Organization', value: COMPANY },
    { id: 'title', label: 'Drawing Title', value: baseName().toUpperCase() },
    { id: 'dwgNo', label: 'Drawing Number', width: 'half', value: 'DWG-ENG-2026-104' },
    { id: 'rev', label: 'Revision Code', width: 'half', value: 'B' },
    { id: 'scale', label: 'Scale & Units', width: 'half', value: FULL_SCALE },
    { id: 'tol', label: 'General Tolerance Standard', width: 'half', value: 'ISO 2768-m (±0.10 mm)' },
    { id: 'author', label: 'Drawn / Verified By', width: 'half', value: authorName() },
    { id: 'color', type: 'color', label: 'Border Colour', width: 'half', value: FRAME_COLOR },
    which,
  ] as const;

/**
 * Stamps the chosen pages of the open document, or makes a new sheet when there is none. Both ways
 * share one block of texts and one stamping function, and differ only in the pages and in the
 * bytes behind the fingerprint.
 */
export async function titleblock(answers: Answers<ReturnType<typeof titleBlockFields>> = {}): Promise<void> {
  // Empty answers fall back as well as missing ones. Some fallbacks differ from what the dialog
  // suggests: its title comes from the document's name, while a call without answers gets the
  // fixed title below.
  const block = {
    company: answers.company || COMPANY,
    title: answers.title || 'POWER REGULATION & CONTROL ASSEMBLY',
    dwgNo: answers.dwgNo || 'DWG-ENG-2026-01',
    rev: answers.rev || 'B',
    scale: answers.scale || FULL_SCALE,
    tol: answers.tol || 'ISO 2768-m (±0.1mm)',
    author: answers.author || authorName(),
    color: answers.color || FRAME_COLOR,
    date: today(),
  };
  // The fingerprint is taken of the bytes as they were before this stamp, since it becomes part of
  // the stamp itself. The hash gets a copy, which keeps the document's own bytes out of its reach;
  // null bytes arrive there as undefined.
  const stamp = async (engine: PageEngine, writer: PDFDocument, pages: number[], stamped: Uint8Array | null) =>
    engine.stampTitleBlock(
      writer,
      pages,
      { ...block, fingerprint: await computeDocumentSHA256(stamped?.slice()) },
      await typesetter(),
    );

  if (hasDocument()) {
    // Picked only in this branch, because without a document there are no pages to choose from.
    const pages = pickSet(answers.which);
    await editPages(
      (engine, writer, { bytes }) => stamp(engine, writer, pages, bytes),
      'Stamped ISO / ANSI Engineering Title Block',
    );
    return;
  }
  const makeSheet = async (engine: PageEngine, writer: PDFDocument): Promise<void> => {
    // The page must be added first: the stamp goes to index 0, and the saved bytes are to contain
    // it.
    writer.addPage([...landscape(PAPER_SIZES.a4)]);
    // A new sheet has no file yet, so it is saved once, still without its block, to have bytes for
    // the fingerprint.
    await stamp(engine, writer, [0], await engine.savePdf(writer));
  };
  await openNewDocument(makeSheet, {
    name: 'Engineering_Drawing_Sheet.pdf',
    message: 'Created new A4 Landscape PDF sheet with ISO/ANSI Engineering Title Block',
  });
}

export const askForTitleBlock = asking(
  'ISO 7200 / ASME Y14.1 Engineering Title Block',
  titleBlockFields,
  'Stamp Title Block',
  titleblock,
);

/**
 * Built anew for each call, so that the suggested date and author are the current ones.
 */
const coverFields = () =>
  [
    { id: 'title', label: 'Document Title', value: 'ENGINEERING DESIGN SPECIFICATION' },
    {
      id: 'subtitle',
      label: 'Subtitle / Project Name',
      value: 'Revision 1.0 · Technical Verification & Release Package',
    },
    { id: 'author', label: 'Author / Prepared By', value: authorName() },
    { id: 'org', label: 'Organization / Division', value: ORGANIZATION },
    { id: 'date', label: 'Release Date', width: 'half', value: today() },
    { id: 'color', type: 'color', label: 'Cover Theme Colour', width: 'half', value: COVER_COLOR },
  ] as const;

/**
 * Inserts the cover into the open document or makes a new one from it. An emptied field takes its
 * fallback, so a cleared date becomes today's.
 */
export async function coverpage(answers: Answers<ReturnType<typeof coverFields>> = {}): Promise<void> {
  const cover = {
    title: answers.title || 'ENGINEERING SPECIFICATION & REPORT',
    subtitle: answers.subtitle || 'Technical Documentation & Design Verification Package',
    author: answers.author || authorName(),
    org: answers.org || ORGANIZATION,
    date: answers.date || today(),
    color: answers.color || COVER_COLOR,
  };
  // Serves both cases unchanged. Unlike the title block, which needs a page to be stamped on, the
  // cover needs no page added beforehand.
  const insert = async (engine: PageEngine, writer: PDFDocument) =>
    engine.insertCoverPage(writer, cover, await typesetter());
  const message = 'Inserted cover page at page 1';
  if (hasDocument()) await editPages(insert, message, 0);
  else await openNewDocument(insert, { name: 'Document_With_Cover.pdf', message });
}

export const askForCoverPage = asking('Cover Page', coverFields, 'Insert Cover Page', coverpage);
