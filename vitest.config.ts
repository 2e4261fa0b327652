import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

// Tests run in Node; a test that needs a document asks for it in its first line:
// `// @vitest-environment happy-dom`
// The time limits are much longer than any test takes, so that no test fails on a busy machine.
export default defineConfig({
  test: {
    globalSetup: 'scripts/tools/temporaryFolder.mjs',
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{common,packages,desktop,lab,scripts}/**/*.test.{ts,tsx}'],
          restoreMocks: true,
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          globalSetup: 'e2e/testing/prepare.ts',
          // Each worker runs the app with a display and a player, which keeps about two processors busy.
          maxWorkers: Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2))),
          sequence: { groupOrder: 1 },
          testTimeout: 240_000,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
});
