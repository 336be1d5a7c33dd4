/*
 * Turns font family names into value and label pairs for the pickers. The ribbon's groups are
 * built once, when the module loads, from comma-separated lists, while the text dialogs call for a
 * fresh list drawn from the font catalogue. Both paths carry the bare family name as the value and
 * change only what the user reads. A third, fixed field offers just the families that a PDF can
 * carry as real text.
 */
import { FONT_STACKS } from '#platform/fonts/catalog';

/**
 * The value is the name that other code compares and stores, so it must match the catalogue's key
 * exactly; the label is free text for display.
 */
export interface FontChoice {
  readonly value: string;
  readonly label: string;
}

export interface FontGroup {
  readonly label: string;
  readonly choices: readonly FontChoice[];
}

/**
 * Shared by both label paths, so Times reads "Times New Roman" in the ribbon and in the dialogs
 * alike.
 */
const FACE_NAMES: Readonly<Record<string, string>> = { Times: 'Times New Roman', Courier: 'Courier New' };

/**
 * Keyed by the family name as spelled in the group lists below. A family without an entry shows
 * its own name, as Arial does; a key that differs in one character is silently ignored.
 */
const RIBBON_LABELS: Readonly<Record<string, string>> = {
  ...FACE_NAMES,
  Calibri: 'Calibri (Body)',
  'Calibri Light': 'Calibri Light (Headings)',
  Aptos: 'Aptos (Application Default)',
  Cambria: 'Cambria (Serif Body)',
  'Franklin Gothic Medium': 'Franklin Gothic',
  Palatino: 'Palatino Linotype',
  Rockwell: 'Rockwell Slab',
  Consolas: 'Consolas Mono',
  'Brush Script MT': 'Brush Script',
  'Comic Sans MS': 'Comic Sans',
  Bahnschrift: 'Bahnschrift (DIN Technical)',
  'Cambria Math': 'Cambria Math (Equations)',
  'OCR A Extended': 'OCR A Extended (ISO)',
  ISOCPEUR: 'ISOCPEUR (CAD Standard)',
  'Noto Sans Arabic': 'Noto Sans Arabic (العربية / Arabic)',
  'Noto Sans SC': 'Noto Sans SC (简体中文 / Simplified Chinese)',
  'Microsoft YaHei': 'Microsoft YaHei 微软雅黑 (Simplified Chinese)',
  'Noto Sans TC': 'Noto Sans TC (繁體中文 / Traditional Chinese)',
  'Noto Sans Hebrew': 'Noto Sans Hebrew (עברית / Hebrew)',
  'Noto Sans JP': 'Noto Sans JP (日本語 / Japanese)',
  Meiryo: 'Meiryo メイリオ (Japanese CAD)',
  'Yu Gothic': 'Yu Gothic 游ゴシック (Japanese)',
  'Noto Sans KR': 'Noto Sans KR (한국어 / Korean)',
  'Malgun Gothic': 'Malgun Gothic 맑은 고딕 (Korean)',
  'Noto Sans Thai': 'Noto Sans Thai (ไทย / Thai)',
  'Noto Sans Bengali': 'Noto Sans Bengali (বাংলা / Bengali)',
  'Noto Sans Devanagari': 'Noto Sans Devanagari (देवनागरी / Hindi, Marathi)',
  'Noto Sans Gujarati': 'Noto Sans Gujarati (ગુજરાતી / Gujarati)',
  'Noto Sans Gurmukhi': 'Noto Sans Gurmukhi (ਗੁਰਮੁਖੀ / Punjabi)',
  'Noto Sans Kannada': 'Noto Sans Kannada (ಕನ್ನಡ / Kannada)',
  'Noto Sans Malayalam': 'Noto Sans Malayalam (മലയാളം / Malayalam)',
  'Noto Sans Oriya': 'Noto Sans Oriya (ଓଡ଼ିଆ / Odia)',
  'Noto Sans Tamil': 'Noto Sans Tamil (தமிழ் / Tamil)',
  'Noto Sans Telugu': 'Noto Sans Telugu (తెలుగు / Telugu)',
};

/**
 * The split needs a comma and exactly one space. Where a list runs over several string literals,
 * each piece but the last must end in ", ", or two names fuse into one unknown family: without it
 * "Segoe UI Semibold" and "Verdana" would become "Segoe UI SemiboldVerdana".
 */
const group = (label: string, families: string): FontGroup => ({
  label,
  choices: families.split(', ').map((value) => ({ value, label: RIBBON_LABELS[value] ?? value })),
});

/** The ribbon's family list; the fonts the user loaded follow in a group of their own. */
export const FONT_GROUPS: readonly FontGroup[] = [
  group(
    'Sans-Serif & Technical',
    'Calibri, Calibri Light, Aptos, Helvetica, Arial, Arial Narrow, Arial Black, Segoe UI, Segoe UI Semibold, ' +
      'Verdana, Tahoma, Trebuchet MS, Century Gothic, Candara, Corbel, Franklin Gothic Medium, Gill Sans MT, ' +
      'Bahnschrift, Impact',
  ),
  group(
    'Formal Serif, Print & Math',
    'Times, Cambria, Cambria Math, Georgia, Garamond, Palatino, Book Antiqua, Bookman Old Style, Constantia, ' +
      'Baskerville, Didot, Bodoni MT, Rockwell',
  ),
  group(
    'Engineering, CAD & Monospace',
    'Consolas, Courier, Cascadia Code, Cascadia Mono, Lucida Console, Monaco, OCR A Extended, ISOCPEUR',
  ),
  group(
    'Script, Calligraphic & Display',
    'Brush Script MT, Segoe Script, Segoe Print, Lucida Handwriting, Comic Sans MS, Copperplate Gothic, Papyrus',
  ),
  group(
    'International Multilingual Scripts (CJK, Arabic, Hebrew, Thai)',
    'Noto Sans Arabic, Noto Sans SC, Microsoft YaHei, Noto Sans TC, Noto Sans Hebrew, Noto Sans JP, Meiryo, ' +
      'Yu Gothic, Noto Sans KR, Malgun Gothic, Noto Sans Thai',
  ),
  group(
    'Indian Scripts (A–Z)',
    'Noto Sans Bengali, Noto Sans Devanagari, Noto Sans Gujarati, Noto Sans Gurmukhi, Noto Sans Kannada, ' +
      'Noto Sans Malayalam, Noto Sans Oriya, Noto Sans Tamil, Noto Sans Telugu',
  ),
];

/**
 * Keeps the catalogue's key order and uses only the short face names, so Calibri stays "Calibri"
 * here while the ribbon shows "Calibri (Body)".
 */
export const catalogChoices = (): FontChoice[] =>
  [...FONT_STACKS.keys()].map((value) => ({ value, label: FACE_NAMES[value] ?? value }));

/** The dialog field of the page operations that write real text, and so offer only the standard families. */
export const stdFam = {
  id: 'fam',
  type: 'select',
  label: 'Font Family',
  value: 'Helvetica',
  options: [
    { value: 'Helvetica', label: 'Helvetica (Sans-Serif)' },
    { value: 'Times', label: 'Times New Roman (Serif)' },
    { value: 'Courier', label: 'Courier New (Monospace)' },
  ],
} as const;
