import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startSandbox } from '@zerlin/sandbox';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';

// The SDK asks again for some seconds before it calls a proof invalid.
vi.mock(import('../src/core/libs/promise/pause.ts'), () => ({
  pause: async (milliseconds) => void vi.setSystemTime(Date.now() + milliseconds),
}));

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

const folder = join(import.meta.dirname, '../../../.cache');
const readme = readFileSync(join(import.meta.dirname, '../README.md'), 'utf8');
const [examples, realNetworks] = readme.split('## On the real networks') as [string, string];

/** Runs the examples, and returns what they print and what they should. */
async function run(name: string, text: string): Promise<{ printed: string[]; promised: string[] }> {
  const code = [...text.matchAll(/```ts\n(.*?)```/gs)].map(([, example]) => example).join('');
  const promised = [...code.matchAll(/console\.log.*; \/\/ (.*)/g)].map(([, output]) => output!);
  expect(promised.length).toBeGreaterThan(0);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, name), code);
  const log = vi.spyOn(console, 'log').mockReturnValue();
  await import(join(folder, name));
  return { promised, printed: log.mock.calls.map((values) => values.join(' ')) };
}

it('does what the README says', async () => {
  const { printed, promised } = await run('readme-of-zerlinjs.ts', examples);
  expect(printed).toEqual(promised);
});

it('asks the real networks with the settings that the README names', async () => {
  const sandbox = await startSandbox();
  onTestFinished(() => sandbox.stop());
  const brand = await sandbox.brand('mainnet');
  vi.stubEnv('BRAND_KEY', brand.account.privateKey);
  vi.stubEnv('BRAND_REWARD_ADDRESS', brand.account.address);
  vi.stubGlobal('fetch', (url: string, options?: RequestInit) =>
    sandbox.fetch(
      url
        .replace('https://contents.brand.example', '/sandbox/issuer/mainnet')
        .replace(/^https:\/\/(\w+)\.maker\.example/, '/sandbox/$1'),
      options,
    ),
  );
  vi.resetModules();

  const { printed, promised } = await run('readme-of-real-networks.ts', realNetworks);

  expect(printed.map((link) => link.replace(/\d+,\w+$/, '…'))).toEqual(promised);
});
