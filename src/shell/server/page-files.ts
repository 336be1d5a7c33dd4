import { join, sep } from 'node:path';
import { extensionOf } from '#core/file-names';
import { encodeUtf8 } from '#core/text';
import { readRegularFile } from '../files/reading';
import { HOLDING_PAGE, HOLDING_PATH } from '../window/appearance';

const HTML = 'text/html; charset=utf-8';
const CONTENT_TYPES: Record<string, string> = {
  html: HTML,
  js: 'text/javascript; charset=utf-8',
  mjs: 'text/javascript; charset=utf-8',
  css: 'text/css; charset=utf-8',
  json: 'application/json',
  txt: 'text/plain; charset=utf-8',
  svg: 'image/svg+xml',
  png: 'image/png',
  wasm: 'application/wasm',
  woff2: 'font/woff2',
};

/** No inline script and no eval; WebAssembly is for the PDF renderer's image decoders, blob frames for printing. */
export const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self' data: blob:",
  "connect-src 'self' data: blob:",
  "worker-src 'self' blob:",
  'frame-src blob:',
  'object-src blob:',
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'self'",
].join('; ');

/** The built page's file for a request path; null when there is none inside `folder`. */
export async function findPageFile(
  folder: string,
  urlPath: string,
): Promise<{ type: string; bytes: Uint8Array } | null> {
  if (urlPath === HOLDING_PATH) return { type: HTML, bytes: encodeUtf8(HOLDING_PAGE) };
  const path = join(folder, urlPath === '/' ? 'index.html' : decodeURIComponent(urlPath));
  const file = path.startsWith(join(folder, sep)) ? await readRegularFile(path) : null;
  return file && { type: CONTENT_TYPES[extensionOf(path)] ?? 'application/octet-stream', bytes: file.bytes };
}
