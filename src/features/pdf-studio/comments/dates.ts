/** The present as a PDF date, in UTC. */
export const pdfDate = (): string => `D:${new Date().toISOString().slice(0, 19).replace(/\D/g, '')}Z`;

/** "2026-12-21 18:15", as stored and without its time zone; empty for a text that is no PDF date. */
export function showDate(text: string): string {
  const found = /D:(\d{4})(\d\d)(\d\d)(\d\d)?(\d\d)?/.exec(text);
  if (!found) return '';
  const [, year, month, day, hour = '00', minute = '00'] = found;
  return `${year}-${month}-${day} ${hour}:${minute}`;
}
