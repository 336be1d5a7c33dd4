import type { Option } from '#ui/controls';
import { translatedOptions } from '#ui/translated-options';
import { LINETYPES } from '../document/tables';

export const BY_LAYER = 'BYLAYER';

export const linetypeChoices = (): Option<string>[] => [
  ...translatedOptions([[BY_LAYER, 'ByLayer']]),
  ...LINETYPES.map((name) => ({ value: name, label: name })),
];

/** A value that a file or a command has set is shown as it is, not as the first of those on offer. */
export const including = <Value>(options: Option<Value>[], value: Value, label = String(value)): Option<Value>[] =>
  options.some((option) => option.value === value) ? options : [...options, { value, label }];
