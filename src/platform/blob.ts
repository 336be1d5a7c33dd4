/** Blobs take no views of shared memory, which the plain byte-array type admits; a copy is never one. */
export const blobOf = (bytes: Uint8Array, type?: string): Blob => new Blob([bytes.slice()], { type });

export const bytesOf = async (blob: Blob): Promise<Uint8Array> => new Uint8Array(await blob.arrayBuffer());
