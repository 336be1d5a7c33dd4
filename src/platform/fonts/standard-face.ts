import { type FontFlags, famOf, type Measure, type SetText } from '#engines/pdf/text-runs';
import { cssFam } from './catalog';
import { advanceOf, ascentOf, inkOf } from './metrics';

const styleOf = ({ bold, italic }: FontFlags): string => `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}`;

/** Measures in the standard face that stands in for the run's own. */
export const inStandardFace: Measure = (item, text) => advanceOf(cssFam(famOf(item)), text, styleOf(item));

/** How high the run's text is in that face, in letter sizes. */
export const ascentInStandardFace = (item: SetText): number => ascentOf(cssFam(famOf(item)), item.str, styleOf(item));

export const inkInStandardFace = (letter: string) => inkOf(cssFam('sans-serif'), letter);
