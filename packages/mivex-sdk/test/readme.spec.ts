import { deployment } from '@zerlin/deployment';
import { startSandbox } from '@zerlin/sandbox';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';

it('asks the real networks with the settings that the README names', async () => {
  const readme = readFileSync(join(import.meta.dirname, '../README.md'), 'utf8');
  const [, names = ''] = /const settings = \{ MAKER_DOMAIN: 'maker\.example', (.*) \};/.exec(readme)!;
  const given: Record<string, string> = {
    POLYGON_ROOM_CONTRACT: deployment.roomChains.contracts[137],
    ROOMS_NODES: 'https://nodes.example',
  };
  const settings = Object.fromEntries(names.split(', ').map((name) => [name, given[name]]));
  const sandbox = await startSandbox();
  const owner = `0x${'a'.repeat(40)}` as const;
  const coins = await (await sandbox.chain('polygon')).deployed('PlainErc20', 'Alphabet', 'ABC', 18);
  const params = { tokens: [{ address: coins.address, chainId: '137' }], minBalance: '1' };
  const strategies = [[{ name: 'erc-20-balance-of', params }], [{ name: 'room-owner', params: { chainId: '137' } }]];
  const roomId = await sandbox.services.roomDescriptions.open('polygon', owner, { strategies });
  vi.stubGlobal('PRODUCTION_SETTINGS', JSON.stringify({ MAKER_DOMAIN: 'maker.example', ...settings }));
  const asked = new Set<string>();
  vi.stubGlobal('fetch', (url: string, options?: RequestInit) => {
    const isNode = /^https:/.test(url);
    if (isNode) asked.add(url);
    return sandbox.fetch(isNode ? '/sandbox/node-polygon' : url, options);
  });
  onTestFinished(() => {
    vi.unstubAllGlobals();
    return sandbox.stop();
  });

  vi.resetModules();
  const { utils } = await import('../src/index.ts');

  expect(await utils.rightService.canJoinRoom({ roomId, address: owner })).toMatchObject({
    isAuthorized: true,
    strategies: [[{ message: 'You have 0 ABC. You need a very little bit of ABC' }], [{ isAuthorized: true }]],
  });
  expect([...asked]).toEqual(['https://nodes.example/polygon/mainnet', 'https://node-polygon.maker.example/']);
});
