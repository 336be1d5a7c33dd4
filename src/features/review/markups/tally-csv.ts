/*
 * Turns the badge tally into a CSV file and offers it for saving.
 */
import { encodeUtf8 } from '#core/text';
import { QV_MEASURE } from '#features/markup';
import { saveFile } from '#ui/save-file';

export const hasBadges = (): boolean => QV_MEASURE.tally.items.length > 0;

/**
 * The leading byte order mark tells spreadsheet programs that the text is UTF-8.
 */
export const tallyCsvBytes = (): Uint8Array => encodeUtf8(`\uFEFF${QV_MEASURE.tally.toCSV()}`);

export async function exportTallyCsv(): Promise<void> {
  await saveFile(
    { name: 'bom_tally_schedule.csv', bytes: tallyCsvBytes(), filters: [{ name: 'CSV', extensions: ['csv'] }] },
    { saved: 'Exported BOM Tally CSV.' },
  );
}
