import { defineConfig } from 'vitest/config';
import { findBrowser } from './tools/setup.mjs';

/** Two kinds of test: `unit` stands beside the code, `suite` runs the whole suite in a real browser. */
export default defineConfig({
  cacheDir: 'build/.vite',
  define: { DEFAULT_ENVIRONMENT_OF_BUILD: JSON.stringify('dev') },
  test: {
    // Only failed tests show what was logged during them.
    silent: 'passed-only',
    env: { TESSARO_BROWSER: findBrowser() ?? '' },
    globalSetup: 'tests/temporary-folder.ts',
    // Long enough for a busy computer.
    testTimeout: 40_000,
    // The report names what needed a second try.
    retry: 1,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['**/*.test.{ts,tsx}'],
          exclude: ['node_modules', 'build', 'tests', '**/.types'],
          sequence: { groupOrder: 0 },
        },
      },
      {
        extends: true,
        test: {
          name: 'suite',
          include: ['tests/**/*.test.ts'],
          globalSetup: 'tests/global-setup.ts',
          testTimeout: 120_000,
          hookTimeout: 120_000,
          maxWorkers: '50%',
          // After the unit tests, which would slow the browsers down.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
