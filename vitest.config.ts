import { defineConfig } from 'vitest/config';

const common = { environment: 'node' as const, testTimeout: 20_000, hookTimeout: 60_000 };

export default defineConfig({
  test: {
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
          // One real browser at a time: they compete for the same few cores and would time out.
          fileParallelism: false,
          testTimeout: 60_000,
        },
      },
    ],
  },
});
