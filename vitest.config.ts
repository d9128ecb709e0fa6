import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      'apps/wallet', // with the tests of the shared components
      'e2e',
      {
        test: {
          name: 'packages',
          include: ['{commands,packages,sandbox}/**/*.spec.ts'],
          exclude: ['**/node_modules/**', 'packages/wallet-shared-components/**'],
          testTimeout: 30_000, // whole stories run on real chains, on machines that may be busy
        },
      },
    ],
    globalSetup: ['sandbox/chain/before-tests.ts'],
    reporters: ['default', './commands/totals.ts'],
  },
});
