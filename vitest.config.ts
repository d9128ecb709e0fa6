import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: ['apps/wallet', 'e2e', { test: { name: 'packages', include: ['packages/**/*.spec.ts'] } }],
    reporters: ['default', './commands/totals.ts'],
  },
});
