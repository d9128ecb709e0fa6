import { deployment } from '@zerlin/deployment';
import type { Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import { Drive } from '@zerlin/sandbox/services/drive';
import { mnemonicToAccount } from 'viem/accounts';
import { describe, expect } from 'vitest';
import { decryptWithPassphrase, encryptWithPassphrase } from '../apps/wallet/src/app/helpers/passphrase-cipher.ts';
import { journey } from './journey.ts';
import { enterWords, phraseOn, unlock, walletOn } from './wallet.ts';

const longPhrase = `${'abandon '.repeat(23)}art`;

const encrypt = (text: string): string => encryptWithPassphrase(text, deployment.backupSecret);
const decrypt = (text: string): string => decryptWithPassphrase(text, deployment.backupSecret);

const refuse = (): never => {
  throw new Error('Not now');
};

/** Chooses words in the order given, after those that are chosen already. */
async function choose({ page }: Phone, words: string[], count = 0): Promise<void> {
  const left = page.locator('app-backup-viewer2 .words');
  const chosen = page.locator('app-backup-viewer2 app-chosen-words li');
  for (const [index, word] of words.entries()) {
    await left.getByRole('button', { name: word, exact: true }).first().click();
    await chosen.nth(count + index).waitFor(); // the words that are left move up
  }
}

describe('The recovery phrase is written down', () => {
  journey('and put in its order again, which counts as a backup', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await unlock(phone, '/home-backup');
    await page.getByRole('button', { name: 'Start back up manually' }).click();
    await page.getByRole('button', { name: 'See your 12 words authentification' }).click();

    const words = phraseOn(phone).split(' ');
    for (const [index, word] of words.entries())
      await page.getByText(`#${index + 1} ${word}`, { exact: true }).waitFor();
    await page.getByRole('button', { name: 'My list is properly saved' }).click();

    // The last two are chosen the wrong way round, and taken back.
    await choose(phone, [...words.slice(0, 10), words[11]!, words[10]!]);
    await page.getByText('Wrong mnemonic order').waitFor();
    await page.getByRole('button', { name: 'take back' }).click();
    await page.getByRole('button', { name: 'take back' }).click();
    await choose(phone, words.slice(10), 10);
    await page.getByRole('button', { name: 'Back to my NFT' }).click();
    await expect.poll(() => new URL(page.url()).pathname).toBe('/tab/brand-list');

    await phone.follow('/home-backup');
    await page.getByRole('button', { name: 'Restart backup manually' }).waitFor();
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: await walletOn(phone), type: 'manual', isBackedUp: true }]);
    expect(phone.errors).toEqual([]);
  });

  journey('however long it is', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    const { page } = phone;
    await walletOn(phone);
    phone.memory.secrets.set('ZerlinKeyStore_mnemonic', longPhrase);
    await unlock(phone, '/backup-viewer');
    await page.getByRole('button', { name: 'See your 24 words authentification' }).click();
    await page.getByText('#24 art', { exact: true }).waitFor();
    await page.getByRole('button', { name: 'My list is properly saved' }).click();

    await choose(phone, longPhrase.split(' '));
    await page.getByRole('heading', { name: 'Correct' }).waitFor();
  });
});

/** The wallet of this phrase has been backed up on another phone, now lost. */
const lostPhrase = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
const lostWallet = mnemonicToAccount(lostPhrase).address;

const clouds = {
  android: {
    backups: (_phone: Phone, { drive }: Sandbox['services']) => drive.named('backup-').map(({ content }) => content),
    keep: (_phone: Phone, { drive }: Sandbox['services'], name: string, content: string) => {
      const [folder = drive.putFolder('_WalletBackup', Drive.hidden)] = drive.named('_WalletBackup');
      drive.put(name, { content, parent: folder.id });
    },
    empty: (_phone: Phone, { drive }: Sandbox['services']) => drive.empty(),
  },
  iphone: {
    backups: ({ memory }: Phone) =>
      Object.values(memory.iCloud.get('backups') ?? {}).map((each) => JSON.stringify(each)),
    keep: ({ memory }: Phone, _services: Sandbox['services'], name: string, content: string) => {
      memory.iCloud.set('backups', {
        ...(memory.iCloud.get('backups') as object),
        [name]: JSON.parse(content) as unknown,
      });
    },
    empty: ({ memory }: Phone) => memory.iCloud.clear(),
  },
};

