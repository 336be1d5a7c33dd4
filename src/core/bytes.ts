export const sameBytes = (a: Uint8Array, b: Uint8Array): boolean =>
  a.length === b.length && a.every((byte, index) => byte === b[index]);

/** The same array, when it is one already. */
export const asBytes = (bytes: Uint8Array | ArrayBuffer | readonly number[]): Uint8Array =>
  bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes);
