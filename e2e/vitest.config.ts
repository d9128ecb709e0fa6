import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: { name: 'e2e', include: ['**/*.spec.ts'], testTimeout: 30_000, expect: { poll: { timeout: 10_000 } } },
});
