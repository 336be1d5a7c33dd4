/** The phrase packs and the lookup over them. Loaded when a language is first chosen. */
import type { Translator } from '#ui/i18n/language';
import { ALIASES } from './aliases';
import { CAPTION_MAP, EXTRA_PHRASES, OPT_MAP } from './composed';
import { LANGUAGES } from './languages';
import english from './packs/en.json';
import type { Dictionary } from './phrases';

const packs = import.meta.glob<Partial<Dictionary>>('./packs/*.json', { eager: true, import: 'default' });

/** A phrase that a pack lacks is the English one. */
export const DICTIONARIES = new Map<string, Dictionary>(
  LANGUAGES.map(({ code }) => [code, { ...english, ...packs[`./packs/${code}.json`] }]),
);

export const dictionaryOf = (code: string): Dictionary => DICTIONARIES.get(code) ?? english;

const normalise = (text: string): string => text.trim().toLowerCase();

/** What each English label becomes, as a template. Where rows meet, the later holds. */
const LABELS = new Map([
  ...Object.entries(EXTRA_PHRASES),
  ...Object.entries(english).map(([key, text]) => [normalise(text), `{${key}}`] as const),
  ...Object.entries(ALIASES).flatMap(([key, texts]) => texts.map((text) => [text, `{${key}}`] as const)),
]);
const CAPTIONS = new Map([...LABELS, ...Object.entries(CAPTION_MAP)]);
const OPTIONS = new Map([...LABELS, ...Object.entries(OPT_MAP)]);

export function translatorFor(code: string): Translator {
  const dictionary = dictionaryOf(code);
  // Some packs follow their word for the Compare view with the English one in brackets.
  const compareTerm = dictionary.compareTab.replace(/\s*\(.*?\)/g, '');
  const phrases = new Map(Object.entries({ ...dictionary, compareTerm }));
  const fill = (template?: string) => template?.replace(/\{(\w+)\}/g, (_, key) => phrases.get(key) ?? '');
  const lookUpIn = (table: ReadonlyMap<string, string>) => (text: string) => fill(table.get(normalise(text)));
  const lookUp = lookUpIn(LABELS);
  return {
    label: (text, key = '') => phrases.get(key) || (key.includes('{') ? fill(key) : lookUp(text)),
    caption: lookUpIn(CAPTIONS),
    option: lookUpIn(OPTIONS),
  };
}
