import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { expect, vi } from 'vitest';
import { dapps, press, scan } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey, type OpenWallet } from './journey.ts';
import { looks } from './looks.ts';
import { chooseFromMenu, openOwnBag } from './passport.ts';
import { enterPin, enterWords, otherPhrase, see, tap, unlock, walletOn } from './wallet.ts';

/** Opens the wallet by its PIN. Returns the way to ask for something that only the owner may decide. */
type Road = (open: OpenWallet, sandbox: Sandbox, server: string) => Promise<[Phone, ask: () => unknown]>;

journey.for<[string, string, Road]>([
  [
    'a restore by words',
    'Confirm Import',
    async (openWallet) => {
      const phone = await openWallet('iphone', { path: '/faq', hasClock: true });
      await unlock(phone, '/backup-import');
      await enterWords(phone, otherPhrase);
      return [phone, () => tap(phone, 'Confirm')];
    },
  ],
  [
    'a connected app',
    'Estimated fee',
    async (openWallet, _, server) => {
      const owner = newOwner('4711');
      const phone = await openWallet('android', { owner, hasClock: true });
      const dapp = await dapps.today(server);
      await scan(phone, dapp.uri);
      await press(phone, 'Authorise');
      await dapp.session;
      await phone.follow('/home-backup');
      await enterPin(phone);
      await see(phone, 'Backup your wallet');
      const payment = [{ from: owner.address, to: owner.address, value: '0x1' }];
      return [phone, () => void dapp.request('eth_sendTransaction', payment).catch(() => undefined)];
    },
  ],
  [
    'a transfer',
    'Transfer to any address',
    async (openWallet, sandbox) => {
      const { flips } = looks.redesigned;
      const { phone } = await openOwnBag(openWallet, sandbox, { flips, hasClock: true });
      await looks.redesigned.showCode(phone, 'Prove');
      await tap(phone, 'Close');
      await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
      return [phone, () => tap(phone, /^Transfer$/)];
    },
  ],
  [
    'a deletion',
    'This action is irreversible',
    async (openWallet, sandbox) => {
      const { phone } = await openOwnBag(openWallet, sandbox, { hasClock: true });
      await chooseFromMenu(phone, 'Delete');
      await tap(phone, 'Cancel');
      await phone.page.locator('ion-modal').waitFor({ state: 'detached' });
      return [phone, () => chooseFromMenu(phone, 'Delete', { isLocked: false })];
    },
  ],
])(
  'After a short sleep of the phone, %s asks for the PIN once it is five minutes old, and then goes on',
  async ([, question, start], { openWallet, sandbox, server }) => {
    const [phone, ask] = await start(openWallet, sandbox, server.url);
    const pinPage = phone.page.locator('app-auth');
    await pinPage.waitFor({ state: 'detached' });
    await phone.sleep(4);
    await phone.page.clock.fastForward('01:00');
    await ask();
    await pinPage.waitFor();
    await enterPin(phone);
    await see(phone, question);
  },
);

journey(
  'A fingerprint that is accepted after a sleep counts, though its prompt pauses the app',
  async ({ openWallet }) => {
    const biometrics = {
      checkBiometry: () => ({ isAvailable: true, biometryType: 3, deviceIsSecure: true }),
      internalAuthenticate: async () => {
        await phone.send('App', 'pause');
        setTimeout(() => void phone.send('App', 'resume')); // the answer comes first
      },
    };
    const start = {
      owner: newOwner('4711'),
      path: '/faq',
      plugins: { BiometricAuthNative: biometrics },
      hasClock: true,
    };
    const phone = await openWallet('android', start);
    await walletOn(phone);
    await phone.sleep(4);
    await phone.page.clock.fastForward('01:00');
    await phone.follow('/home-backup');
    await see(phone, 'Backup your wallet');
  },
);

journey.for([
  ['today', 'Authorise'],
  ['version1', 'Connect'],
] as const)(
  'What an app’s payment costs is asked again if the phone slept meanwhile: %s',
  async ([library, agree], { openWallet, sandbox, server }) => {
    const phone = await openWallet('android', { hasClock: true });
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, agree);
    const [from] = (await dapp.session).accounts;

    const { front } = await sandbox.chain('polygon');
    const loseConnection = async () => {
      await phone.sleep(1);
      return new Response('', { status: 504 });
    };
    front.fail('eth_estimateGas', loseConnection, 1);
    const refused = vi.fn();
    dapp.request('eth_sendTransaction', [{ from, to: from, value: '0x1' }]).catch(refused);
    await see(phone, 'Estimated fee');
    expect(refused).not.toHaveBeenCalled();
  },
);
