import { type FontFlags, famOf, type Measure, type SetText } from '#engines/pdf/text-runs';
import { cssFam } from './catalog';
import { advanceOf, ascentOf, inkOf, lettersSetIn, type SetLetters } from './metrics';

const styleOf = ({ bold, italic }: FontFlags): string => `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}`;

/** Measures in the standard face that stands in for the run's own. */
export const inStandardFace: Measure = (item, text) => advanceOf(cssFam(famOf(item)), text, styleOf(item));

/** How high the run's text is in that face, in letter sizes. */
export const ascentInStandardFace = (item: SetText): number => ascentOf(cssFam(famOf(item)), item.str, styleOf(item));

export const inkInStandardFace = (letter: string) => inkOf(cssFam('sans-serif'), letter);

/** What a text looks like on drawings, more or less. Plotters draw a "1" as a bar. */
export const inUsualFaces = (text: string): SetLetters[] =>
  [text, ...(text === '1' ? ['I'] : [])].flatMap((letters) =>
    ['Helvetica', 'Courier', 'Times'].flatMap((family) => lettersSetIn(cssFam(family), letters) ?? []),
  );
