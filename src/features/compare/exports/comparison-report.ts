/*
 * Saves the PDF report of a comparison or announces why there is none. A pair is gathered, written
 * and saved here; a single document is handed to the first report registered in
 * singleDrawingReports.
 */
import { createRegistry } from '#core/events';
import { qvProgress, whileBusy } from '#ui/progress';
import { hasDocument, hasPair } from '../state';
import { incompletePages } from './findings';
import { gatherReport } from './report/gather';
import { announce, namedAfterRevA, saveExport } from './save-export';

/** With one drawing there is nothing to compare; whoever can still report on it joins here. */
export const singleDrawingReports = createRegistry<() => Promise<unknown>>();

async function reportOnPair(): Promise<void> {
  const { bytes, caveat } = await whileBusy(async () => {
    // The writer module is loaded on demand, while the findings are being gathered.
    const [{ content, results }, { writeComparisonReport }] = await Promise.all([
      gatherReport(),
      import('./report/write'),
    ]);
    qvProgress('Writing the report', 1);
    return { bytes: await writeComparisonReport(content), caveat: incompletePages(results) };
  });
  await saveExport(namedAfterRevA('comparison_report.pdf'), bytes, caveat);
}

export async function saveComparisonReport(): Promise<void> {
  // Later registrations are ignored, and a loaded pair takes precedence over this one.
  const reportOnOne = singleDrawingReports.all().at(0);
  if (hasPair()) await reportOnPair();
  else if (!hasDocument()) announce('Open a drawing or CAM file first.');
  else if (reportOnOne) await reportOnOne();
  else announce('Open A and B first.');
}
