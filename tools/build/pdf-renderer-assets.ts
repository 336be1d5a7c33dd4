import { readdirSync, readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const PACKAGE = new URL('../../node_modules/pdfjs-dist/', import.meta.url);
const FOLDERS = ['cmaps', 'iccs', 'standard_fonts', 'wasm'];

const IMAGE_METHOD = 'async buildPaintImageXObject(';

/**
 * The worker files most images that it cannot decode as null, which `undecodedImageOn` finds. Of a stencil mask or a
 * small inline image it leaves no trace, and it has no option or event for them. This has them filed in the same way.
 */
const REPORTING_METHOD = `/* Changed for Orvane Pro: reports every image that is left out. */
${IMAGE_METHOD}job) {
  const before = job.operatorList.totalLength;
  let isLost = true;
  try {
    await this.buildImageOperators(job);
    isLost = job.isInline && job.operatorList.totalLength === before;
  } finally {
    if (isLost) this._sendImgData('lost_' + this.idFactory.createObjId(), null);
  }
}
async buildImageOperators(`;

function workerSource(): string {
  const parts = readFileSync(new URL('legacy/build/pdf.worker.min.mjs', PACKAGE), 'utf8').split(IMAGE_METHOD);
  if (parts.length !== 2) throw new Error('The PDF renderer has changed how it reads images.');
  return parts.join(REPORTING_METHOD);
}

type Asset = [path: string, read: () => string | Uint8Array];

/** The files the PDF renderer fetches for itself, by the path under which the page serves them. */
function assets(): Map<Asset[0], Asset[1]> {
  const paths = FOLDERS.flatMap((folder) => readdirSync(new URL(folder, PACKAGE)).map((file) => `${folder}/${file}`));
  return new Map([
    ['pdfjs/pdf.worker.min.mjs', workerSource],
    ...paths.map((path): Asset => [`pdfjs/${path}`, () => readFileSync(new URL(path, PACKAGE))]),
  ]);
}

/** Bundles the renderer's worker, character maps, fonts and decoders, so that nothing is fetched at run time. */
export function pdfRendererAssets(): Plugin {
  return {
    name: 'pdf-renderer-assets',
    configureServer(server) {
      const served = assets();
      server.middlewares.use((request, response, next) => {
        const path = request.url?.slice(1) ?? '';
        const read = served.get(path);
        if (!read) return next();
        if (path.endsWith('js')) response.setHeader('Content-Type', 'text/javascript');
        response.end(read());
      });
    },
    generateBundle() {
      for (const [fileName, read] of assets()) this.emitFile({ type: 'asset', fileName, source: read() });
    },
  };
}
