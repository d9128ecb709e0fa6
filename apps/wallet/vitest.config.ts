import angular from '@analogjs/vite-plugin-angular';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  plugins: [angular({ tsconfig: 'tsconfig.spec.json' })],
  test: {
    name: 'wallet',
    environment: 'jsdom',
    testTimeout: 30_000,
    hookTimeout: 60_000,
    setupFiles: ['test-setup.ts'],
    include: ['src/**/*.spec.ts', '../../packages/wallet-shared-components/src/**/*.spec.ts'],
  },
});
