import * as v from 'valibot';

/** Holds the settings for this run when the browser's store refuses them. */
const unstored = new Map<string, string>();

export function safeGet(key: string): string | undefined;
export function safeGet(key: string, fallback: string): string;
export function safeGet(key: string, fallback?: string): string | undefined {
  try {
    return unstored.get(key) ?? localStorage.getItem(key) ?? fallback;
  } catch {
    return fallback;
  }
}

export function safeSet(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
    unstored.delete(key);
  } catch {
    unstored.set(key, text);
  }
}

/** The JSON stored under a key, or nothing when it is absent, damaged or of another shape. */
export function readStoredJson<Schema extends v.GenericSchema>(
  key: string,
  schema: Schema,
): v.InferOutput<Schema> | undefined {
  const result = v.safeParse(v.pipe(v.string(), v.parseJson(), schema), safeGet(key));
  return result.success ? result.output : undefined;
}

export const writeStoredJson = (key: string, value: unknown): void => safeSet(key, JSON.stringify(value));
