/** What follows the table: what was left out, the design-rule alerts and the sign-off block. */
import { alertCount } from '#engines/cam';
import type { Verdict } from '../disposition';
import { type AuditAlert, type AuditContent, EXCLUSIONS_POINTER, unitLabel } from './content';
import { type AuditSheet, bold, CONTENT_WIDTH, INK, LEFT, LOWEST_ROW, OUTCOME_INK, plain } from './sheet';

const MOST_ALERTS = 25;
/**
 * Heights count up from the foot of the page and `sheet.y` falls as lines are drawn, so a heading
 * that would start below this goes to a new page.
 */
const LOWEST_HEADING = 200;
/**
 * The sign-off frame reaches up to 42 + 108 = 150, which leaves 25 between it and the last line
 * above.
 */
const LOWEST_END_BEFORE_SIGN_OFF = 175;
const LIST_LEFT = 38;
const SIGN_OFF_COLUMNS = [44, 310];

/**
 * An alert with neither category nor layer reads "#1 [DFM] " and its description. The number is
 * its position in the list, counted from 1.
 */
const alertLine = ({ category, layerLabel, description }: AuditAlert, index: number): string =>
  `#${index + 1} [${category || 'DFM'}] ${layerLabel ? `${layerLabel}: ` : ''}${description}`;

export const drawExclusions = (sheet: AuditSheet, exclusions: readonly string[]): void =>
  drawScope(sheet, '3A. Left Out of the Comparison', exclusions);

export const drawFiles = (sheet: AuditSheet, files: readonly string[]): void =>
  drawScope(sheet, '3C. Compared Files', files);

export const drawMarkups = (sheet: AuditSheet, markups: readonly string[]): void =>
  drawScope(sheet, '3D. Markups on the Sheets', markups);

/** The first alerts of a board are often all of one kind, and would hide that errors follow. */
function countsByKind(alerts: readonly AuditAlert[]): string[] {
  // A map keeps the order of insertion, so the kinds are listed in the order in which they first
  // occur.
  const counts = new Map<string, number>();
  for (const { category, severity } of alerts) {
    // Trimmed because a missing severity would leave a space at the end.
    const kind = `[${category || 'DFM'}] ${severity ?? ''}`.trim();
    counts.set(kind, (counts.get(kind) ?? 0) + 1);
  }
  return [...counts].map(([kind, count]) => `In all: ${count} x ${kind}`);
}

function makeRoomForHeading(sheet: AuditSheet, subtitle: string): void {
  if (sheet.y < LOWEST_HEADING) sheet.newPage(subtitle);
  else sheet.y -= 8;
}

/** Never shortened: whoever signs has to see all that the signature covers, and all that it does not. */
function drawScope(sheet: AuditSheet, heading: string, texts: readonly string[]): void {
  // A section with nothing to say leaves no heading behind, so the numbers 3A to 3D may have gaps
  // in a report.
  if (texts.length === 0) return;
  makeRoomForHeading(sheet, 'SCOPE OF THE COMPARISON');
  sheet.line(heading, bold(10.5), 15);
  const style = plain(8);
  // Wrapped to the width between the list's indent and the right edge of the content. The lines of
  // all texts form one run, so a page may break within a text.
  for (const line of texts.flatMap((text) => sheet.writer.wrap(text, LEFT + CONTENT_WIDTH - LIST_LEFT, style))) {
    // Checked before each line, not once per text, because a long list can run over several pages.
    if (sheet.y < LOWEST_ROW) sheet.newPage('SCOPE OF THE COMPARISON (CONT.)');
    sheet.line(line, style, 13, LIST_LEFT);
  }
}

export function drawAlerts(sheet: AuditSheet, alerts: readonly AuditAlert[]): void {
  if (alerts.length === 0) return;
  makeRoomForHeading(sheet, 'IPC / PCB CAM DFM & DRC VIOLATION SCHEDULE');
  sheet.line(`3B. IPC DFM / DRC Rule Alerts (${alertCount(alerts)})`, bold(10.5, INK.alerts), 15);
  const lines = alerts.slice(0, MOST_ALERTS).map(alertLine);
  // With 30 alerts, 25 are listed, then "... and 5 more", then the totals by kind. Those totals
  // cover all 30, the listed ones included.
  if (alerts.length > MOST_ALERTS) lines.push(`... and ${alerts.length - MOST_ALERTS} more`, ...countsByKind(alerts));
  for (const line of lines) {
    if (sheet.y < LOWEST_ROW) sheet.newPage('IPC / PCB CAM DFM & DRC VIOLATIONS (CONT.)');
    sheet.line(line, plain(8), 13, LIST_LEFT);
  }
}

function drawSignatureLine({ writer }: AuditSheet, left: number, right: number, caption: string): void {
  // Fixed heights: the line at 58 and its caption at 47 both lie within the frame, whose foot is
  // at 42.
  writer.line({ x: left, y: 58 }, { x: right, y: 58 }, INK.signature, 0.8);
  writer.text(caption, left, 47, plain(7.5, INK.caption));
}

export function drawSignOff(sheet: AuditSheet, content: AuditContent, verdict: Verdict): void {
  // The block stands at fixed heights at the foot of the page and does not follow `sheet.y`.
  // Without this check it would be drawn over the end of the list.
  if (sheet.y < LOWEST_END_BEFORE_SIGN_OFF) sheet.newPage('ENGINEERING QA SIGN-OFF & VERIFICATION');
  const { writer } = sheet;
  const [left, right] = SIGN_OFF_COLUMNS;
  const frame = { fill: INK.signOffFill, border: INK.signOffBorder, borderWidth: 1.2 };
  // The frame goes first, as later drawing covers earlier. The heading band, 130 to 150, ends
  // flush with the frame's top.
  writer.box({ x: LEFT, y: 42, w: CONTENT_WIDTH, h: 108 }, frame);
  writer.box({ x: LEFT, y: 130, w: CONTENT_WIDTH, h: 20 }, { fill: INK.heading });
  writer.text('4. OFFICIAL ENGINEERING QUALITY ASSURANCE & RELEASE SIGN-OFF', 42, 136, bold(9, INK.white));

  // The name may be of any length, so it is held to 310 - 44 - 8 = 258, clear of the right column.
  writer.text(`Lead Review Engineer: ${content.reviewer}`, left, 112, { ...bold(8.5), maxWidth: right - left - 8 });
  writer.text(`IPC / CAM Standard: ${content.ipcClass.toUpperCase()} (${unitLabel(content)})`, right, 112, plain(8.5));
  writer.text(`Document Verification SHA-256: ${content.fingerprint}`, left, 96, plain(8.5));
  writer.text(`Final Audit Status: ${verdict.outcome}`, right, 96, bold(8.5, OUTCOME_INK[verdict.outcome]));
  // Repeated beside the status, so that nobody signs without learning that something was left out.
  if (content.exclusions.length > 0) writer.text(EXCLUSIONS_POINTER, right, 85, plain(7.5, INK.unapproved));

  drawSignatureLine(sheet, left, 260, 'Authorized Engineering Signature');
  drawSignatureLine(sheet, right, 540, 'Quality Assurance / Release Date & Stamp');
}
