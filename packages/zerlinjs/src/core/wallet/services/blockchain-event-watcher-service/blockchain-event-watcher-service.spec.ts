import { describe, expect, it, vi } from 'vitest';
import { startTestChains, walletsOn } from '../../../../../test/chain.ts';

vi.mock(import('../../../libs/promise/pause.ts'), () => ({
  pause: () => new Promise((resolve) => setTimeout(resolve, 5)),
}));

const chain = await (await startTestChains()).of('testnet');
const builder = await walletsOn(chain);
const { maker, brand } = chain.accounts;

async function giveCertificate(certificateId: number, receiver: string): Promise<void> {
  await chain.send(maker.privateKey, 'creditHistory', 'addCredits', [brand.address, 0, 1]);
  await chain.send(brand.privateKey, 'store', 'reserveToken', [certificateId, receiver]);
  await chain.mine(); // the watcher emits only once the next block exists
}

describe('A listener on a wallet', () => {
  it('is called once for each certificate received, until it is removed', async () => {
    const wallet = builder.fromRandomMnemonic();
    const { watcher } = wallet['services'];
    const heard: unknown[] = [];
    const hear = (events: unknown) => heard.push(...(events as unknown[]));

    wallet.watch.on('TransferTo', hear);
    await giveCertificate(7, wallet.address);
    await vi.waitUntil(() => heard.length > 0);
    await giveCertificate(8, wallet.address);
    await vi.waitUntil(() => heard.length > 1);
    wallet.watch.off('TransferTo', hear);
    await vi.waitUntil(() => watcher.onGoingWatchers.size === 0);

    expect(heard).toMatchObject([
      { returnValues: { _to: wallet.address, _tokenId: '7' }, timestamp: expect.any(Number) },
      { returnValues: { _to: wallet.address, _tokenId: '8' } },
    ]);
  });
});