describe.each(['android', 'iphone'] as const)('The cloud of the %s', (device) => {
  const cloud = clouds[device];

  journey('keeps a backup, and tells when it is gone', async ({ openWallet, sandbox: { services } }) => {
    const phone = await openWallet(device);
    const { page } = phone;
    await unlock(phone, '/home-backup');
    await page.getByRole('button', { name: 'Activate back up' }).click();
    await page.getByText('Backup successfully completed on your account.').waitFor();
    await page.getByRole('button', { name: 'OK' }).click();

    const [backup, ...others] = cloud.backups(phone, services);
    const { mnemonic } = JSON.parse(backup!) as { mnemonic: string };
    expect(decrypt(mnemonic)).toBe(phraseOn(phone));
    expect(others).toEqual([]);

    await page.getByRole('button', { name: 'Validate back up' }).click();
    await page.getByText('Your wallet is properly backed up.').waitFor();

    cloud.empty(phone, services);
    await page.getByRole('button', { name: 'Validate back up' }).click();
    await page.getByText("Your wallet was backed up, but we can't find the backup file").waitFor();
    await page.getByRole('button', { name: 'Activate back up' }).waitFor();
    expect(phone.errors).toEqual([]);
  });

  journey('gives a wallet back to a new phone', async ({ openWallet, sandbox: { services } }) => {
    const phone = await openWallet(device);
    const { page } = phone;
    const content = JSON.stringify({ mnemonic: encrypt(lostPhrase) });
    cloud.keep(phone, services, `backup-${lostWallet}-1700000000000`, content);
    await unlock(phone, '/home-import');
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByText('Backup made on Nov 14, 2023').waitFor();

    const started = page.waitForEvent('load');
    await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();
    await started;

    expect(phraseOn(phone)).toBe(lostPhrase);
    await expect.poll(() => walletOn(phone)).toBe(lostWallet);
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: lostWallet, isBackedUp: true }]);
  });

  journey.for([
    ['a backup written half', JSON.stringify({ mnemonic: encrypt(lostPhrase).slice(0, 60) })],
    ['somebody else’s wallet', JSON.stringify({ mnemonic: encrypt(longPhrase) })],
    ['somebody else’s document', JSON.stringify({ shopping: ['milk'] })],
  ])('does not replace the wallet by %s', async ([, content], { openWallet, sandbox: { services } }) => {
    const phone = await openWallet(device);
    const { page } = phone;
    cloud.keep(phone, services, `backup-${lostWallet}-1700000000000`, content!);
    await unlock(phone, '/home-import');
    const phrase = phraseOn(phone);
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();

    await page.getByText('This backup seems to be damaged.').waitFor();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect
      .poll(() => services.errors.reports, { timeout: 10_000 })
      .toMatchObject([
        { message: 'backup_import_modal_invalid_mnemonic', tags: { invalidMnemonic: expect.any(String) as string } },
      ]);
    expect(phraseOn(phone)).toBe(phrase);
  });
});

journey('Who has no backups in one account can look into another', async ({ openWallet }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  await unlock(phone, '/home-import');
  for (const tries of [1, 2]) {
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByRole('button', { name: 'Close this popup' }).click();
    expect(phone.calls.filter(({ plugin, method }) => plugin === 'SocialLogin' && method === 'login')).toHaveLength(
      tries,
    );
  }
});

describe('When the cloud fails', () => {
  const activate = async (phone: Phone): Promise<void> => {
    await unlock(phone, '/home-backup');
    await phone.page.getByRole('button', { name: 'Activate back up' }).click();
  };

  journey.for<[string, Device, (phone: Phone, services: Sandbox['services']) => void]>([
    ['the drive refuses the backup', 'android', (_phone, { drive }) => drive.fail('/upload/drive/v3/files', 500)],
    [
      'the drive keeps half of it',
      'android',
      (_phone, { drive }) => drive.fail('/drive/v3/files/:id', () => new Response('{"mnemonic": "U2Fs'), 1),
    ],
    ['the access has run out', 'android', (_phone, { drive }) => drive.fail('*', 401)],
    ['nobody signs in', 'android', ({ plugins }) => (plugins['SocialLogin']!['login'] = refuse)],
    ['iCloud takes nothing', 'iphone', ({ plugins }) => (plugins['CloudStore']!['save'] = refuse)],
    ['iCloud gives nothing out', 'iphone', ({ plugins }) => (plugins['CloudStore']!['load'] = refuse)],
  ])('the user hears that there is no backup: %s', async ([, device, fail], { openWallet, sandbox: { services } }) => {
    const phone = await openWallet(device);
    await walletOn(phone);
    fail(phone, services);
    await activate(phone);

    await phone.page.getByText('Backup failed').waitFor();
    await phone.page.locator('app-loader .shown').waitFor({ state: 'detached' });
    services.drive.heal();
    expect(clouds[device as 'android'].backups(phone, services)).toEqual([]);
    expect(phone.memory.preferences.get('hasBackupStatusKey') ?? '').not.toContain('"isBackedUp":true');
  });
});

