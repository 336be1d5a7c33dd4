/** Nothing when the platform lacks the encoding or, with `fatal`, the bytes are not valid in it. */
export function decodeAs(encoding: string, bytes: Uint8Array, options?: { fatal: boolean }): string | undefined {
  try {
    return new TextDecoder(encoding, options).decode(bytes);
  } catch {
    return undefined;
  }
}
