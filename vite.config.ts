import { defineConfig } from 'vite';
import { pdfRendererAssets } from './tools/build/pdf-renderer-assets.ts';

export default defineConfig({
  cacheDir: '.cache/vite',
  plugins: [pdfRendererAssets()],
  worker: { format: 'es' },
  build: {
    outDir: 'dist/page',
    target: 'chrome128',
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 2000,
    reportCompressedSize: false,
  },
});
