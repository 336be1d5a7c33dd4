/** The controls that stand in more than one place under different ids. */
import type { TemplateResult } from 'lit-html';
import { colorField, type Option, sliderField } from '#ui/controls';
import { tOption } from '#ui/i18n/language';
import { setCompareColors } from '../settings';
import { CMP } from '../state';

/** Ink only in A, only in B, or common to both. */
export type Ink = 'A' | 'B' | 'C';

export const translated = <Value>(options: readonly Option<Value>[]): Option<Value>[] =>
  options.map(({ value, label }) => ({ value, label: tOption(label) }));

export const tintField = (ink: Ink, id: string, title: string): TemplateResult =>
  colorField({ id, title, value: CMP[`tint${ink}`], onChange: (tint) => setCompareColors({ [`tint${ink}`]: tint }) });

export const opacityField = (ink: Ink, id: string, title: string): TemplateResult =>
  sliderField({
    id,
    title,
    readoutId: `${id}-txt`,
    min: 10,
    max: 100,
    value: CMP[`op${ink}`],
    readout: `${CMP[`op${ink}`]}%`,
    onChange: (opacity) => setCompareColors({ [`op${ink}`]: opacity }),
  });
