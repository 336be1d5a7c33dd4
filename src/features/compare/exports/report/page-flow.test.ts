/*
 * Checks that a table measured to end at the footer is not pushed to another page.
 */
import { expect, it } from 'vitest';
import { LETTER, ReportWriter } from '#engines/pdf/report/report-writer';
import { FOOTER_TOP, PageFlow } from './page-flow';

it('keeps a table on its page when it fills the rest of it exactly', async () => {
  const flow = new PageFlow(await ReportWriter.create('Test'));
  flow.begin('Page 1', LETTER);
  const [columns, rows] = [[{ heading: 'Note' }], [['Text added: "65.3"']]];
  // The start is 1e-9 too low, well within the 0.01 that `table` forgives.
  flow.y = FOOTER_TOP + flow.heightOfTable(columns, rows) - 1e-9;
  flow.table(columns, rows);
  expect(flow.y).toBeCloseTo(FOOTER_TOP);
});
