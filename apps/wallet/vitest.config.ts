import angular from '@analogjs/vite-plugin-angular';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  // Without a look at the types: "npm run check" sees to them.
  plugins: [angular({ tsconfig: 'tsconfig.spec.json', fastCompile: true })],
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
