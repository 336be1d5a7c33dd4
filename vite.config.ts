import { defineConfig } from 'vite';
import manifest from './package.json' with { type: 'json' };
import { pdfRendererAssets } from './tools/build/pdf-renderer-assets.ts';
import { thirdPartyLicences } from './tools/build/third-party-licences.ts';

export default defineConfig({
  cacheDir: '.cache/vite',
  plugins: [pdfRendererAssets(), thirdPartyLicences()],
  define: { PRODUCT_VERSION: JSON.stringify(manifest.version) },
  worker: { format: 'es' },
  build: {
    outDir: 'dist/page',
    target: 'chrome119',
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 2000,
    reportCompressedSize: false,
  },
});
