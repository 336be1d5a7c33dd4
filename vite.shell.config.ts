import { defineConfig } from 'vite';

/** The shell as one Node module. Its libraries stay in node_modules. */
export default defineConfig({
  cacheDir: '.cache/vite',
  publicDir: false,
  build: { ssr: 'src/shell/main.ts', outDir: 'dist/shell', target: 'node20' },
});
