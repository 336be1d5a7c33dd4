/*
 * Draws a sign-off stamp of fixed size: a tinted box with a double border, the title over a rule,
 * and three lines of details below. The template supplies the title and colours, and all positions
 * are offsets from the stamp's top left corner. The context's state is saved first and restored
 * last, so the caller's styles survive.
 */
import type { Context2D } from '#core/context-2d';
import { localDateTime } from '#core/dates';
import { MONO_FONT, SANS_FONT } from './fonts';

export interface StampTemplate {
  title: string;
  color: string;
  bg: string;
}

/**
 * `as const satisfies` checks each entry against StampTemplate yet keeps the literal keys, from
 * which StampType is derived.
 */
export const STAMP_TEMPLATES = {
  APPROVED: { title: 'APPROVED', color: '#16a34a', bg: 'rgba(22, 163, 74, 0.08)' },
  REJECTED: { title: 'REJECTED', color: '#dc2626', bg: 'rgba(220, 38, 38, 0.08)' },
  'REVISED & RESUBMIT': { title: 'REVISED & RESUBMIT', color: '#ea580c', bg: 'rgba(234, 88, 12, 0.08)' },
  'FOR REVIEW ONLY': { title: 'FOR REVIEW ONLY', color: '#2563eb', bg: 'rgba(37, 99, 235, 0.08)' },
} as const satisfies Record<string, StampTemplate>;

export type StampType = keyof typeof STAMP_TEMPLATES;

export const STAMP_SIZE = { width: 210, height: 76 } as const;

const INNER_BORDER = 3.5;
const RULE = { inset: 8, y: 29 };
/**
 * The three lines start at 33, 46 and 59, which leaves the last 9px line above the inner border at
 * 72.5. A fourth would start at 72 and run through it.
 */
const DETAILS = { x: 10, y: 33, lineStep: 13 };
/**
 * In characters. Longer names are cut, not squeezed as the title is.
 */
const REVIEWER_LENGTH = 22;
const NOT_RECORDED = 'not recorded';

/**
 * Searches by `title`, not by key, so the two must stay equal in each entry. A name that matches
 * none gets the APPROVED template.
 */
const templateNamed = (name: string): StampTemplate =>
  Object.values(STAMP_TEMPLATES).find(({ title }) => title === name) ?? STAMP_TEMPLATES.APPROVED;

/**
 * A sign-off stamp with its top left corner at (x, y). `placedAt` is when it was placed, in milliseconds since 1970:
 * now for a preview, and null for a stamp of unknown date, which must not pass for today's.
 */
export function drawEngineeringStamp(
  context: Context2D,
  x: number,
  y: number,
  stampType = 'APPROVED',
  reviewer = 'Lead Engineer',
  docHash = '',
  placedAt: number | null = Date.now(),
): void {
  const { title, color, bg } = templateNamed(stampType);
  const { width, height } = STAMP_SIZE;
  context.save();
  context.fillStyle = bg;
  context.fillRect(x, y, width, height);
  context.strokeStyle = color;
  context.lineWidth = 2.5;
  context.strokeRect(x, y, width, height);
  context.lineWidth = 1;
  context.strokeRect(x + INNER_BORDER, y + INNER_BORDER, width - 2 * INNER_BORDER, height - 2 * INNER_BORDER);
  context.beginPath();
  context.moveTo(x + RULE.inset, y + RULE.y);
  context.lineTo(x + width - RULE.inset, y + RULE.y);
  context.stroke();

  context.fillStyle = color;
  // Makes the y of each text its upper edge, which the offsets above rely on.
  context.textBaseline = 'top';
  context.textAlign = 'center';
  context.font = `bold 16px ${SANS_FONT}`;
  // The last argument is the greatest width, 210 - 16 = 194; the canvas condenses a longer title
  // to fit.
  context.fillText(title, x + width / 2, y + 8, width - 2 * RULE.inset);

  context.textAlign = 'left';
  context.font = `9px ${MONO_FONT}`;
  // Only null counts as an unknown date; a `placedAt` of 0 is a real moment and is printed as one.
  // An empty hash is shown as not recorded.
  const details = [
    `BY: ${reviewer.slice(0, REVIEWER_LENGTH)}`,
    `DATE: ${placedAt === null ? NOT_RECORDED : localDateTime(new Date(placedAt))}`,
    `SHA256: ${docHash || NOT_RECORDED}`,
  ];
  for (const [index, line] of details.entries()) {
    context.fillText(line, x + DETAILS.x, y + DETAILS.y + index * DETAILS.lineStep);
  }
  context.restore();
}
