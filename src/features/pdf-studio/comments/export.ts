/*
 * Turns a list of comments into CSV or plain text. Both formats take their rows from
 * `commentRows`, so numbers, page counts and reply references agree between them.
 */
import { csvQuoted, csvRows } from '#core/csv';
import { statusOf } from '../annotations/notes';
import type { PdfComment } from '../document/comment';

const CSV_HEADER = 'no,page,type,author,date,status,reply_to,comment';

function commentRows(comments: readonly PdfComment[]) {
  // Numbered before any row is made, so a reply can name a comment further down the list. An `irt`
  // that is null or not listed finds nothing and gives an empty reference.
  const numbers = new Map<string | null, string>(comments.map(({ key }, index) => [key, `#${index + 1}`]));
  return comments.map((comment, index) => ({
    no: index + 1,
    page: comment.page + 1,
    type: comment.irt ? 'Reply' : comment.type,
    author: comment.author,
    date: comment.date,
    status: statusOf(comment),
    replyTo: numbers.get(comment.irt) ?? '',
    text: comment.contents,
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
  // Each entry ends in a line break of its own, so joining them with another leaves a blank line
  // between.
  return entries.join('\n') || 'No comments.\n';
}
