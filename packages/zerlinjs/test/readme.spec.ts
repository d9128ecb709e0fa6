import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import type { Address } from 'viem';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import type { ZerlinWalletBuilder } from '../src/index.ts';

// The SDK asks again for some seconds before it calls a proof invalid.
vi.mock(import('../src/core/libs/promise/pause.ts'), () => ({
  pause: async (milliseconds) => {
    await new Promise((resolve) => setTimeout(resolve, 50)); // a newcomer's coin needs some time to come
    vi.setSystemTime(Date.now() + milliseconds);
  },
}));

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

const folder = join(import.meta.dirname, '../../../.cache');
const readme = readFileSync(join(import.meta.dirname, '../README.md'), 'utf8');
const [examples, realNetworks] = readme.split('## On the real networks') as [string, string];

/** Runs the examples, and returns what they print and what they should, and what they export. */
async function run(name: string, text: string) {
  const code = [...text.matchAll(/```ts\n(.*?)```/gs)].map(([, example]) => example).join('');
  const promised = [...code.matchAll(/console\.log.*; \/\/ (.*)/g)].map(([, output]) => output!);
  expect(promised.length).toBeGreaterThan(0);
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, name), code);
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const exported: unknown = await import(join(folder, name));
  return { exported, promised, printed: log.mock.calls.map((values) => values.join(' ')) };
}

it('does what the README says', async () => {
  const { printed, promised } = await run('readme-of-zerlinjs.ts', examples);
  expect(printed).toEqual(promised);
});

interface ReadmeServer {
  show: (link: string) => Promise<string | undefined>;
  givePresent: (url: string) => Promise<boolean>;
  sandbox: Sandbox;
  testnet: ZerlinWalletBuilder;
}

it('shows a server that no visitor can deceive', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const server = examples.replace('await sandbox.stop()', 'export { givePresent, sandbox, show, testnet }');
  const { exported } = await run('readme-of-a-server.ts', server);
  const { givePresent, sandbox, show, testnet } = exported as ReadmeServer;
  onTestFinished(() => sandbox.stop());
  const [brand, other] = [await sandbox.brand('testnet'), await sandbox.brand('testnet', 'labelled')];
  const { bag } = brand.products;

  // A former visitor had the right passphrase.
  const shown = await brand.mint({ content: bag });
  expect(await show(shown.link)).toBe(bag.name);
  expect(await show(`${shown.link}x`)).toBeUndefined();
  await brand.update(shown, { ...bag, name: 'Repaired' });
  expect(await show(shown.link)).toBe('Repaired');

  const anna = testnet.fromRandomMnemonic();
  const owner = anna.address as Address;
  const [own, foreign] = [await brand.mint({ owner }), await other.mint({ owner })];
  const page = 'https://brand.example/present';
  for (const [type, certificateId, isGiven] of [
    ['proof', own.id, true],
    ['zerlinAccessToken', own.id, false],
    ['zerlinAccessToken', String(own.id), false],
    ['zerlinAccessToken', `0${own.id}`, false],
    ['zerlinAccessToken', foreign.id, false],
    ['proof', foreign.id, false],
  ] as const) {
    const url = await anna.methods.createAuthURL({ type, certificateId, url: page });
    expect(await givePresent(url), `${type} of ${certificateId}`).toBe(isGiven);
  }

  // Decoded once more, this link proves the other brand's certificate.
  const { passphrase } = await anna.methods.createCertificateProofLink(foreign.id);
  const link = shown.link.replace(/[^/]*$/, `proof/${shown.id},x%2F${foreign.id},${passphrase}`);
  expect(await anna.methods.isCertificateProofValidFromLink(link)).toMatchObject({ isTrue: true });
  expect(await givePresent(`${page}?proofLink=${encodeURIComponent(link)}`)).toBe(false);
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
