import { csvQuoted, csvRows } from '#core/csv';
import type { PdfComment } from '../document/comment';

const CSV_HEADER = 'no,page,type,author,date,status,reply_to,comment';

function commentRows(comments: readonly PdfComment[]) {
  const numbers = new Map<string | null, string>(comments.map(({ key }, index) => [key, `#${index + 1}`]));
  return comments.map(({ page, type, author, date, state, contents, irt }, index) => ({
    no: index + 1,
    page: page + 1,
    type: irt ? 'Reply' : type,
    author,
    date,
    status: state === 'Completed' ? 'Resolved' : 'Open',
    replyTo: numbers.get(irt) ?? '',
    text: contents,
  }));
}

/** With the byte-order mark by which spreadsheets know UTF-8. */
export function commentsAsCsv(comments: readonly PdfComment[]): string {
  const rows = commentRows(comments).map((row) => [
    row.no,
    row.page,
    row.type,
    csvQuoted(row.author),
    row.date,
    row.status,
    row.replyTo,
    csvQuoted(row.text),
  ]);
  return `\uFEFF${CSV_HEADER}\n${csvRows(rows, '\n')}\n`;
}

export function commentsAsText(comments: readonly PdfComment[]): string {
  const entries = commentRows(comments).map(({ no, page, type, status, author, date, replyTo, text }) =>
    [
      `#${no}  Page ${page}  ${type}  ${status}`,
      `    ${author || 'Unknown'}  ${date}${replyTo && `  (reply to ${replyTo})`}`,
      `    ${text || '(no text)'}\n`,
    ].join('\n'),
  );
  return entries.join('\n') || 'No comments.\n';
}
