/** Controls bound to one member of a dialog's draft. */
import type { TemplateResult } from 'lit-html';
import { checkField, numberField, selectField } from '#ui/controls';
import type { UnitSystem } from '#ui/unit-system';
import { fieldToMils, milsToField, ruleUnit } from '../state/rules';
import type { CoordFormat, CustomRules, RuleName } from '../state/state';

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

/** Worded briefly for the setup, and in full for the workbench. */
export const COORDINATE_FORMATS: readonly (readonly [CoordFormat, brief: string, full: string])[] = [
  ['AUTO', 'Auto-Detect Header', 'Auto-Detect from Header (%FSLAX24Y24 / 3:3)'],
  ['2.4', '2.4 (English 0.1 mil)', '2.4 Format (Standard English: 0.1 mil res)'],
  ['2.5', '2.5 (English 0.01 mil)', '2.5 Format (High-Precision English: 0.01 mil res)'],
  ['2.3', '2.3 (English 1.0 mil)', '2.3 Format (1.0 mil res)'],
  ['3.3', '3.3 (Metric 1 µm)', '3.3 Format (Standard Metric: 1 µm res)'],
  ['3.4', '3.4 (Metric 0.1 µm)', '3.4 Format (High-Precision Metric: 0.1 µm res)'],
  ['4.4', '4.4 (Large Panel)', '4.4 Format (Large Panel Metric/English)'],
  ['4.2', '4.2 (Coarse Metric)', '4.2 Format (Coarse Metric: 10 µm res)'],
];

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
