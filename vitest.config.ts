/*
 * Sorts the tests into two projects with the same time limits and wait handling, of which only the
 * one for browser and whole-application tests runs global setup first.
 */
import { defineConfig } from 'vitest/config';
import { TEST_LIMIT_MS } from './desktop/testing/patience.js';

const common = {
  environment: 'node' as const,
  testTimeout: TEST_LIMIT_MS,
  hookTimeout: TEST_LIMIT_MS,
  setupFiles: 'desktop/testing/patient-waits.ts',
  // A failing wait is shown where the test waits.
  onStackTrace: (_error: unknown, { file }: { file: string }) => !file.endsWith('patient-waits.ts'),
};

/**
 * The unit pattern matches these files too: "desktop/a.browser.test.ts" also ends in ".test.ts".
 * So this pattern and the next are excluded there and included in "built"; changing only one side
 * would run a test twice or not at all.
 */
const BROWSER_TESTS = '{desktop,src}/**/*.browser.test.ts';
const WHOLE_APPLICATION_TESTS = 'desktop/testing/end-to-end/*.test.ts';

export default defineConfig({
  test: {
    teardownTimeout: 60_000,
    projects: [
      {
        test: {
          ...common,
          name: 'unit',
          include: ['{desktop,src,scripts}/**/*.test.{ts,tsx}'],
          exclude: [BROWSER_TESTS, WHOLE_APPLICATION_TESTS],
        },
      },
      {
        test: {
          ...common,
          name: 'built',
          include: [BROWSER_TESTS, WHOLE_APPLICATION_TESTS],
          globalSetup: ['scripts/build-for-tests.js', 'desktop/testing/browser-setup.ts'],
        },
      },
    ],
  },
});
