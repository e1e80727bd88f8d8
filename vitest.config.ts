import { defineConfig } from 'vitest/config';

// Limits catch what hangs: on a busy machine everything else may take many times as long as usual.
const PATIENCE = { testTimeout: 180_000, hookTimeout: 180_000, expect: { poll: { timeout: 60_000 } } };

const common = { ...PATIENCE, environment: 'node' as const, setupFiles: 'desktop/testing/patience.ts' };

export default defineConfig({
  test: {
    teardownTimeout: 60_000,
    projects: [
      {
        test: {
          ...common,
          name: 'unit',
          include: ['{desktop,src,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.browser.test.ts'],
        },
      },
      {
        test: {
          ...common,
          name: 'browser',
          include: ['{desktop,src}/**/*.browser.test.ts'],
          globalSetup: 'desktop/testing/browser-setup.ts',
        },
      },
    ],
  },
});
