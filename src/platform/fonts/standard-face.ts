import { famOf, type Measure } from '#engines/pdf/text-runs';
import { cssFam } from './catalog';
import { advanceOf } from './metrics';

/** Measures in the standard face that stands in for the run's own. */
export const inStandardFace: Measure = (item, text) =>
  advanceOf(cssFam(famOf(item)), text, `${item.italic ? 'italic ' : ''}${item.bold ? 'bold ' : ''}`);
