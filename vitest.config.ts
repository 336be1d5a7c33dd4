import { defineConfig } from 'vitest/config';

export default defineConfig({
  cacheDir: '.cache/vite',
  test: {
    include: ['{src,tests,tools}/**/*.test.ts'],
    testTimeout: 60_000,
    setupFiles: ['tests/node20.ts'],
    onConsoleLog: (line) => !line.startsWith('Lit is in dev mode'),
  },
});
