import type { Phone } from '@zerlin/sandbox/phone';
import { toHex } from 'viem';
import { describe, expect } from 'vitest';
import { dapps, press, scan } from './dapps.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import {
  enterPin,
  enterWords,
  goBack,
  openDeveloperTools,
  openedAddresses,
  openScanner,
  openSettings,
  otherPhrase,
  otherWallet,
  pathOf,
  phraseOn,
  see,
  startPinChange,
  tap,
  tapSecurity,
  typeLink,
  walletOn,
} from './wallet.ts';

const short = (address: string): string => `${address.slice(0, 6)}...${address.slice(-4)}`;
const openCollection = ({ page }: Phone): Promise<void> => page.getByRole('tab', { name: 'NFT' }).click();
const networkSelect = ({ page }: Phone) => page.getByRole('combobox', { name: 'Network' });
const toggle = ({ page }: Phone, name: string | RegExp) => page.getByRole('switch', { name });
const storedPin = ({ memory }: Phone): string | undefined => memory.secrets.get('ZerlinKeyStore_pinCode');

/** Answers the question that a tool asks before it removes something. */
const confirm = ({ page }: Phone, answer: 'OK' | 'Cancel'): Promise<void> =>
  page.getByRole('alertdialog').getByRole('button', { name: answer }).click();

describe('The settings', () => {
  journey('tell the truth about the backup, and follow a change of the wallet', async ({ openWallet }) => {
    const owner = newOwner();
    const phone = await openWallet('android', { ...noBackup, owner });
    await openSettings(phone);
    await see(phone, 'Your Wallet is not backed up');
    await tap(phone, short(owner.address));
    await see(phone, 'Address copied to clipboard');
    expect(phone.calls.filter(({ plugin }) => plugin === 'Clipboard')).toMatchObject([
      { options: { string: owner.address } },
    ]);

    await tap(phone, 'Backup current wallet');
    await enterPin(phone, '47114711');
    await tap(phone, 'Activate back up');
    await tap(phone, 'OK');
    await goBack(phone);
    await see(phone, 'Your Wallet is backed up');
    await see(phone, /Last check: \w+ \d+, \d{4}/);

    // A scanned phrase says nothing of a backup.
    await phone.camera.hold(otherPhrase);
    await openScanner(phone);
    await tap(phone, 'Continue');
    await see(phone, 'It seems that you have nothing in your wallet');
    await openSettings(phone);
    await see(phone, short(otherWallet));
    await see(phone, 'Your Wallet is not backed up');

    await tap(phone, 'Import wallet');
    await tap(phone, 'Start import manually');
    await enterWords(phone, `${'abandon '.repeat(11)}about`);
    await tap(phone, 'Confirm');
    await tap(phone, 'Confirm Import');
    await see(phone, 'It seems that you have nothing in your wallet');
    await openSettings(phone);
    const address = await walletOn(phone);
    const name = short(address);
    await see(phone, name);
    await see(phone, 'Your Wallet is backed up');
    expect(phone.errors).toEqual([]);
    const pushUsers = () => phone.calls.filter(({ method }) => method === 'setUser').map(({ options }) => options);
    await expect.poll(pushUsers).toEqual([owner.address, otherWallet, address].map((id) => ({ id })));

    // The last address is shown until the wallet opens, but nobody may send anything there yet.
    phone.plugins['SecureStorage'] = { internalGetItem: () => new Promise(() => undefined) };
    await phone.page.reload();
    await phone.page.getByRole('button', { name, disabled: true }).waitFor();
  });

  journey('change the PIN only for who knows the old one', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { owner: newOwner() });
    const { page } = phone;
    await openSettings(phone);
    const change = () => tap(phone, 'Change pin code');
    const isClosed = () => page.locator('app-auth').waitFor({ state: 'detached' });

    await change(); // there is none yet
    await see(phone, "Let's secure it");
    await enterPin(phone, '47114711');
    await isClosed();
    expect(storedPin(phone)).toBe('4711');

    // The session is unlocked now, but the phone may be in other hands.
    await change();
    await enterPin(phone, '1234');
    await see(phone, 'Wrong pin');
    await tap(phone, 'Close');
    await isClosed();

    await startPinChange(phone);
    await enterPin(phone, '5555');
    await tap(phone, 'Close');
    await isClosed();
    expect(storedPin(phone)).toBe('4711');

    await startPinChange(phone);
    await enterPin(phone, '08150815');
    await isClosed();
    expect(storedPin(phone)).toBe('0815');

    await page.clock.install();
    await startPinChange(phone, '0815');
    await page.clock.fastForward('05:00'); // perhaps in other hands
    await isClosed();
    expect(phone.errors).toEqual([]);
  });

  journey('switch the network, and the collection follows', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const [mainnet, testnet] = await Promise.all([sandbox.brand('mainnet'), sandbox.brand('testnet')]);
    await Promise.all([
      mainnet.mint({ owner: owner.address }),
      testnet.mint({ owner: owner.address, content: testnet.products.bag }),
    ]);
    const phone = await openWallet('android', { owner });
    await see(phone, 'Meridian 36');
    await openDeveloperTools(phone);

    await networkSelect(phone).selectOption('testnet');
    await tapSecurity(phone); // without the tools, the way back to the main network must stay
    await openCollection(phone);
    await see(phone, 'Corso');
    expect(await phone.page.getByText('Meridian 36').filter({ visible: true }).count()).toBe(0);

    await openSettings(phone);
    await networkSelect(phone).selectOption('mainnet');
    await networkSelect(phone).waitFor({ state: 'detached' });
    await openCollection(phone);
    await see(phone, 'Meridian 36');
  });

  journey('lead out of the app, and count what is tapped', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    await see(phone, 'nothing in your wallet');
    await openSettings(phone);
    const opened = () => openedAddresses(phone, { inApp: true });

    const entries = ['Norelle Website', 'Twitter', 'Instagram', 'Contact us', 'Privacy policies', 'User agreements'];
    for (const [index, name] of entries.entries()) {
      await tap(phone, name);
      await expect.poll(() => opened().length).toBe(index + 1);
    }
    expect(opened()).toEqual([
      expect.stringMatching(/^http/),
      expect.stringContaining('twitter'),
      expect.stringContaining('instagram'),
      expect.stringMatching(/^mailto:.+@/),
      expect.stringContaining('privacy'),
      expect.stringContaining('terms'),
    ]);

    await tap(phone, 'Zerlin Introduction');
    for (let slides = 1; slides < 4; slides++) await tap(phone, 'Next');
    await tap(phone, 'Get started');
    await see(phone, 'Version: 2.316.0 | Build number: 2316000');

    const names = ['website', 'twitter', 'instagram', 'contact', 'privacy_policy', 'user_agreements', 'onBoarding'];
    const counted = () =>
      sandbox.services.analytics.events
        .map((event) => /^SCREEN_setting(s_(open_)?(\w+)_link_clicked)?$/.exec(event.event_type))
        .flatMap((found) => (found ? [found[3] ?? 'page'] : []));
    await expect.poll(counted).toEqual(['page', ...names]);
  });
});

