import { defineConfig } from '@playwright/test';
import { LAUNCH_OPTIONS } from './tests/driver/browser';

export default defineConfig({
  testMatch: '{src,tests}/**/*.e2e.ts',
  globalSetup: './tests/driver/global-setup.ts',
  outputDir: '.cache/test-results',
  fullyParallel: true,
  forbidOnly: true,
  // A shared build machine can stall a browser; a test that needed a second try is still reported as flaky.
  retries: process.env.CI ? 2 : 0,
  reporter: 'list',
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    viewport: { width: 1500, height: 920 },
    actionTimeout: 20_000,
    launchOptions: LAUNCH_OPTIONS,
  },
});
