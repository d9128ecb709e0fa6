import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    name: 'e2e',
    include: ['**/*.spec.ts'],
    testTimeout: 90_000,
    hookTimeout: 60_000,
    retry: 1, // a busy machine can make a browser late; the totals name each journey that needed it
    // A journey keeps two cores busy, with its browser and its chains. More workers take longer, and run into timeouts.
    maxWorkers: Math.max(2, Math.floor(availableParallelism() / 2)),
    sequence: { groupOrder: 1 }, // after the unit tests, which use all cores
    expect: { poll: { timeout: 20_000 } },
  },
});
