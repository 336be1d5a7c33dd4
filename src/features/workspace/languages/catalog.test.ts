/*
 * Checks the phrase packs and the lookup built on them. One test runs for each language and
 * compares its pack file with the English one; the others put labels through translatorFor and
 * check that composed templates refer to existing phrases. The raw pack files are imported because
 * DICTIONARIES fills gaps with English, which would hide a missing phrase.
 */
import { describe, expect, test } from 'vitest';
import { dictionaryOf, translatorFor } from './catalog';
import { CAPTION_MAP, EXTRA_PHRASES, OPT_MAP } from './composed';
import { LANGUAGES } from './languages';
import english from './packs/en.json';

/**
 * Language codes by the script they are written in, separated by spaces. A code that is not listed
 * counts as Latin.
 */
const SCRIPTS = {
  Cyrillic: 'ru uk',
  Greek: 'el',
  Hebrew: 'he',
  Arabic: 'ar fa ur',
  Thai: 'th',
  Han: 'ja zh-CN zh-TW',
  Hangul: 'ko',
  Devanagari: 'hi mr ne sa',
  Bengali: 'bn as',
  Tamil: 'ta',
  Telugu: 'te',
  Kannada: 'kn',
  Malayalam: 'ml',
  Gujarati: 'gu',
  Gurmukhi: 'pa',
  Oriya: 'or',
};
/**
 * Packs whose compareTab must end in ' (Compare)'; all others must not.
 */
const NAME_THE_VIEW_IN_ENGLISH = 'ta hi te kn ml bn mr gu ja zh-CN zh-TW ko ar as ne or pa sa ur'.split(' ');

test.each(LANGUAGES.slice(1))('the pack for $name is whole and really translated', async ({ code }) => {
  const pack: Record<string, string> = (await import(`./packs/${code}.json`)).default;
  const script = Object.entries(SCRIPTS).find(([, codes]) => codes.split(' ').includes(code))?.[0] ?? 'Latin';
  // Japanese accepts katakana besides Han, since a loanword may be written without any Han
  // character.
  const inScript = new RegExp(`\\p{Script=${script}}${code === 'ja' ? '|\\p{Script=Katakana}' : ''}`, 'u');
  // A phrase counts as translated if it differs from the English and has at least one letter of
  // the script. For Latin languages the difference does most of the work.
  const translated = Object.entries(english).filter(([key, text]) => pack[key] !== text && inScript.test(pack[key]));

  // Comparing the key lists as arrays checks their order as well as their presence.
  expect(Object.keys(pack)).toEqual(Object.keys(english));
  expect(translated.length).toBeGreaterThan(175);
  expect([pack.saveSession, pack.loadSession]).toEqual(Array(2).fill(expect.stringContaining('.tavrick')));
  expect(pack.compareTab.endsWith(' (Compare)')).toBe(NAME_THE_VIEW_IN_ENGLISH.includes(code));
});

describe('the lookup', () => {
  // The rows cover the paths of label(): trimming and lower case, aliases, a plain key that wins
  // over the text, a key with braces filled as a template, and composed labels. The code xx has no
  // dictionary, so it falls back to English and 'open a' gives 'Open Base (A)'.
  test.each([
    ['de', '  OPEN BASE (A) ', undefined, 'Basis öffnen (A)'],
    ['de', 'Open A', undefined, 'Basis öffnen (A)'],
    ['de', 'Tables', 'camTables', 'CAM-Tabellen'],
    ['de', 'Open Recent', undefined, 'Zuletzt geöffnet'],
    ['de', 'New (mm)', '{newDxf} (MM)', 'Neue DXF (MM)'],
    ['de', 'Rotate Rev A 90° Clockwise', undefined, 'Rechts drehen (A 90°)'],
    ['ja', 'A/B Drawing Compare', undefined, '比較'],
    ['xx', 'open a', undefined, 'Open Base (A)'],
  ])('gives %s for %j', (code, text, key, phrase) => {
    expect(translatorFor(code).label(text, key)).toBe(phrase);
  });

  test('never names another command, and leaves unknown text alone', () => {
    const { label, option } = translatorFor('fr');
    // 'constructor' is here because the tables are Maps: a plain object would answer with an
    // inherited member.
    const unknown = ['Exit', 'License', 'Zoom In', 'Full Screen', 'Reset', '+Added', 'DASHED', 'constructor'];
    const nearMisses = ['Quick Guide', 'Clear Ignore', 'Rev A', 'Units', 'Alpha', 'Approved', 'Flagged', 'Ignored'];
    for (const text of [...unknown, ...nearMisses]) {
      expect([label(text), option(text)], text).toEqual([undefined, undefined]);
    }
    // The same word differs by table: OPT_MAP's entry for 'open' overrides the general label, so
    // the option stays English.
    expect([label('Open'), option('Open')]).toEqual(['Ouvrir', 'Open']);
  });

  test('composed labels name only phrases that exist', () => {
    // Joins all templates into one string so that every {key} can be collected in one pass.
    const templates = [EXTRA_PHRASES, CAPTION_MAP, OPT_MAP].flatMap(Object.values).join();
    const keys = [...templates.matchAll(/\{(\w+)\}/g)].map(([, key]) => key);
    // A key without a phrase would be filled with an empty string and go unnoticed on screen.
    // compareTerm is exempt because translatorFor derives it from compareTab; no pack contains it.
    expect(keys.filter((key) => !(key in dictionaryOf('en')) && key !== 'compareTerm')).toEqual([]);
  });
});
