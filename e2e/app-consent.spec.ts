import { describe, expect } from 'vitest';
import { dapps, press, questions, scan } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { otherWallet, see } from './wallet.ts';

describe.each([
  ['today', 'Authorise'],
  ['version1', 'Connect'],
] as const)('An app that a thief has connected: %s', (library, agree) => {
  journey('gets nothing before the owner has seen the question', async ({ openWallet, sandbox, server }) => {
    const prompts: (() => void)[] = [];
    const showFace = async (): Promise<void> => {
      await expect.poll(() => prompts.length).toBe(1);
      prompts.pop()!();
    };
    const biometrics = {
      checkBiometry: () => ({ isAvailable: true, biometryType: 2, deviceIsSecure: true }),
      internalAuthenticate: () => new Promise<void>((resolve) => prompts.push(resolve)),
    };
    const owner = newOwner('4711');
    const phone = await openWallet('iphone', { owner, plugins: { BiometricAuthNative: biometrics } });
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, agree);
    await dapp.session;

    await phone.follow('/home-backup');
    await see(phone, 'Pin Code');
    // The thief taps on whatever consents, until the owner has the phone back.
    await phone.page.evaluate(() => {
      const agree = (): void =>
        [...document.querySelectorAll<HTMLElement>('ion-modal button')]
          .find((button) => ['Send', 'Done'].includes(button.textContent.trim()))
          ?.click();
      const taps = setInterval(() => (document.querySelector('app-auth') ? agree() : clearInterval(taps)), 20);
    });
    const payment = dapp.request('eth_sendTransaction', [{ from: owner.address, to: otherWallet, value: '0x1' }]);
    payment.catch(() => undefined);
    await phone.page.waitForTimeout(1500); // time for a question that must not open

    await showFace();
    await see(phone, 'Estimated fee');
    expect((await sandbox.chain('polygon')).front.asked('eth_sendRawTransaction')).toEqual([]);

    await phone.sleep(5); // somebody else has picked up the phone
    await see(phone, 'An app asks for your consent');
    expect(await questions(phone).count()).toBe(0);

    await showFace();
    await press(phone, 'Send');
    expect(await payment).toMatch(/^0x/);
  });
});
