/** Formatting that changes what a text says: a struck-out value, a negated signal, a deviation upwards or downwards. */
import { cleanParagraph, STACK } from './clean';

const LINES = [
  { name: 'struck out', letter: 'k', control: '%%k' },
  { name: 'overlined', letter: 'o', control: '%%o' },
  { name: 'underlined', letter: 'l', control: '%%u' },
];

const ANY_MARK = /\\[KOLS]|%%[kou]/i;
/** Escaped backslashes and braces are matched so that they are not taken for the start of a code. */
const CODE = new RegExp(String.raw`\\[\\{}]|\\[KOL]|%%[kou]|[{}]|${STACK}`, 'gi');
/** This Unicode non-character and the next seven each start a run, with one bit for each of `LINES`. */
const RUN_START = 0xfde0;
const RUN = /([\ufde0-\ufde7])([^\ufde0-\ufde7]*)/g;

export const mayHoldMarks = (raw: string): boolean => ANY_MARK.test(raw);

/** A stack with both parts reads the same when it is flat. */
function spellOutStack(code: string): string {
  const [, top = '', bottom = ''] = /^\\S([^#/^]*).(.*);$/i.exec(code)?.map((part) => part.trim()) ?? [];
  if (Boolean(top) === Boolean(bottom)) return code;
  return top ? `[raised: ${top}]` : `[lowered: ${bottom}]`;
}

function linesAfter(code: string, lines: number, outerGroups: number[]): number {
  if (code === '{') outerGroups.push(lines);
  if (code === '}') return outerGroups.pop() ?? lines;
  for (const [index, { letter, control }] of LINES.entries()) {
    const bit = 1 << index;
    if (code === `\\${letter.toUpperCase()}`) return lines | bit;
    if (code === `\\${letter}`) return lines & ~bit;
    if (code.toLowerCase() === control) return lines ^ bit;
  }
  return lines;
}

/** The plain text of a raw value with those marks in words, such as "25[raised: 0.1] [struck out: M6]". */
export function spellOutMarks(raw: string): string {
  const outerGroups: number[] = [];
  let lines = 0;
  const marked = raw.replace(CODE, (code) => {
    const before = lines;
    lines = linesAfter(code, lines, outerGroups);
    if (lines === before) return spellOutStack(code);
    // Other formatting ends with its group too.
    return (code === '}' ? code : '') + String.fromCharCode(RUN_START + lines);
  });
  return cleanParagraph(marked)
    .replace(RUN, (_run, start: string, text: string) => {
      const names = LINES.filter((_, index) => (start.charCodeAt(0) - RUN_START) & (1 << index)).map(
        ({ name }) => name,
      );
      return names.length > 0 && text ? `[${names.join(', ')}: ${text}]` : text;
    })
    .trim();
}
