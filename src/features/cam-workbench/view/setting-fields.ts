/** Controls bound to one member of a dialog's draft. */
import type { TemplateResult } from 'lit-html';
import { checkField, numberField, selectField } from '#ui/controls';
import type { UnitSystem } from '#ui/unit-system';
import { fieldToMils, milsToField, ruleUnit } from '../state/rules';
import type { CustomRules, RuleName } from '../state/state';

export type Choices<Value> = readonly (readonly [value: Value, label: string])[];

export const optionsOf = <Value>(choices: Choices<Value>) => choices.map(([value, label]) => ({ value, label }));

export function draftSelect<Name extends string, Draft extends Record<Name, string>>(
  draft: Draft,
  name: Name,
  id: string,
  label: string,
  choices: Choices<Draft[Name]>,
): TemplateResult {
  const onChange = (value: Draft[Name]) => Object.assign(draft, { [name]: value });
  return selectField({ id, label, value: draft[name], options: optionsOf(choices), onChange });
}

export function draftCheck<Name extends string>(
  draft: Record<NoInfer<Name>, boolean>,
  name: Name,
  id: string,
  label: string,
): TemplateResult {
  return checkField({ id, label, value: draft[name], onChange: (value) => Object.assign(draft, { [name]: value }) });
}

interface RuleField {
  id: string;
  label: string;
  name: RuleName;
  labelId?: string;
}

/**
 * The draft holds mils and only an edit writes to it, so a value does not drift by being shown in millimetres.
 * A limit of zero or less would switch its check off, and is refused.
 */
export function ruleField(
  rules: CustomRules,
  system: UnitSystem,
  { id, label, name, labelId }: RuleField,
): TemplateResult {
  const allowsZero = name === 'compareTolMils';
  return numberField({
    id,
    labelId,
    label: `${label} (${ruleUnit(system)}):`,
    min: allowsZero ? 0 : 0.01,
    step: 0.01,
    value: milsToField(rules[name], system),
    onChange(value) {
      if (value > 0 || (allowsZero && value === 0)) rules[name] = fieldToMils(value, system);
    },
  });
}

export const UNIT_BADGES: Record<UnitSystem, string> = {
  metric: 'IPC METRIC (MM / µM)',
  english: 'IPC ENGLISH (MILS / IN)',
};
