import type english from './packs/en.json';

export type PhraseKey = keyof typeof english;

/** One language's phrase for every key. */
export type Dictionary = Record<PhraseKey, string>;
