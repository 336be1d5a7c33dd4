import { ReportWriter } from '#engines/pdf/report/report-writer';
import { verdictOn } from '../disposition';
import { drawAlerts, drawExclusions, drawFiles, drawMarkups, drawSignOff } from './closing';
import type { AuditContent } from './content';
import { drawDefectTable } from './defect-table';
import { drawMetadata, drawPicture, drawSummary } from './opening';
import { AuditSheet } from './sheet';

export async function writeAuditReport(content: AuditContent): Promise<Uint8Array> {
  const title = `Executive Audit Report: ${content.names.A} → ${content.names.B}`;
  const sheet = new AuditSheet(await ReportWriter.create(title, content.reviewer), content.version);
  const verdict = verdictOn(content.pages);
  sheet.newPage('EXECUTIVE ENGINEERING & CAM AUDIT REPORT');
  drawMetadata(sheet, content);
  drawSummary(sheet, content, verdict);
  await drawPicture(sheet, content);
  drawDefectTable(sheet, content, verdict);
  drawExclusions(sheet, content.exclusions);
  drawAlerts(sheet, content.alerts);
  drawFiles(sheet, content.files);
  drawMarkups(sheet, content.markups);
  drawSignOff(sheet, content, verdict);
  sheet.numberPages();
  return sheet.writer.save();
}