journey('A phone without a browser or mail app says so, and gives the mail address', async ({ openWallet }) => {
  const phone = await openWallet('iphone');
  phone.plugins['AppLauncher']!['openUrl'] = () => ({ completed: false });
  await openSettings(phone);

  await tap(phone, 'Contact us');
  await see(phone, 'contact@maker.localhost');
  await tap(phone, 'Copy');
  await see(phone, 'Address copied to clipboard');
  expect(phone.calls.find(({ plugin }) => plugin === 'Clipboard')?.options).toEqual({
    string: 'contact@maker.localhost',
  });

  await tap(phone, 'User agreements');
  await see(phone, 'An error occured');
});

describe('The developer tools', () => {
  journey('come and go with seven taps, and switch flips for good', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await openSettings(phone);
    await tapSecurity(phone, 6);
    expect(await page.getByText('Advanced tools').count()).toBe(0);
    await openCollection(phone);
    await openSettings(phone);
    await tapSecurity(phone, 1);

    await toggle(phone, /^exchange/).click();
    await page.getByRole('tab', { name: 'Exchange' }).waitFor();
    await page.reload();
    await page.getByRole('tab', { name: 'Exchange' }).waitFor();
    expect(await toggle(phone, /^exchange/).isChecked()).toBe(true);

    await toggle(phone, /^newSettingsPage/).click();
    await page.getByRole('heading', { name: 'Security' }).waitFor({ state: 'detached' });
    await toggle(phone, /^newSettingsPage/).click();
    await tapSecurity(phone);
    await page.getByText('Advanced tools').waitFor({ state: 'detached' });
  });

  journey('switch the look of an open passport, which keeps its way back', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('android', { owner });
    await tap(phone, /Meridian 36/);
    await see(phone, 'You are the owner');
    await openSettings(phone);
    await tapSecurity(phone);

    await toggle(phone, /^newProductDetail/).click();
    await openCollection(phone);
    await see(phone, 'Product passport');
    await goBack(phone);

    await expect.poll(() => pathOf(phone)).toMatch('/tab/brand-list/brand-product-list/');
  });

  journey('show the balances of the network that the wallet works on', async ({ openWallet, sandbox }) => {
    const owner = newOwner();
    const setBalance = async (network: 'mainnet' | 'testnet', amount: bigint) =>
      (await sandbox.chain(network)).answer('anvil_setBalance', [owner.address, toHex(amount)]);
    await Promise.all([
      setBalance('mainnet', 1_999_999_999_999_999_999n),
      setBalance('testnet', 500_000_000_000_000_000n),
    ]);
    const phone = await openWallet('android', { owner });
    await openDeveloperTools(phone);
    await see(phone, '1.999');

    await networkSelect(phone).selectOption('testnet');
    await see(phone, '0.5');
  });

  journey('show the session of an app, and end it', async ({ openWallet, server }) => {
    const [phone, dapp] = await Promise.all([openWallet('android'), dapps.version1(server.url, { chains: [137] })]);
    const row = (label: string) => phone.page.locator('.row', { hasText: label });
    await scan(phone, dapp.uri);
    await press(phone, 'Connect');
    await dapp.session;
    await press(phone, 'Done');

    await openDeveloperTools(phone);
    await row('Connected').getByText('true').waitFor();
    await row('Chain').getByText('137').waitFor();
    await tap(phone, /^Link to explorer/);
    await expect
      .poll(() => openedAddresses(phone))
      .toEqual([`https://explorer.localhost/polygon/address/${await walletOn(phone)}`]);

    await Promise.all([phone.page.waitForEvent('load'), tap(phone, 'End session')]);
    await row('Connected').getByText('false').waitFor();
    await expect(dapp.request('personal_sign', ['0x61', await walletOn(phone)])).rejects.toThrow();
  });

  journey('open a certificate by its link', async ({ openWallet, sandbox }) => {
    const certificate = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('android');
    await typeLink(phone, 'nonsense');
    await phone.page.locator('ion-toast').waitFor();

    await phone.page.getByRole('textbox', { name: 'Deeplink' }).fill(certificate.link);
    await tap(phone, 'Trigger Deeplink');
    await see(phone, 'Meridian 36');
    expect(pathOf(phone)).toContain(`/product-detail/mainnet/${certificate.id}/`);
  });

  journey('clear each store alone, and the key only for its owner', async ({ openWallet }) => {
    const owner = newOwner();
    const { phrase, address } = owner;
    const phone = await openWallet('iphone', { ...noBackup, owner });
    const { page, memory } = phone;
    await openDeveloperTools(phone);
    await toggle(phone, /^exchange/).click();
    await tap(phone, 'Clear storage');
    await confirm(phone, 'Cancel');
    expect(memory.preferences.has('featureFlips')).toBe(true);
    await tap(phone, 'Clear storage');
    await confirm(phone, 'OK');
    await see(phone, 'Cache deleted');
    expect(memory.preferences.has('featureFlips')).toBe(false);
    expect(memory.preferences.has('walletAddress')).toBe(true);
    expect(phraseOn(phone)).toBe(phrase);

    await tap(phone, 'Backup current wallet');
    await enterPin(phone, '47114711');
    await tap(phone, 'Activate back up');
    await tap(phone, 'OK');
    await goBack(phone);
    await see(phone, 'Your Wallet is backed up');
    await tap(phone, 'Clear iCloud wallet Backup');
    await see(phone, 'All wallet backups in your iCloud will be removed');
    expect(memory.iCloud.has('backups')).toBe(true);
    await confirm(phone, 'OK');
    await see(phone, 'Your Wallet is not backed up');
    expect([...memory.iCloud.keys()]).toEqual(['clearedAt']);

    await tap(phone, 'Clear secure storage');
    await confirm(phone, 'Cancel');
    expect(phraseOn(phone)).toBe(phrase);
    await tap(phone, 'Clear secure storage');
    await page.getByRole('alertdialog').waitFor();
    await phone.sleep(60); // perhaps in other hands
    await enterPin(phone);
    const restarted = page.waitForEvent('load');
    await confirm(phone, 'OK');
    await restarted;
    await expect.poll(() => walletOn(phone)).not.toBe(address);
    expect(phraseOn(phone)).not.toBe(phrase);
    expect(storedPin(phone)).toBeUndefined();
  });

  journey('clear each store alone in a browser, which keeps both in one place', async ({ openWallet }) => {
    const phone = await openWallet('browser');
    const { page } = phone;
    const stored = (key: string) => page.evaluate((key) => localStorage.getItem(key), key);
    await expect.poll(() => stored('walletAddress')).not.toBeNull();
    const phrase = await stored('mnemonic');
    await openSettings(phone);
    await tapSecurity(phone);

    await tap(phone, 'Clear storage');
    await confirm(phone, 'OK');
    await expect.poll(() => stored('hasswitchselectinsettings')).toBeNull();
    expect(await stored('mnemonic')).toBe(phrase);

    await tap(phone, 'Clear secure storage');
    await enterPin(phone, '47114711');
    await confirm(phone, 'OK');
    await expect.poll(async () => (await stored('mnemonic')) ?? phrase).not.toBe(phrase);
  });
});
