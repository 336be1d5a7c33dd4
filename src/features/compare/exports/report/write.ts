/*
 * Builds the comparison report as the bytes of a PDF. One writer holds the document and one page
 * flow places content in it: the summary first, then the sheets in turn. The band and footer come
 * last, when the number of pages is settled.
 */
import { ReportWriter, type TextStyle } from '#engines/pdf/report/report-writer';
import { yieldToEventLoop } from '#platform/scheduling';
import type { ReportContent } from './content';
import { MARGIN, PageFlow, PRINT } from './page-flow';
import { drawSheetPage } from './sheet-page';
import { drawSummary } from './summary';

const FOOTER: TextStyle = { size: 7.5, color: PRINT.muted };
const FOOTER_BASELINE = 24;
const PAGE_NUMBER_WIDTH = 70;
const TOP_BAND = 5;

/** The comparison report: a summary, then each page that has differences or markups. */
export async function writeComparisonReport(content: ReportContent): Promise<Uint8Array> {
  const subject = `${content.names.A} → ${content.names.B}`;
  const writer = await ReportWriter.create(`Comparison Report: ${subject}`);
  const flow = new PageFlow(writer);
  drawSummary(flow, content);
  for (const page of content.pages) {
    if (!page.picture) continue;
    await drawSheetPage(flow, page, page.picture, content);
    // Gives the event loop a turn between sheets, so a long report does not block the window
    // throughout.
    await yieldToEventLoop();
  }
  writer.onEveryPage((number, count) => {
    const { width, height } = writer.pageSize;
    writer.box({ x: 0, y: height - TOP_BAND, w: width, h: TOP_BAND }, { fill: PRINT.ink });
    // Keeps 70 units free at the right for the page number, which long file names could otherwise
    // reach.
    const maxWidth = flow.width - PAGE_NUMBER_WIDTH;
    writer.text(`Orvane Pro   |   ${subject}`, MARGIN, FOOTER_BASELINE, { ...FOOTER, maxWidth });
    writer.text(`${number} of ${count}`, width - MARGIN, FOOTER_BASELINE, { ...FOOTER, align: 'right' });
  });
  return writer.save();
}
