import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';

// The SDK asks again for some seconds before it calls a proof invalid.
vi.mock(import('../src/core/libs/promise/pause.ts'), () => ({
  pause: async (milliseconds) => void vi.setSystemTime(Date.now() + milliseconds),
}));

const packageFolder = join(import.meta.dirname, '..');

it('does what the README says', async () => {
  const readme = readFileSync(join(packageFolder, 'README.md'), 'utf8');
  const code = [...readme.matchAll(/```ts\n(.*?)```/gs)].map(([, example]) => example).join('');
  const promised = [...code.matchAll(/console\.log.*; \/\/ (.*)/g)].map(([, output]) => output);
  const folder = join(packageFolder, '../../.cache');
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, 'readme-of-zerlinjs.ts'), code);
  const log = vi.spyOn(console, 'log').mockReturnValue();

  await import(join(folder, 'readme-of-zerlinjs.ts'));

  expect(promised.length).toBeGreaterThan(0);
  expect(log.mock.calls.map((values) => values.join(' '))).toEqual(promised);
});
