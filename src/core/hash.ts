const FNV_OFFSET = 0x811c9dc5;
const FNV_PRIME = 0x01000193;

/** 32-bit FNV-1a over every UTF-16 unit or byte. Good for cache keys, not for proof. */
export function fnv1a(data: string | Uint8Array, seed = FNV_OFFSET): number {
  let hash = seed;
  if (typeof data === 'string') {
    for (let i = 0; i < data.length; i++) hash = Math.imul(hash ^ data.charCodeAt(i), FNV_PRIME);
  } else {
    for (let i = 0; i < data.length; i++) hash = Math.imul(hash ^ data[i], FNV_PRIME);
  }
  return hash >>> 0;
}
