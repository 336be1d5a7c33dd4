const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** "2026-03-04 09:15:02", day and time both by the local clock. */
export function localDateTime(moment: Date): string {
  const day = [moment.getFullYear(), moment.getMonth() + 1, moment.getDate()].map(twoDigits).join('-');
  return `${day} ${[moment.getHours(), moment.getMinutes(), moment.getSeconds()].map(twoDigits).join(':')}`;
}
