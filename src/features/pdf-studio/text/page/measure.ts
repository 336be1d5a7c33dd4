import { cssFam } from '../../fonts/catalog';
import { advanceOf } from '../../fonts/metrics';
import { famOf, type Measure } from './runs';

/** Measures in the standard face that stands in for the run's own. */
export const inStandardFace: Measure = (item, text) =>
  advanceOf(cssFam(famOf(item)), text, `${item.italic ? 'italic ' : ''}${item.bold ? 'bold ' : ''}`);
