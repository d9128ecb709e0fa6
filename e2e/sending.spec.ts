import type { NetworkChain } from '@zerlin/sandbox/chain';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';
import { keyOf, newOwner, type Owner } from './device-content.ts';
import { journey } from './journey.ts';
import { looks, startTransferToAddress } from './looks.ts';
import { chooseFromMenu, openOwnBag, openPassport, slideToClaim } from './passport.ts';
import { openLink, otherWallet, pathOf, pressBackKey, pullDown, see, tap } from './wallet.ts';

/** What an owner sends from a dialog, and what the dialog leads to. */
const sent = {
  deletion: {
    flips: ['deletePassport'],
    async send(phone: Phone) {
      await chooseFromMenu(phone, 'Delete');
      await tap(phone, 'Delete');
    },
    end: 'It seems that you have nothing in your wallet',
  },
  transfer: {
    flips: looks.redesigned.flips!,
    async send(phone: Phone) {
      await startTransferToAddress(phone, otherWallet);
      await tap(phone, 'Next');
      await tap(phone, 'Confirm transfer');
    },
    end: 'You successfully transferred your NFT!',
  },
};

const useNonce = (chain: NetworkChain, owner: Owner) => chain.send(keyOf(owner), 'zelk', 'approve', [otherWallet, 1n]);

journey.for(['deletion', 'transfer'] as const)(
  'Nothing closes the dialog of a %s that is being sent',
  async (what, { openWallet, sandbox }) => {
    const { flips, send, end } = sent[what];
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    const chain = await sandbox.chain('mainnet');
    sandbox.services.indexing.fail('/multichain/:chainType/contract/:contract/:event', 500); // the watcher stays blind
    await chain.mineEachTransaction(false);
    await send(phone);
    await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);

    await pressBackKey(phone);
    await pressBackKey(phone);
    await phone.page.keyboard.press('Escape');
    await phone.page.mouse.click(195, 20);
    await pullDown(phone, (await phone.page.locator('ion-modal .ion-page').boundingBox())!.y + 10);
    await chain.mine();
    await see(phone, end);
  },
);

journey.for(['deletion', 'transfer'] as const)(
  'A link that comes during a %s leads to its passport, where it can be claimed',
  async (what, { openWallet, sandbox }) => {
    const { flips, send } = sent[what];
    const watch = await (await sandbox.brand('mainnet')).mint();
    const { phone } = await openOwnBag(openWallet, sandbox, { flips });
    const chain = await sandbox.chain('mainnet');
    await chain.mineEachTransaction(false);
    await send(phone);
    await expect.poll(() => chain.front.asked('eth_getTransactionReceipt').length).toBeGreaterThan(0);

    await openLink(phone, watch.link);
    await expect.poll(() => pathOf(phone)).toContain(watch.id);
    const dialog = phone.page.locator('ion-modal');
    expect(await dialog.count()).toBe(1);
    await chain.mineEachTransaction(true);
    await chain.mine();
    await dialog.waitFor({ state: 'detached' });
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');
  },
);

journey.for([
  ['has dropped it', () => undefined],
  ['has carried out another transaction in its place, from the owner’s second phone', useNonce],
] as const)('A claim is sent again if the node %s', async ([, happen], { openWallet, sandbox }) => {
  const watch = await (await sandbox.brand('mainnet')).mint();
  const owner = newOwner();
  const phone = await openWallet('android', { owner, hasClock: true });
  await openPassport(phone, watch);
  const chain = await sandbox.chain('mainnet');
  chain.front.fail('eth_sendRawTransaction', async () => void (await happen(chain, owner)), 1);

  await slideToClaim(phone);
  const isClaimed = async () => {
    await phone.page.clock.runFor(2000);
    return phone.page.getByText('Congratulations!').isVisible();
  };
  await expect.poll(isClaimed, { timeout: 20_000 }).toBe(true);
  expect(chain.front.asked('eth_sendRawTransaction')).toHaveLength(2);
});

journey('A claim succeeds although the node gets too many requests for a while', async ({ openWallet, sandbox }) => {
  const watch = await (await sandbox.brand('mainnet')).mint();
  const phone = await openWallet('android', { owner: newOwner() });
  await openPassport(phone, watch);
  const { front } = await sandbox.chain('mainnet');
  front.fail('eth_getTransactionCount', 429, 3);
  front.fail('eth_sendRawTransaction', Object.assign(new Error('limit exceeded'), { code: -32005 }), 3);

  await slideToClaim(phone);
  await phone.page.getByText('Congratulations!').waitFor({ timeout: 20_000 });
  expect(front.asked('eth_sendRawTransaction')).toHaveLength(4);
});

journey('A gas station that never answers holds up a claim for ten seconds', async ({ openWallet, sandbox }) => {
  const watch = await (await sandbox.brand('mainnet')).mint();
  (await sandbox.chain('mainnet')).fundingTime = 0;
  const phone = await openWallet('android', { hasClock: true });
  await openPassport(phone, watch);
  const station = sandbox.services['gas-station'];
  station.fail('/gasStation/:network', 'silent');

  // A slide asks the station at its first touch. If the clock were wound on before the claim waits for that answer, the
  // claim would ask again, and wait for another ten seconds.
  await phone.page.getByRole('button', { name: 'Get ownership' }).dispatchEvent('click');
  await expect.poll(() => station.asked().length).toBeGreaterThan(0);
  await phone.page.clock.fastForward(10_000);
  await phone.page.getByText('Congratulations!').waitFor({ timeout: 10_000 });
});
