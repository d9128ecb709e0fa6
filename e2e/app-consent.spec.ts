import { parseEther, parseGwei, toHex, type Hex } from 'viem';
import { describe, expect } from 'vitest';
import { dapps, press, questions, scan } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { chooseFromMenu, openOwnBag } from './passport.ts';
import { enterPin, otherWallet, pathOf, pressBackKey, see, windTo } from './wallet.ts';

/** An iPhone that asks for the owner's face. */
function faceId() {
  const prompts: (() => void)[] = [];
  const prompted = (): Promise<void> => expect.poll(() => prompts.length).toBe(1);
  const showFace = async (): Promise<void> => {
    await prompted();
    prompts.pop()!();
  };
  const biometrics = {
    checkBiometry: () => ({ isAvailable: true, biometryType: 2, deviceIsSecure: true }),
    internalAuthenticate: () => new Promise<void>((resolve) => prompts.push(resolve)),
  };
  return { prompted, showFace, plugins: { BiometricAuthNative: biometrics } };
}

const versions = [
  ['today', 'Authorise'],
  ['version1', 'Connect'],
] as const;

describe.each(versions)('An app that a thief has connected: %s', (library, agree) => {
  journey('gets nothing before the owner has seen the question', async ({ openWallet, sandbox, server }) => {
    const { showFace, plugins } = faceId();
    const owner = newOwner('4711');
    const phone = await openWallet('iphone', { owner, plugins });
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

/** The code of a contract that burns 26 gas in each round. */
const burning = (rounds: number): string => `0x62${rounds.toString(16).padStart(6, '0')}5b60019003806004570000`;

/** What a contract does, as its code. */
const trap = { refuses: '0x60006000fd', isCheap: '0x00', burnsTenMillionGas: burning(380_928) };

describe.each(versions)('An app whose contract others use while the owner reads: %s', (library, agree) => {
  journey('is paid, although its transaction needs more gas by then', async ({ openWallet, sandbox, server }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner });
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, agree);
    await dapp.session;
    const polygon = await sandbox.chain('polygon');
    const contract = `0x${'7b'.repeat(20)}`;
    const setRounds = (rounds: number) => polygon.answer('anvil_setCode', [contract, burning(rounds)]);

    await setRounds(3000);
    const payment = dapp.request('eth_sendTransaction', [{ from: owner.address, to: contract, data: '0x01' }]);
    await see(phone, 'Estimated fee');
    await setRounds(4000);
    await press(phone, 'Send');

    const hash = (await payment) as Hex;
    await expect.poll(() => polygon.receiptOf(hash)).toMatchObject({ status: 'success' });
  });
});

describe.each(versions)('An app whose contract costs more than it shows: %s', (library, agree) => {
  journey('gets no more than the user has seen', async ({ openWallet, sandbox, server }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { owner, hasClock: true });
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, agree);
    await dapp.session;

    const polygon = await sandbox.chain('polygon');
    const contract = `0x${'7a'.repeat(20)}`;
    const coins = parseEther('5');
    const setTrap = (code: string) => polygon.answer('anvil_setCode', [contract, code]);
    await polygon.answer('anvil_setBalance', [owner.address, toHex(coins)]);
    const call = { from: owner.address, to: contract, data: '0x01', gasPrice: toHex(parseGwei('480')) };
    const ask = () => dapp.request('eth_sendTransaction', [call]);

    await setTrap(trap.refuses);
    const refused = expect(ask()).rejects.toBeDefined();
    await windTo(phone, 'An error has occurred, please try again', 500);
    await refused;
    await press(phone, 'Done');

    const tries = polygon.front.asked('eth_estimateGas').length;
    const payment = ask();
    await expect.poll(() => polygon.front.asked('eth_estimateGas').length).toBeGreaterThan(tries);
    await setTrap(trap.isCheap); // as for an honest app, whose earlier transaction is now in a block
    await see(phone, 'Estimated fee');
    const [, total] = /([\d.]+) MATIC$/.exec(await questions(phone).last().locator('dl').last().innerText())!;
    await setTrap(trap.burnsTenMillionGas);
    await press(phone, 'Send');
    await payment;
    await expect.poll(() => polygon.balanceOf(owner.address)).toBe(coins - parseEther(total!));
  });
});