journey.for<[Device, (phone: Phone, services: Sandbox['services']) => void]>([
  ['android', (_phone, { drive }) => drive.fail('*', 'silent')],
  ['iphone', ({ plugins }) => (plugins['CloudStore']!['load'] = () => new Promise(() => undefined))],
])('Nobody waits for ever for the cloud of the %s', async ([device, silence], { openWallet, sandbox }) => {
  const phone = await openWallet(device);
  const { page } = phone;
  await unlock(phone, '/home-import');
  silence(phone, sandbox.services);
  await page.clock.install();
  await page.getByRole('button', { name: 'Import my backup' }).click();
  await page.locator('app-loader .shown').waitFor();
  await page.clock.runFor(30_000);

  await page.getByText('An error occured. Please try again later.').waitFor();
  await page.locator('app-loader .shown').waitFor({ state: 'detached' });
});

describe('A wallet comes back by its words', () => {
  journey('when its owner confirms', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await unlock(phone, '/home-import');
    const phrase = phraseOn(phone);
    await page.getByRole('button', { name: 'Start import manually' }).click();
    await page.getByText('12 Backup words missing').waitFor();
    await enterWords(phone, lostPhrase.replace('yellow', 'zoo'));
    await page.getByText('Your passphrase is invalid.').waitFor();
    await page.getByRole('button', { name: 'take back' }).click();
    await page.getByText('1 Backup words missing').waitFor();
    await enterWords(phone, 'yellow');

    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('heading', { name: 'Confirm import' }).waitFor();
    await page.touchscreen.tap(10, 10);
    await page.getByRole('heading', { name: 'Confirm import' }).waitFor({ state: 'detached' });
    expect(phraseOn(phone)).toBe(phrase);

    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('button', { name: 'Confirm Import' }).click();
    await expect.poll(() => new URL(page.url()).pathname).toBe('/tab/brand-list');
    expect([phraseOn(phone), await walletOn(phone)]).toEqual([lostPhrase, lostWallet]);
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: lostWallet, type: 'manual', isBackedUp: true }]);
    expect(phone.errors).toEqual([]);
  });

  journey(
    'but not over one that owns something and has no backup, unless its owner says so',
    async ({ openWallet, sandbox }) => {
      const phone = await openWallet('android');
      const { page } = phone;
      const brand = await sandbox.brand('mainnet');
      await brand.mint({ owner: (await walletOn(phone)) as `0x${string}` });
      await unlock(phone, '/home-import');
      await page.getByRole('button', { name: 'Start import manually' }).click();
      await page.getByText('your NFT will be lost forever').waitFor();
      await page.getByRole('button', { name: 'Cancel' }).click();
      await page.getByRole('alertdialog').waitFor({ state: 'detached' });
      expect(new URL(page.url()).pathname).toBe('/home-import');

      await page.getByRole('button', { name: 'Start import manually' }).click();
      await page.getByRole('button', { name: 'I know what I am doing' }).click();
      await page.getByText('12 Backup words missing').waitFor();
    },
  );

  journey('also by 24 of them', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    const { page } = phone;
    await unlock(phone, '/backup-import');
    await enterWords(phone, longPhrase);
    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('button', { name: 'Confirm Import' }).click();
    await expect.poll(() => phraseOn(phone)).toBe(longPhrase);
  });

  journey('and the one on the phone stays when the new one can’t be stored', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await unlock(phone, '/backup-import');
    const phrase = phraseOn(phone);
    await enterWords(phone, lostPhrase);
    phone.plugins['SecureStorage']!['internalSetItem'] = refuse;
    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.getByRole('button', { name: 'Confirm Import' }).click();

    await page.getByText('An error occured. Please try again later.').waitFor();
    expect(phraseOn(phone)).toBe(phrase);
  });
});
