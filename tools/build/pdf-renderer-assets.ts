import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const PACKAGE = new URL('../../node_modules/pdfjs-dist/', import.meta.url);
const FOLDERS = ['cmaps', 'iccs', 'standard_fonts', 'wasm'];

/** The files the PDF renderer fetches for itself, by the path under which the page serves them. */
function assets(): Map<string, URL> {
  const paths = FOLDERS.flatMap((folder) => readdirSync(new URL(folder, PACKAGE)).map((file) => `${folder}/${file}`));
  return new Map([
    ['pdfjs/pdf.worker.min.mjs', new URL('legacy/build/pdf.worker.min.mjs', PACKAGE)],
    ...paths.map((path): [string, URL] => [`pdfjs/${path}`, new URL(path, PACKAGE)]),
  ]);
}

/** Bundles the renderer's worker, character maps, fonts and decoders, so that nothing is fetched at run time. */
export function pdfRendererAssets(): Plugin {
  return {
    name: 'pdf-renderer-assets',
    configureServer(server) {
      const served = assets();
      server.middlewares.use((request, response, next) => {
        const file = served.get(request.url?.slice(1) ?? '');
        if (!file) return next();
        if (file.pathname.endsWith('js')) response.setHeader('Content-Type', 'text/javascript');
        response.end(readFileSync(file));
      });
    },
    generateBundle() {
      for (const [fileName, file] of assets()) this.emitFile({ type: 'asset', fileName, source: readFileSync(file) });
    },
  };
}
