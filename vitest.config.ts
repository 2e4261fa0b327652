import { defineConfig } from 'vitest/config';

// Tests run in Node; a test that needs a document asks for it in its first line:
// `// @vitest-environment happy-dom`
export default defineConfig({
  test: {
    include: ['{common,packages,desktop,lab,scripts}/**/*.test.{ts,tsx}'],
    environment: 'node',
    restoreMocks: true,
    globalSetup: 'scripts/tools/temporaryFolder.mjs',
    // Far above what any test takes: a busy machine must not fail one.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
