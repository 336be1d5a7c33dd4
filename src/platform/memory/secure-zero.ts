/** Zero-fills bytes, or a record's `data`, in place. Answers how many bytes that was; 0 when it cannot. */
export function secureZeroSlice(target?: ArrayBufferView | { data?: ArrayBufferView } | null): number {
  const view = ArrayBuffer.isView(target) ? target : target?.data;
  // A buffer that was handed to a worker reports no bytes, and cannot be viewed.
  if (!ArrayBuffer.isView(view) || view.byteLength === 0) return 0;
  new Uint8Array(view.buffer, view.byteOffset, view.byteLength).fill(0);
  return view.byteLength;
}
