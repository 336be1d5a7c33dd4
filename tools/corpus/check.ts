export interface Finding {
  /** Relative to the corpus folder. */
  file: string;
  /** How the file falls short; empty when it passes. */
  problems: string[];
  /** The documented limit that explains the problems. Such a file is listed but does not fail the run. */
  knownLimit?: string;
}

export interface Corpus {
  folder: string;
  /** Every file below the folder, relative to it, with forward slashes. */
  files: string[];
  /** The parsed `expected.json`, or an empty record when there is none. Each check validates its own section. */
  expected: unknown;
}

/** The default export of every `*.check.ts` in this folder. */
export type CorpusCheck = (corpus: Corpus) => Promise<Finding[]>;
