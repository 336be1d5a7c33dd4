import { localDateTime } from '#core/dates';

/** The present as a PDF date, in UTC. */
export const pdfDate = (): string => `D:${new Date().toISOString().slice(0, 19).replace(/\D/g, '')}Z`;

/** A date without a time zone is taken for local time. */
export function momentOf(text: string): Date | undefined {
  const found = /D:(\d{4})(\d\d)(\d\d)(\d\d)?(\d\d)?(\d\d)?(?:(Z)|([+-]\d\d)'?(\d\d)?)?/.exec(text);
  if (!found) return undefined;
  const [, year, month, day, hour = '00', minute = '00', second = '00', utc = '', ahead, minutesAhead = '00'] = found;
  const moment = new Date(
    `${year}-${month}-${day}T${hour}:${minute}:${second}${ahead ? `${ahead}:${minutesAhead}` : utc}`,
  );
  return Number.isNaN(moment.getTime()) ? undefined : moment;
}

/** "2026-12-21 18:15", by the local clock. */
export const toTheMinute = (moment: Date): string => localDateTime(moment).slice(0, 16);

/** Empty for a text that is no PDF date. */
export function showDate(text: string): string {
  const moment = momentOf(text);
  return moment ? toTheMinute(moment) : '';
}
