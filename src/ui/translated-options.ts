import type { Option } from './controls';
import { tOption } from './i18n/language';

/** Fixed options, in the current language. */
export const translatedOptions = <Value>(pairs: readonly (readonly [Value, string])[]): Option<Value>[] =>
  pairs.map(([value, label]) => ({ value, label: tOption(label) }));
