import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      'apps/wallet', // with the tests of the shared components
      'e2e',
      {
        test: {
          name: 'packages',
          // Far more than they take: a busy machine is no fault of theirs.
          testTimeout: 30_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
          include: ['{commands,packages,sandbox}/**/*.spec.ts'],
          exclude: ['**/node_modules/**', 'packages/wallet-shared-components/**'],
        },
      },
    ],
    silent: 'passed-only', // the console of a passing test would hide that of a failing one
    globalSetup: ['sandbox/chain/before-tests.ts'],
    reporters: ['default', './commands/totals.ts'],
  },
});
