import { preselectFontFamily } from '#features/pdf-studio';
import { safeSet } from '#platform/storage';
import { currentLanguage, setLanguage } from '#ui/i18n/language';
import { showToast } from '#ui/toast';
import { LANGUAGES } from './languages';
import type { Dictionary } from './phrases';

let catalog: typeof import('./catalog') | undefined;
let wanted = 'en';

/** The dictionaries by language code, and the same as lists in key order. Empty until the catalog has loaded. */
export const I18N_DICTIONARY: Record<string, Dictionary> = {};
export const OrvaneI18nCatalog: { I18N_BASE_KEYS: string[]; RAW_LANG_PACKS: Record<string, string[]> } = {
  I18N_BASE_KEYS: [],
  RAW_LANG_PACKS: {},
};

/** The language last asked for, which is the one in force as soon as the catalog has loaded. */
export const chosenLanguage = (): string => wanted;

export async function loadPhraseCatalog(): Promise<void> {
  catalog = await import('./catalog');
  for (const [code, dictionary] of catalog.DICTIONARIES) {
    I18N_DICTIONARY[code] = dictionary;
    OrvaneI18nCatalog.RAW_LANG_PACKS[code] = Object.values(dictionary);
  }
  OrvaneI18nCatalog.I18N_BASE_KEYS = Object.keys(I18N_DICTIONARY.en);
}

/**
 * Switches the interface to a language and answers its dictionary.
 * The first switch away from English has to load the catalog: it answers nothing and takes effect a moment later.
 */
export function applyWorkspaceLanguage(code = 'en', silent = false): Dictionary | undefined {
  wanted = code;
  if (code !== 'en' && !catalog) {
    void loadPhraseCatalog().then(() => wanted === code && applyWorkspaceLanguage(code, silent));
    return undefined;
  }
  document.documentElement.lang = code;
  safeSet('qv_lang', code);
  setLanguage(code, code === 'en' ? undefined : catalog?.translatorFor(code));
  const font = LANGUAGES.find((language) => language.code === code)?.font;
  if (font) preselectFontFamily(font);
  if (!silent) showToast(`Workspace language updated: ${code.toUpperCase()}`);
  return catalog?.dictionaryOf(code);
}

/** One English label in a language, the current one unless given; a label the catalog does not know stays as it is. */
export function translateUIString(text: string, code?: string): string {
  const language = code || currentLanguage();
  if (!text || language === 'en') return text;
  return catalog?.translatorFor(language).label(text) ?? text;
}
