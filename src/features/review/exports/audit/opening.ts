/** The first page down to the table: what was compared, the outcome, and the picture. */
import type { Verdict } from '../disposition';
import { type AuditContent, EXCLUSIONS_POINTER, FILES_POINTER, unitLabel } from './content';
import { type AuditSheet, bold, CONTENT_WIDTH, INK, LEFT, OUTCOME_INK, plain, shortened } from './sheet';

const LONGEST_NAME = 48;
const LONGEST_REVIEWER = 80;
const MOST_NOTICES = 6;
const PICTURE_HEIGHT = 175;
const BAR = '   |   ';

const DISPOSITIONS: Record<Verdict['outcome'], string> = {
  'REJECTED (REVISE)': 'REJECTED / FLAGGED FOR ENGINEERING REVISION',
  'PENDING REVIEW': 'IN ENGINEERING REVIEW',
  'APPROVED FOR FAB': 'APPROVED & VERIFIED FOR RELEASE',
};

export function drawMetadata(sheet: AuditSheet, content: AuditContent): void {
  const { names, madeAt, reviewer, fingerprint } = content;
  const { dpi, lowestDpi, tol, minpx, edge, dx, dy, skew } = content.parameters;
  const time = madeAt.toISOString().slice(0, 19).replace('T', ' ');
  const conditions = [...content.conditions, ...(content.files.length > 0 ? [FILES_POINTER] : [])];
  const lines = [
    [
      `Base Drawing (Rev A): ${shortened(names.A, LONGEST_NAME)}`,
      `Revised Drawing (Rev B): ${shortened(names.B, LONGEST_NAME)}`,
    ],
    [
      `Audit Timestamp: ${time} UTC`,
      `Reviewer: ${shortened(reviewer, LONGEST_REVIEWER)}`,
      `Units: ${unitLabel(content)}`,
    ],
    [
      `Parameters: DPI=${dpi}, Tolerance=${tol}, Offset=(${dx}, ${dy}) px, Skew=${skew} deg`,
      `SHA-256: ${fingerprint}`,
      `Noise=${minpx} px, Edge=${edge} px`,
      ...(lowestDpi < dpi ? [`Large sheets compared at ${Math.round(lowestDpi)} dpi`] : []),
    ],
    ...(conditions.length > 0 ? [conditions] : []),
  ];
  sheet.line('1. Document, CAM & Revision Metadata', bold(11.5), 16);
  for (const parts of lines) sheet.paragraph(parts.join(BAR), plain(8.5), 13);
}

function drawNotices(sheet: AuditSheet, notices: readonly string[]): void {
  if (notices.length === 0) return;
  const more = notices.length - MOST_NOTICES;
  const lines = [...notices.slice(0, MOST_NOTICES), ...(more > 0 ? [`... and ${more} more.`] : [])];
  for (const line of lines) sheet.line(line, bold(8.5, INK.red), 12);
  sheet.y -= 10;
}

export function drawSummary(sheet: AuditSheet, { exclusions }: AuditContent, verdict: Verdict): void {
  const { writer } = sheet;
  const statuses = ['Approved', 'Flagged', 'Open', 'Ignored'] as const;
  const counts = [
    `Total Defects: ${verdict.total}`,
    ...statuses.map((status) => `${status}: ${verdict.counts[status]}`),
  ];
  const y = sheet.y - 8;
  writer.box({ x: LEFT, y: y - 40, w: CONTENT_WIDTH, h: 48 }, { fill: INK.summaryFill, border: INK.summaryBorder });
  writer.text(counts.join('     |     '), 44, y - 16, bold(9.5));
  writer.text(`DISPOSITION: ${DISPOSITIONS[verdict.outcome]}`, 44, y - 32, bold(9, OUTCOME_INK[verdict.outcome]));
  if (exclusions.length > 0) {
    writer.text(EXCLUSIONS_POINTER, LEFT + CONTENT_WIDTH - 12, y - 32, { ...bold(8, INK.unapproved), align: 'right' });
  }
  sheet.y = y - 58;
  drawNotices(sheet, [...verdict.remarks, ...verdict.reservations]);
}

export async function drawPicture(sheet: AuditSheet, { picture, pages }: AuditContent): Promise<void> {
  if (!picture) return;
  const { writer } = sheet;
  const image = await writer.embedJpeg(picture.bytes);
  const scale = Math.min(CONTENT_WIDTH / picture.width, PICTURE_HEIGHT / picture.height);
  const [w, h] = [picture.width * scale, picture.height * scale];
  const which = pages.length > 1 ? ` - Page ${picture.page} of ${pages.length}` : '';
  sheet.line(`2. Full-Sheet Comparison Composite (Highlighted Defect Regions)${which}`, bold(11), h + 8);
  writer.image(image, { x: LEFT + (CONTENT_WIDTH - w) / 2, y: sheet.y, w, h });
  writer.box({ x: LEFT, y: sheet.y, w: CONTENT_WIDTH, h }, { border: INK.frame });
  sheet.y -= 18;
}
