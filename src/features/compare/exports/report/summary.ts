/*
 * Draws the summary that opens the report: files and particulars, a verdict, totals, and a row for
 * each page. The order of the calls is the order down the page, since each block starts at
 * `flow.y` and leaves it at its own lower edge. Both tables may run on to further pages. `KINDS`
 * fixes one order of kinds for the tiles and the columns here, and for the legend of the sheet
 * pages.
 */
import { counted } from '#core/text';
import { LETTER, type ReportColor } from '#engines/pdf/report/report-writer';
import { type DiffKind, KIND_LABELS } from '#engines/raster';
import type { ReportContent, ReportedDifference, ReportedPage } from './content';
import { CAPTION, type Cell, MARGIN, type PageFlow, PRINT, reportColor } from './page-flow';

export const KINDS: readonly DiffKind[] = ['r', 'a', 'c'];

const TILE = { height: 48, gap: 8 };
const SECTION_GAP = 14;

export const countOf = (differences: readonly ReportedDifference[], kind: DiffKind): number =>
  differences.filter((difference) => difference.kind === kind).length;

const reviewedOf = (differences: readonly ReportedDifference[]): number =>
  differences.filter(({ reviewed }) => reviewed).length;

/** As in "13 Approved, 1 Flagged". */
function describeStatuses(differences: readonly ReportedDifference[]): string {
  const statuses = differences.map(({ status }) => status);
  // The set names each status once, in alphabetical order, and the full list is then counted
  // against it.
  return [...new Set(statuses)]
    .sort()
    .map((status) => `${statuses.filter((other) => other === status).length} ${status}`)
    .join(', ');
}

/** "No differences" is said only of a document whose every page was compared whole. */
function drawVerdict(flow: PageFlow, { pages, exclusions }: ReportContent): void {
  const differing = pages.filter(({ differences }) => differences.length > 0);
  const listed = differing.flatMap(({ differences }) => differences);
  const incomplete = pages.filter(({ problem }) => problem !== null).length;
  const ofPages = `of ${counted(pages.length, 'page')}`;
  // This warning does not replace the count below. With 5 pages, of which 1 failed and 2 differ,
  // both notices appear; if a page failed and nothing is listed, the warning stands alone.
  if (incomplete > 0) {
    flow.notice(
      `INCOMPLETE: ${incomplete} ${ofPages} could not be compared whole and may hold differences that are not listed.`,
      PRINT.warning,
    );
  }
  if (listed.length > 0) {
    const found = `${counted(listed.length, 'difference')} on ${differing.length} ${ofPages}`;
    flow.notice(`${found}: ${describeStatuses(listed)}.`, PRINT.ink);
  } else if (incomplete === 0) {
    // Excluded layers or entities narrow the claim just as ignored areas do, so either one adds
    // the reservation.
    const isPartial = exclusions.length > 0 || pages.some(({ ignored }) => ignored.length > 0);
    const scope = isPartial ? ' outside what was ignored' : '';
    flow.notice(`No differences on ${counted(pages.length, 'page')}${scope}.`, PRINT.clear);
  }
}

function drawTotals(flow: PageFlow, { pages, kindColors }: ReportContent): void {
  const differences = pages.flatMap((page) => page.differences);
  const tiles: { label: string; figure: string; color: ReportColor }[] = [
    ...KINDS.map((kind) => ({
      label: KIND_LABELS[kind],
      figure: String(countOf(differences, kind)),
      color: reportColor(kindColors[kind]),
    })),
    { label: 'Reviewed', figure: `${reviewedOf(differences)} of ${differences.length}`, color: PRINT.ink },
  ];
  // One gap is added before dividing because the last tile has none after it. A width of 540 gives
  // (540 + 8) / 4 - 8 = 129, and four tiles with three gaps fill 540 again.
  const w = (flow.width + TILE.gap) / tiles.length - TILE.gap;
  // The flow drops by a tile's height first, as boxes and texts are placed upward from their lower
  // edge.
  flow.y -= TILE.height;
  for (const [index, { label, figure, color }] of tiles.entries()) {
    const x = MARGIN + index * (w + TILE.gap);
    flow.writer.box({ x, y: flow.y, w, h: TILE.height }, { border: PRINT.rule, borderWidth: 0.75 });
    flow.writer.text(label.toUpperCase(), x + 12, flow.y + 33, CAPTION);
    flow.writer.text(figure, x + 12, flow.y + 11, { size: 18, bold: true, color });
  }
}

/**
 * The first match wins, so a page with a problem reads NOT COMPARED even if some differences were
 * found on it; the count columns still show those.
 */
function resultOf({ problem, onlyIn, differences, ignored }: ReportedPage): Cell {
  if (problem !== null) return { text: `NOT COMPARED: ${problem}`, color: PRINT.warning };
  if (onlyIn) return `Only in Rev ${onlyIn}`;
  const found = differences.length > 0 ? counted(differences.length, 'difference') : 'No differences';
  return ignored.length > 0 ? `${found} (${counted(ignored.length, 'area')} ignored)` : found;
}

function pageRow(page: ReportedPage): Cell[] {
  const { title, differences } = page;
  const counts = [...KINDS.map((kind) => countOf(differences, kind)), reviewedOf(differences)];
  // A dash marks a page without differences. Once there is one, zeros are written out: a single
  // addition, not yet reviewed, gives 0, 1, 0, 0.
  return [title, resultOf(page), ...counts.map((count) => (differences.length > 0 ? String(count) : '-'))];
}

export function drawSummary(flow: PageFlow, content: ReportContent): void {
  flow.begin('Comparison Report', LETTER);
  flow.y -= 4;
  const files = [
    ['Base (Rev A)', content.names.A],
    ['Revised (Rev B)', content.names.B],
  ];
  // Both headings are blank, which makes `table` leave out the heading row.
  flow.table(
    [{ heading: '', width: 100 }, { heading: '' }],
    [...files, ...content.particulars].map(([label, value]) => [{ text: label, color: PRINT.muted }, value]),
  );
  flow.y -= SECTION_GAP;
  drawVerdict(flow, content);
  drawTotals(flow, content);
  flow.y -= SECTION_GAP;
  // These four headings must keep the order in which `pageRow` lists its counts. They take 216
  // points and the page title 190, so Result gets the rest.
  const counts = [...KINDS.map((kind) => KIND_LABELS[kind]), 'Reviewed'].map((heading) => ({ heading, width: 54 }));
  flow.table([{ heading: 'Page', width: 190 }, { heading: 'Result' }, ...counts], content.pages.map(pageRow));
}
