import { PALETTE_COMMANDS, type PaletteCommand } from './palette-commands';

const SCORES = { titleStart: 200, contained: 120, unfiltered: 100, subsequence: 60, none: 0 };

export interface CommandMatch {
  score: number;
  command: PaletteCommand;
}

/** Whether the needle's characters occur in the text in their order, next to each other or not. */
export function isSubsequence(needle: string, text: string): boolean {
  const wanted = [...needle];
  let found = 0;
  for (const character of text) if (character === wanted[found]) found++;
  return found === wanted.length;
}

function scoreOf(command: PaletteCommand, query: string): number {
  if (query === '') return SCORES.unfiltered;
  const title = command.title.toLowerCase();
  if (title.startsWith(query)) return SCORES.titleStart;
  if (title.includes(query) || command.category.toLowerCase().includes(query)) return SCORES.contained;
  return isSubsequence(query, title) ? SCORES.subsequence : SCORES.none;
}

/** Best first; equal matches keep the order of the table. */
export function searchCommands(text = ''): CommandMatch[] {
  const query = text.trim().toLowerCase();
  return PALETTE_COMMANDS.map((command) => ({ score: scoreOf(command, query), command }))
    .filter(({ score }) => score !== SCORES.none)
    .sort((a, b) => b.score - a.score);
}
