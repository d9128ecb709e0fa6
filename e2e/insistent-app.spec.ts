import type { Phone } from '@zerlin/sandbox/phone';
import { toHex } from 'viem';
import { describe, expect } from 'vitest';
import { dapps, press, questions, scan, type Dapp } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { see } from './wallet.ts';

/** Asks the next question as soon as one is refused, and gives up once it has no session. */
async function insist({ request }: Dapp, owner: string): Promise<void> {
  for (let bid = 1; bid < 100; bid++) await request('personal_sign', [toHex(`Bid ${bid}`), owner]).catch(() => bid);
}

const refuse = async (phone: Phone): Promise<void> => {
  await press(phone, 'Refuse');
};

describe.each(['today', 'version1'] as const)('An app that asks again after each refusal: %s', (library) => {
  journey('loses its session, and the user reads so', async ({ openWallet, server }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, library === 'today' ? 'Authorise' : 'Connect');
    await dapp.session;
    void insist(dapp, owner.address);

    for (let refusals = 1; refusals <= 4; refusals++) {
      await see(phone, `Bid ${refusals}`);
      await refuse(phone);
    }
    await see(phone, 'kept asking');
    await press(phone, 'Done');
    await phone.page.reload();
    await see(phone, 'It seems that you have nothing in your wallet');
    await new Promise((resolve) => setTimeout(resolve, 2000));
    expect(await questions(phone).count()).toBe(0);
  });
});
