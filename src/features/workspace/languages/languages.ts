/**
 * Holds the languages that the workspace offers and derives from them the two groups shown in the
 * language select. The derivation runs once, when the module loads: English is taken off the
 * front, the rest are sorted by name, and the indian flag then splits them. An entry added to
 * LANGUAGES therefore reaches the select without further work, in whichever group its flag puts
 * it. English must stay first, because both the split and the round-trip test find it by position.
 */
export interface Language {
  code: string;
  name: string;
  indian?: boolean;
  /** The family that PDF Studio preselects, for a script that the standard fonts lack. */
  font?: string;
}

/** In catalog order. */
export const LANGUAGES: readonly Language[] = [
  { code: 'en', name: 'English (International)' },
  { code: 'ta', name: 'Tamil (தமிழ்)', indian: true, font: 'Noto Sans Tamil' },
  { code: 'hi', name: 'Hindi (हिन्दी)', indian: true, font: 'Noto Sans Devanagari' },
  { code: 'te', name: 'Telugu (తెలుగు)', indian: true, font: 'Noto Sans Telugu' },
  { code: 'kn', name: 'Kannada (ಕನ್ನಡ)', indian: true, font: 'Noto Sans Kannada' },
  { code: 'ml', name: 'Malayalam (മലയാളം)', indian: true, font: 'Noto Sans Malayalam' },
  { code: 'bn', name: 'Bengali (বাংলা)', indian: true, font: 'Noto Sans Bengali' },
  { code: 'mr', name: 'Marathi (मराठी)', indian: true, font: 'Noto Sans Devanagari' },
  { code: 'gu', name: 'Gujarati (ગુજરાતી)', indian: true, font: 'Noto Sans Gujarati' },
  { code: 'ja', name: 'Japanese (日本語)', font: 'Noto Sans JP' },
  { code: 'zh-CN', name: 'Chinese Simplified (中文简体)', font: 'Noto Sans SC' },
  { code: 'zh-TW', name: 'Chinese Traditional (中文繁體)', font: 'Noto Sans TC' },
  { code: 'ko', name: 'Korean (한국어)', font: 'Noto Sans KR' },
  { code: 'es', name: 'Spanish (Español)' },
  { code: 'de', name: 'German (Deutsch)' },
  { code: 'fr', name: 'French (Français)' },
  { code: 'it', name: 'Italian (Italiano)' },
  { code: 'pt', name: 'Portuguese (Português)' },
  { code: 'nl', name: 'Dutch (Nederlands)' },
  { code: 'pl', name: 'Polish (Polski)' },
  { code: 'tr', name: 'Turkish (Türkçe)' },
  { code: 'ru', name: 'Russian (Русский)' },
  { code: 'vi', name: 'Vietnamese (Tiếng Việt)' },
  { code: 'th', name: 'Thai (ไทย)', font: 'Noto Sans Thai' },
  { code: 'id', name: 'Indonesian (Bahasa Indonesia)' },
  { code: 'ar', name: 'Arabic (العربية)', font: 'Noto Sans Arabic' },
  { code: 'cs', name: 'Czech (Čeština)' },
  { code: 'da', name: 'Danish (Dansk)' },
  { code: 'fi', name: 'Finnish (Suomi)' },
  { code: 'el', name: 'Greek (Ελληνικά)' },
  { code: 'he', name: 'Hebrew (עברית)', font: 'Noto Sans Hebrew' },
  { code: 'hu', name: 'Hungarian (Magyar)' },
  { code: 'ms', name: 'Malay (Bahasa Melayu)' },
  { code: 'no', name: 'Norwegian (Norsk)' },
  { code: 'fa', name: 'Persian (فارسی)', font: 'Noto Sans Arabic' },
  { code: 'ro', name: 'Romanian (Română)' },
  { code: 'sk', name: 'Slovak (Slovenčina)' },
  { code: 'sw', name: 'Swahili (Kiswahili)' },
  { code: 'sv', name: 'Swedish (Svenska)' },
  { code: 'uk', name: 'Ukrainian (Українська)' },
  { code: 'as', name: 'Assamese (অসমীয়া)', indian: true, font: 'Noto Sans Bengali' },
  { code: 'ne', name: 'Nepali (नेपाली)', indian: true, font: 'Noto Sans Devanagari' },
  { code: 'or', name: 'Odia (ଓଡ଼ିଆ)', indian: true, font: 'Noto Sans Oriya' },
  { code: 'pa', name: 'Punjabi (ਪੰਜਾਬੀ)', indian: true, font: 'Noto Sans Gurmukhi' },
  { code: 'sa', name: 'Sanskrit (संस्कृतम्)', indian: true, font: 'Noto Sans Devanagari' },
  { code: 'ur', name: 'Urdu (اردو)', indian: true, font: 'Noto Sans Arabic' },
];

/**
 * The first entry is taken whatever its code. It heads the international group and is left out of
 * the sorting.
 */
const [english, ...others] = LANGUAGES;
/**
 * toSorted returns a copy, so LANGUAGES keeps its own order. Names start with the English word,
 * which decides the place: Arabic comes before Chinese Simplified, and that before Chinese
 * Traditional. The fixed 'en' collation gives the same order under any browser locale. Filtering
 * keeps it, so the Indian group starts Assamese, Bengali, Gujarati.
 */
const alphabetical = others.toSorted((a, b) => a.name.localeCompare(b.name, 'en'));

/** As the language choice offers them. */
export const LANGUAGE_GROUPS: readonly { label: string; languages: readonly Language[] }[] = [
  { label: 'International Languages (A–Z)', languages: [english, ...alphabetical.filter(({ indian }) => !indian)] },
  { label: 'Indian Languages (A–Z)', languages: alphabetical.filter(({ indian }) => indian) },
];
