import type { Option } from '#ui/controls';
import { tOption } from '#ui/i18n/language';
import { LINETYPES } from '../document/tables';

export const BY_LAYER = 'BYLAYER';

/** Fixed options, in the current language. */
export const choices = <Value>(pairs: readonly (readonly [Value, string])[]): Option<Value>[] =>
  pairs.map(([value, label]) => ({ value, label: tOption(label) }));

export const linetypeChoices = (): Option<string>[] => [
  ...choices([[BY_LAYER, 'ByLayer']]),
  ...LINETYPES.map((name) => ({ value: name, label: name })),
];

/** A value that a file or a command has set is shown as it is, not as the first of those on offer. */
export const including = <Value>(options: Option<Value>[], value: Value, label = String(value)): Option<Value>[] =>
  options.some((option) => option.value === value) ? options : [...options, { value, label }];
