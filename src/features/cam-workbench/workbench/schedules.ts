/** The aperture table and the drill schedule, on screen and as CSV files. */
import { html, type TemplateResult } from 'lit-html';
import { type CsvCell, csvBytes, csvQuoted } from '#core/csv';
import type { ApertureTableRow, ToolTableRow } from '#engines/cam';
import { button } from '#ui/controls';
import { saveFile } from '#ui/save-file';
import { type UnitSystem, unitSystem } from '#ui/unit-system';
import type { LayerKind } from '../state/layers';
import { describeInspected } from '../state/parsing';
import { type Column, createLongTable } from '../view/long-table';

/**
 * One description serves both the screen and the file. The columns and the CSV members are
 * independent of each other: a column added to one does not appear in the other.
 */
interface Schedule<Row> {
  caption: string;
  /**
   * Selects which inspected layer is described under the caption. It does not filter the rows,
   * which the caller supplies.
   */
  kind: LayerKind;
  columns: readonly Column<Row>[];
  emptyText: string;
  exportId: string;
  exportLabel: string;
  fileName: string;
  savedNotice: string;
  /**
   * Must name the cells in the order csvRow gives them. Only this agreement ties a heading to its
   * values, and nothing checks it.
   */
  csvHeader: readonly string[];
  csvRow(row: Row): CsvCell[];
}

/**
 * Emphasizes the size in the unit system in use. With metric chosen, the millimetre text comes
 * back bold and the mil text as a plain string.
 */
const boldIn = (system: UnitSystem, text: string): unknown => (unitSystem() === system ? html`<b>${text}</b>` : text);

export const APERTURES: Schedule<ApertureTableRow> = {
  caption: 'Gerber RS-274X Aperture Definition Table (D10 – D999)',
  kind: 'gerber',
  columns: [
    { title: 'D-Code', width: '80px', cell: ({ dCode }) => html`<b>${dCode}</b>` },
    { title: 'Aperture Shape', cell: ({ shape }) => shape },
    { title: 'Metric Size (mm)', cell: ({ widthMM, heightMM }) => boldIn('metric', `${widthMM} × ${heightMM} mm`) },
    {
      title: 'English Size (mils / in)',
      width: '240px',
      // The inch figure is added only when English units are chosen, and it gives the width alone.
      // The drill table shows its inches in either system.
      cell: ({ widthMils, heightMils, widthIn }) =>
        html`${boldIn('english', `${widthMils} × ${heightMils} mil`)}${unitSystem() === 'english' ? ` (${widthIn}")` : ''}`,
    },
    { title: 'Flashes (D03)', width: '110px', numeric: true, cell: ({ flashes }) => flashes },
    { title: 'Draws (D01)', width: '110px', numeric: true, cell: ({ draws }) => draws },
  ],
  emptyText: 'No Gerber layer loaded. Click "Open Gerber / Drill" to load files.',
  exportId: 'cam-exp-dcode-csv',
  exportLabel: 'Export D-Code CSV',
  fileName: 'cam_aperture_table.csv',
  savedNotice: 'Exported CAM Aperture (D-Code) Table to CSV.',
  csvHeader: ['D_Code', 'Shape', 'Width_mils', 'Height_mils', 'Width_mm', 'Height_mm', 'Flashes', 'Draws'],
  // The file carries both units whatever the screen shows, so an export does not depend on the
  // current setting. The shape is text and is quoted; the other cells are passed on as they are.
  csvRow: (row) => [
    row.dCode,
    csvQuoted(row.shape),
    row.widthMils,
    row.heightMils,
    row.widthMM,
    row.heightMM,
    row.flashes,
    row.draws,
  ],
};

export const DRILLS: Schedule<ToolTableRow> = {
  caption: 'Excellon NC Drill & Rout Tool Schedule (T01 – T99)',
  kind: 'drill',
  columns: [
    { title: 'Tool Code', width: '90px', cell: ({ tCode }) => html`<b>${tCode}</b>` },
    { title: 'Metric Dia (mm)', cell: ({ diaMM }) => boldIn('metric', `${diaMM} mm`) },
    {
      title: 'English Dia (mils / in)',
      cell: ({ diaMils, diaIn }) => html`${boldIn('english', `${diaMils} mil`)} (${diaIn}")`,
    },
    { title: 'Drill Hits', width: '90px', numeric: true, cell: ({ hits }) => hits },
    { title: 'Routed Slots (G85)', numeric: true, cell: ({ slots }) => slots },
    {
      title: 'Tool Travel Path',
      numeric: true,
      // Travel is the one drill figure shown in a single unit at a time; the export holds both.
      cell: ({ travelMM, travelIn }) => (unitSystem() === 'metric' ? `${travelMM} mm` : `${travelIn} in`),
    },
  ],
  emptyText: 'No Excellon NC Drill layer loaded yet.',
  exportId: 'cam-exp-tcode-csv',
  exportLabel: 'Export Drill CSV',
  fileName: 'cam_drill_schedule.csv',
  savedNotice: 'Exported CAM NC Drill (T-Code) Schedule to CSV.',
  csvHeader: ['T_Code', 'Dia_mils', 'Dia_in', 'Dia_mm', 'Hits', 'Routed_Slots', 'Travel_in', 'Travel_mm'],
  // Follows csvHeader cell by cell: the diameter in mils, inches and millimetres, then hits and
  // slots, then the travel in inches and millimetres.
  csvRow: (row) => [row.tCode, row.diaMils, row.diaIn, row.diaMM, row.hits, row.slots, row.travelIn, row.travelMM],
};

function exportSchedule<Row>(schedule: Schedule<Row>, rows: readonly Row[]): Promise<unknown> {
  // csvRow is handed to map detached from its schedule, so it must not use `this`, and it has to
  // ignore the index that map also passes. With no rows the file consists of the header line
  // alone.
  const bytes = csvBytes([schedule.csvHeader, ...rows.map(schedule.csvRow)]);
  const filters = [{ name: 'CSV', extensions: ['csv'] }];
  return saveFile({ name: schedule.fileName, bytes, filters }, { saved: schedule.savedNotice });
}

/**
 * The outer call creates the table once, and the returned function is the one to call on each
 * draw. The export button closes over the rows of that draw, so it writes all the rows the table
 * was given, not just those scrolled into view.
 */
export function createScheduleTab<Row>(schedule: Schedule<Row>): (rows: readonly Row[]) => TemplateResult {
  const table = createLongTable(schedule.columns, schedule.emptyText);
  return (rows) => html`
    <div class="row">
      <div class="grow">
        <h3>${schedule.caption}</h3>
        <p class="muted selectable">${describeInspected(schedule.kind)}</p>
      </div>
      ${button({ id: schedule.exportId, icon: 'csv', label: schedule.exportLabel, command: () => exportSchedule(schedule, rows) })}
    </div>
    ${table(rows)}
  `;
}
