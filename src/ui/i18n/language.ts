import { createEvent } from '#core/events';

/** One language's wording of the interface. Each lookup answers nothing for a label that stays English. */
export interface Translator {
  label(english: string, key?: string): string | undefined;
  caption(english: string): string | undefined;
  option(english: string): string | undefined;
}

let language = 'en';
let translator: Translator | undefined;

export const languageChanged = createEvent();

export const currentLanguage = (): string => language;

/** English needs no translator. */
export function setLanguage(code: string, wording?: Translator): void {
  language = code;
  translator = wording;
  languageChanged.emit();
}

/**
 * A fixed label in the current language; call it while rendering. `key` names the phrase of a label whose English is
 * worded otherwise, or composes one from several: '{newDxf} (MM)'.
 */
export const t = (english: string, key?: string): string => translator?.label(english, key) ?? english;

/** The caption of a ribbon group. */
export const tCaption = (english: string): string => translator?.caption(english) ?? english;

/** A fixed option of a choice list; never a name that comes from a file or the user. */
export const tOption = (english: string): string => translator?.option(english) ?? english;
