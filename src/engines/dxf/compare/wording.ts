import { valueWithin } from '../geometry/dimension';
import type { DimensionEntity, DXFEntity, TextEntity } from '../model/entities';
import { MEASUREMENT_MARK } from '../model/format';
import { uneditedValue } from '../text/clean';
import { decodeUnicodeEscapes, escapeFormatting } from '../text/escape';
import { spellOutSigns } from '../text/gdt-font';
import { mayHoldMarks, spellOutMarks } from '../text/marks';

export type Worded = TextEntity | DimensionEntity;

export const isWorded = (entity: DXFEntity): entity is Worded => entity.type === 'TEXT' || entity.type === 'DIMENSION';

function textWording(entity: TextEntity): string {
  const raw = mayHoldMarks(entity.rawText ?? '') && uneditedValue(entity);
  if (!raw) return entity.text ?? '';
  const value = entity.usesGdtFont ? spellOutSigns(raw, true) : raw;
  return spellOutMarks(entity.isMText ? value : escapeFormatting(decodeUnicodeEscapes(value)));
}

/** As a program letters it. A count such as "2x 10" was typed. */
const MEASURED_VALUE = /^R?[^a-z]+$/i;

/** The text of an override around the measured value is taken from the block. One not redrawn for it has another text. */
function dimensionWording({ text, definition }: DimensionEntity): string {
  const override = definition?.shownText === text ? spellOutMarks(definition.rawText) : '';
  if (!override || override === MEASUREMENT_MARK) return text;
  if (!override.includes(MEASUREMENT_MARK) || override === text) return override;
  return MEASURED_VALUE.test(valueWithin(text, override) ?? '') ? text : `${text} [override: ${override}]`;
}

/** What a text is compared and named by: what it shows, with all that changes its meaning spelt out. */
export const wordingOf = (entity: Worded): string =>
  entity.type === 'TEXT' ? textWording(entity) : dimensionWording(entity);

/** Those of a pair. Where a dimension's own text stays as it was, only what is drawn for it has changed. */
export function wordingsOf(a: Worded, b: Worded): [string, string] {
  const isDrawnAnew =
    a.type === 'DIMENSION' &&
    b.type === 'DIMENSION' &&
    a.text !== b.text &&
    a.definition?.rawText === b.definition?.rawText;
  return isDrawnAnew ? [a.text, b.text] : [wordingOf(a), wordingOf(b)];
}

/** In letters, on either side of a change. */
const CONTEXT = 60;

/** Two wordings, of long texts only what surrounds the change: all else would push it out of lists and reports. */
export function changedPassages(was: string, is: string): [string, string] {
  const shorter = Math.min(was.length, is.length);
  let head = 0;
  while (head < shorter && was[head] === is[head]) head++;
  let tail = 0;
  while (tail < shorter - head && was.at(-1 - tail) === is.at(-1 - tail)) tail++;
  // Between words, so that no number is cut into another.
  const skipped = head > CONTEXT ? was.lastIndexOf(' ', head - CONTEXT) + 1 : 0;
  const rest = tail > CONTEXT ? was.slice(was.length - tail + CONTEXT) : '';
  const dropped = rest.includes(' ') ? rest.length - rest.indexOf(' ') : 0;
  const passage = (text: string) =>
    `${skipped ? '… ' : ''}${text.slice(skipped, text.length - dropped)}${dropped ? ' …' : ''}`;
  return [passage(was), passage(is)];
}
