/** A plain loop takes a tenth of a call for each byte, which tells with whole files. */
export function sameBytes(a: Uint8Array, b: Uint8Array): boolean {
  if (a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return false;
  return true;
}

/** The same array, when it is one already. */
export const asBytes = (bytes: Uint8Array | ArrayBuffer | readonly number[]): Uint8Array =>
  bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes);
