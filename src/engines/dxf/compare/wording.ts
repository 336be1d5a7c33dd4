import type { DimensionEntity, TextEntity } from '../model/entities';
import { MEASUREMENT_MARK } from '../model/format';
import { uneditedValue } from '../text/clean';
import { decodeUnicodeEscapes, escapeFormatting } from '../text/escape';
import { spellOutSigns } from '../text/gdt-font';
import { mayHoldMarks, spellOutMarks } from '../text/marks';

export type Worded = TextEntity | DimensionEntity;

function textWording(entity: TextEntity): string {
  const raw = mayHoldMarks(entity.rawText ?? '') && uneditedValue(entity);
  if (!raw) return entity.text ?? '';
  const value = entity.usesGdtFont ? spellOutSigns(raw, true) : raw;
  return spellOutMarks(entity.isMText ? value : escapeFormatting(decodeUnicodeEscapes(value)));
}

/** The text of an override around the measured value is taken from the block, which may not have been redrawn for it. */
function dimensionWording({ text, definition }: DimensionEntity): string {
  const override = definition?.shownText === text ? spellOutMarks(definition.rawText) : '';
  if (!override || override === MEASUREMENT_MARK) return text;
  return override.includes(MEASUREMENT_MARK) && override !== text ? `${text} [override: ${override}]` : override;
}

/** What a text is compared and named by: what it shows, with all that changes its meaning spelt out. */
export const wordingOf = (entity: Worded): string =>
  entity.type === 'TEXT' ? textWording(entity) : dimensionWording(entity);
