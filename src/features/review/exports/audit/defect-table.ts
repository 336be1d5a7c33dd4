/*
 * Draws the defect checklist, with its rows grouped under the title of their page, or a single
 * sentence when there are no defects. A row's height depends on its wrapped note, so the note is
 * measured first, the page break is decided from it, and only then is the row drawn. Everything
 * shares the sheet's `y`, which falls as drawing proceeds; whatever draws a row or heading has to
 * move it on.
 */
import type { TextStyle } from '#engines/pdf/report/report-writer';
import type { Verdict } from '../disposition';
import type { AuditContent, AuditedPage } from './content';
import { type AuditSheet, bold, CONTENT_WIDTH, INK, LEFT, LOWEST_ROW, plain } from './sheet';

/**
 * Left edges of the columns. The room for a location or a note is worked out from them, so moving
 * one changes wrapping and type size too.
 */
const COLUMNS = { id: 38, type: 68, location: 130, status: 280, note: 345 };
const CELL_GAP = 5;
const ROW_HEIGHT = 14;
const NOTE_LINE_HEIGHT = 10;
const MOST_NOTE_LINES = 8;
const CELL = plain(8);

const IDENTICAL = 'No differences or defects detected — Base (Rev A) and Revised (Rev B) match within tolerance.';
const IDENTICAL_BUT_FOR = 'No differences were found in what was compared. Not everything was: see section 3A.';
const NOTHING_LISTED = 'No defects are listed, but the review is not complete: see the summary above.';

type Defect = AuditedPage['defects'][number];

function drawHeader(sheet: AuditSheet, heading: string, isMetric: boolean): void {
  const heads: [x: number, text: string][] = [
    [COLUMNS.id, 'ID'],
    [COLUMNS.type, 'CLASS'],
    [COLUMNS.location, `SIZE & LOCATION (${isMetric ? 'MM' : 'MILS'})`],
    [COLUMNS.status, 'STATUS'],
    [COLUMNS.note, 'REVIEWER NOTES'],
  ];
  sheet.line(heading, bold(11), 20);
  sheet.band(6, 18, INK.heading);
  // An advance of 0 keeps all heads on one line; the step down follows once, after the loop.
  for (const [x, text] of heads) sheet.line(text, bold(8.5, INK.white), 0, x);
  sheet.y -= 18;
}

function noteLines({ writer }: AuditSheet, note: string): string[] {
  // An empty note becomes a dash, so the row still has a line to draw and measure.
  const lines = writer.wrap(note || '-', LEFT + CONTENT_WIDTH - COLUMNS.note - CELL_GAP, CELL);
  // A note of 9 lines keeps 7 and ends in "...", which makes 8. This bounds the height of a row,
  // so it can fit on a fresh page.
  return lines.length > MOST_NOTE_LINES ? [...lines.slice(0, MOST_NOTE_LINES - 1), '...'] : lines;
}

/** A cut number would be another number, so a long location is set smaller. */
function locationStyle({ writer }: AuditSheet, location: string): TextStyle {
  const room = COLUMNS.status - COLUMNS.location - CELL_GAP;
  // The room is 280 - 130 - 5 = 145. A location 290 wide at size 8 is set at size 4; a shorter one
  // keeps size 8, as the factor is capped at 1.
  return { ...CELL, size: CELL.size * Math.min(1, room / writer.widthOf(location, CELL)) };
}

/**
 * The first line is already part of `ROW_HEIGHT`: one line adds 0, three lines add 20.
 */
const extraHeight = (note: readonly string[]): number => (note.length - 1) * NOTE_LINE_HEIGHT;

function drawRow(sheet: AuditSheet, { id, type, status, location }: Defect, note: string[], striped: boolean): void {
  const { writer, y } = sheet;
  // Drawn before the text, which it would otherwise cover. With a three-line note the band is 14 +
  // 20 = 34 high.
  if (striped) sheet.band(4 + extraHeight(note), ROW_HEIGHT + extraHeight(note), INK.stripe);
  writer.text(`#${id}`, COLUMNS.id, y, plain(8.5));
  writer.text(type.toUpperCase(), COLUMNS.type, y, bold(8.5, type === 'added' ? INK.added : INK.red));
  writer.text(location, COLUMNS.location, y, locationStyle(sheet, location));
  writer.text(`[${status}]`, COLUMNS.status, y, bold(8.5, status === 'Approved' ? INK.approved : INK.unapproved));
  for (const [index, line] of note.entries()) writer.text(line, COLUMNS.note, y - index * NOTE_LINE_HEIGHT, CELL);
  sheet.y -= ROW_HEIGHT + extraHeight(note);
}

/** The rows stand under the name of their page, which is repeated wherever the table goes on. */
function drawPageRows(sheet: AuditSheet, { title, defects }: AuditedPage, isMetric: boolean): void {
  for (const [index, defect] of defects.entries()) {
    const note = noteLines(sheet, defect.note);
    // Judged by the row's lowest note line, so a row is not split between pages. The first row of
    // a page also needs 14 for the title above it, which keeps a title from standing alone at the
    // foot.
    const overflows = sheet.y - extraHeight(note) - (index === 0 ? ROW_HEIGHT : 0) < LOWEST_ROW;
    if (overflows) {
      sheet.newPage('DEFECT SCHEDULE & QA SIGN-OFF (CONTINUED)');
      drawHeader(sheet, '3. Defect Checklist (Continued)', isMetric);
    }
    // After an overflow the title is due again, even in the middle of a page's rows.
    if (overflows || index === 0) {
      sheet.band(4, ROW_HEIGHT, INK.summaryBorder);
      sheet.line(title, bold(8.5), ROW_HEIGHT, COLUMNS.id);
    }
    // Stripes follow the index within the page, so the first row under each new page of the
    // drawing is plain.
    drawRow(sheet, defect, note, index % 2 === 1);
  }
}

/**
 * The order of the cases matters: the sentence that both revisions match is reached only with no
 * defects, no reservations and no exclusions. A page without defects draws nothing, not even its
 * title.
 */
export function drawDefectTable(
  sheet: AuditSheet,
  { pages, isMetric, exclusions }: AuditContent,
  verdict: Verdict,
): void {
  drawHeader(sheet, '3. Defect Checklist & Engineering Dispositions', isMetric);
  if (verdict.total > 0) for (const page of pages) drawPageRows(sheet, page, isMetric);
  else if (verdict.reservations.length > 0) sheet.line(NOTHING_LISTED, plain(8.5, INK.red), 16, COLUMNS.id);
  else if (exclusions.length > 0) sheet.line(IDENTICAL_BUT_FOR, plain(8.5, INK.unapproved), 16, COLUMNS.id);
  else sheet.line(IDENTICAL, plain(8.5, INK.identical), 16, COLUMNS.id);
}