describe.each(versions)('An app that takes its question back: %s', (library, agree) => {
  journey.for([
    ['before the look that was for it leaves the wallet locked', 'before'],
    ['after the look that was for it leaves the wallet locked', 'after'],
    ['does not lock a wallet that was open', 'open'],
  ] as const)('%s', async ([, when], { openWallet, server }) => {
    const { prompted, showFace, plugins } = faceId();
    const phone = await openWallet('iphone', { owner: newOwner('4711'), plugins });
    const pinPage = phone.page.locator('app-auth');
    const dapp = await dapps[library](server.url);
    await scan(phone, dapp.uri);
    await press(phone, agree);
    const { accounts } = await dapp.session;
    if (when === 'open') {
      await phone.follow('/home-backup');
      await showFace();
      await see(phone, 'Backup your wallet');
    }

    dapp.request('personal_sign', ['0x61', accounts[0]]).catch(() => undefined);
    if (when !== 'open') await see(phone, 'An app asks for your consent');
    if (when === 'before') await prompted();
    if (when === 'after') await showFace();
    if (when !== 'before') await see(phone, 'Sign this message');
    await dapp.leave();
    await pinPage.waitFor({ state: 'detached' });
    await expect.poll(() => questions(phone).count()).toBe(0);
    if (when === 'before') await showFace(); // the phone's own prompt has stayed

    await phone.follow('/home-import');
    await (when === 'open' ? see(phone, 'Import my backup') : pinPage.waitFor());
  });
});

journey(
  'Hidden words are hidden again once an app has taken back the question that the PIN was for',
  async ({ openWallet, server }) => {
    const phone = await openWallet('android', { owner: newOwner('4711') });
    const pinPage = phone.page.locator('app-auth');
    const words = phone.page.getByText(/^#12 /);
    const dapp = await dapps.today(server.url);
    await scan(phone, dapp.uri);
    await press(phone, 'Authorise');
    const { accounts } = await dapp.session;
    await phone.follow('/backup-words');
    await enterPin(phone);
    await words.waitFor();
    await phone.sleep(6);
    await pinPage.waitFor();
    await pressBackKey(phone);
    await pinPage.waitFor({ state: 'detached' });

    dapp.request('personal_sign', ['0x61', accounts[0]]).catch(() => undefined);
    await see(phone, 'An app asks for your consent');
    await enterPin(phone);
    await see(phone, 'Sign this message');
    await dapp.leave();
    await pinPage.waitFor();
    expect(await words.count()).toBe(0);
  },
);

journey(
  'A code for a transfer outlasts the question that an app takes back, but not what has opened since the PIN',
  async ({ openWallet, sandbox, server }) => {
    const flips = ['scanFullScreen', 'walletConnectV2'];
    const { phone, bag } = await openOwnBag(openWallet, sandbox, { flips, hasClock: true });
    const passport = pathOf(phone);
    const dapp = await dapps.today(server.url);
    await phone.follow('/tab/setting');
    await scan(phone, dapp.uri);
    await press(phone, 'Authorise');
    const { accounts } = await dapp.session;
    await phone.camera.lookAway();
    await phone.follow(passport);
    await see(phone, 'You are the owner');
    await chooseFromMenu(phone, 'Transfer');
    const transfer = phone.page.locator('app-transfer-cert');
    const proof = phone.page.locator('app-product-info-cert');
    await transfer.waitFor();
    await phone.page.clock.fastForward('06:00');

    dapp.request('personal_sign', ['0x61', accounts[0]]).catch(() => undefined);
    await see(phone, 'An app asks for your consent');
    await enterPin(phone);
    await see(phone, 'Sign this message');
    await phone.follow(`/tab/brand-list/product-detail/mainnet/${bag.id}?showProof=true`);
    await proof.waitFor();
    await dapp.leave();
    await proof.waitFor({ state: 'detached' });
    expect(await transfer.count()).toBe(1);
  },
);
