import type { TemplateResult } from 'lit-html';

interface InputField {
  id: string;
  label?: string;
  /** Its share of a row; without one it has the row to itself. */
  width?: 'half' | 'third';
}

export interface TextField extends InputField {
  type?: 'text' | 'password' | 'color' | 'date';
  value?: string;
  placeholder?: string;
}

export interface TextAreaField extends InputField {
  type: 'textarea';
  value?: string;
  /** Typing replaces the value, as it does in a field of one line. */
  selected?: boolean;
  rows?: number;
  placeholder?: string;
}

export interface NumberField extends InputField {
  type: 'number';
  value?: number;
  min?: number;
  max?: number;
  step?: number | 'any';
  /** Refuses fractions. */
  whole?: boolean;
  /** Refuses an emptied field, which otherwise answers zero. */
  required?: boolean;
}

export interface SelectField extends InputField {
  type: 'select';
  value?: string | number;
  options: readonly (string | number | { label: string; value: string | number })[];
}

interface CheckField extends InputField {
  type: 'checkbox';
  value?: boolean;
}

interface PadField extends InputField {
  type: 'pad';
}

export type DialogField =
  | TextField
  | TextAreaField
  | NumberField
  | SelectField
  | CheckField
  | PadField
  | { type: 'note'; text: string }
  | { type: 'html'; content: TemplateResult }
  | { type: 'symbols' };

/** A signature is a PNG data URL, or nothing when the pad was left blank. A choice is its value as text. */
type Answer<Field> = Field extends { type: 'number' }
  ? number
  : Field extends { type: 'checkbox' }
    ? boolean
    : Field extends { type: 'pad' }
      ? string | undefined
      : Field extends { type: 'select'; options: readonly (infer Option)[] }
        ? `${Extract<Option extends { value: infer Value } ? Value : Option, string | number>}`
        : string;

/** One value per field id, and which of the fields the user changed. */
export type DialogResult<Fields extends readonly DialogField[]> = {
  [Field in Extract<Fields[number], InputField> as Field['id']]: Answer<Field>;
} & { _modified: Record<string, boolean> };
