/** Breaks after blanks, and between the characters of scripts that have none. */
export function wrapLines(text: string, width: number, widthOf: (line: string) => number): string[] {
  return text.split(/\r\n?|\n/).flatMap((paragraph) => {
    const lines = [''];
    for (const piece of paragraph.split(/(?<=[ \u2e80-\ud7af])/)) {
      const last = lines.length - 1;
      if (lines[last] && widthOf((lines[last] + piece).trimEnd()) > width) lines.push(piece);
      else lines[last] += piece;
    }
    return lines;
  });
}
