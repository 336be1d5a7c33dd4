const FINGERPRINT_BYTES = 8;

/** The first 16 hexadecimal digits of the SHA-256 digest, in upper case; all zeros for nothing. */
export async function computeDocumentSHA256(bytes?: BufferSource | null): Promise<string> {
  const digest = bytes ? await crypto.subtle.digest('SHA-256', bytes) : new ArrayBuffer(FINGERPRINT_BYTES);
  return Array.from(new Uint8Array(digest, 0, FINGERPRINT_BYTES), (byte) => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();
}
