const START_OF_IMAGE = 0xffd8;
const EXIF_SEGMENT = 0xffe1;
const START_OF_SCAN = 0xffda;
const EXIF_MARK = 0x45786966;
const LITTLE_ENDIAN_MARK = 0x4949;
const ORIENTATION_TAG = 0x0112;
const UPRIGHT = 1;

function exifOrientation(view: DataView, tiff: number): number {
  const little = view.getUint16(tiff) === LITTLE_ENDIAN_MARK;
  const directory = tiff + view.getUint32(tiff + 4, little);
  for (let i = 0; i < view.getUint16(directory, little); i++) {
    const entry = directory + 2 + 12 * i;
    if (view.getUint16(entry, little) === ORIENTATION_TAG) return view.getUint16(entry + 8, little);
  }
  return UPRIGHT;
}

/** Whether the bytes can go into a PDF as they are. A PDF knows nothing of the tag that turns a photo on screen. */
export function isUprightJpeg(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  try {
    if (view.getUint16(0) !== START_OF_IMAGE) return false;
    for (let at = 2; view.getUint16(at) !== START_OF_SCAN; at += 2 + view.getUint16(at + 2)) {
      const isExif = view.getUint16(at) === EXIF_SEGMENT && view.getUint32(at + 4) === EXIF_MARK;
      if (isExif && exifOrientation(view, at + 10) > UPRIGHT) return false;
    }
    return true;
  } catch {
    // The segments run past the end: leave such a file to the browser's decoder.
    return false;
  }
}
