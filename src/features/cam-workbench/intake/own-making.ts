/**
 * What a file says of its own making: when it was written, and by which version of a program. It is taken out only in these
 * forms: a parts list has dates and part numbers of its own, and notes name days of delivery.
 */
import { encodeUtf8 } from '#core/text';

const DAY = '(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*';
const MONTH = '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*';
/** A spreadsheet gives a mere date as its midnight. */
const CLOCK = String.raw`(?!0?0:00|12:00(?::00)? ?AM)\d{1,2}:\d\d(?::\d\d(?:\.\d+)?)?(?: ?[AP]M\b)?`;
const ZONE = String.raw`(?: (?:UTC|GMT|BST|[CEMP][DS]T|[CEMW]ES?T)\b)?`;
const MOMENT = [
  String.raw`\d{1,4}[-/.]\d{1,2}[-/.]\d{1,4}(?:T|,? +|\s+Time: *)${CLOCK}(?:Z|[-+]\d\d:?\d\d)?`,
  String.raw`(?:${DAY},? +)?(?:\d{1,2}\.? +${MONTH}|${MONTH} +\d{1,2}),? +\d{4},? +(?:at +)?${CLOCK}${ZONE}`,
  String.raw`${DAY} +${MONTH} +\d{1,2} +${CLOCK}${ZONE} +\d{4}`,
].join('|');

const MADE = String.raw`\b(?:created|generated|exported|printed|plotted|written|output)\b`;
const WHEN = [
  String.raw`^[^\w\r\n]*date(?:/time)?`,
  String.raw`\bcreation ?date`,
  String.raw`${MADE}(?: on| at| from [^\n]{1,200}? at)?`,
  String.raw`\breport for\b[^\n]{1,200}?`,
].join('|');
const TIME_STAMP = new RegExp(String.raw`((?:${WHEN})[^\w\n]*)(?:${MOMENT})`, 'gim');

/** Of three numbers at least: a hole may have been "created with a drill 0.8". */
const PROGRAM_VERSION = new RegExp(
  String.raw`(${MADE} (?:by|with|using) (?:[\w!]+[ (]+){1,5}?)V?\d+(?:\.\d+){2,}[\w.~+-]*`,
  'gi',
);
const JOB_FILE_VERSION = /("GenerationSoftware"\s*:\s*\{[^{}]*"Version"\s*:\s*")[^"]*/g;

/** One character to the byte, so that no two files become alike by their encoding. */
const decoder = new TextDecoder('windows-1252');

/** The bytes themselves when they say nothing of the kind. */
export function withoutOwnMaking(bytes: Uint8Array): Uint8Array {
  const text = decoder.decode(bytes);
  const content = [TIME_STAMP, PROGRAM_VERSION, JOB_FILE_VERSION].reduce(
    (rest, said) => rest.replace(said, '$1'),
    text,
  );
  return content === text ? bytes : encodeUtf8(content);
}
