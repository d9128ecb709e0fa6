import angular from '@analogjs/vite-plugin-angular';
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  // Without a look at the types: "npm run check" sees to them.
  plugins: [angular({ tsconfig: 'tsconfig.spec.json', fastCompile: true })],
  // The sandbox runs in Node, also when the tests have a page: there it would get the stub for browsers.
  resolve: { alias: { ws: fileURLToPath(import.meta.resolve('ws')) } },
  test: {
    name: 'wallet',
    environment: 'jsdom',
    fsModuleCache: false, // components out of it don't find their styles
    testTimeout: 30_000,
    hookTimeout: 60_000,
    setupFiles: ['test-setup.ts'],
    include: ['src/**/*.spec.ts', '../../packages/wallet-shared-components/src/**/*.spec.ts'],
  },
});
