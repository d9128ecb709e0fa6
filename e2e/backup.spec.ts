import { deployment } from '@zerlin/deployment';
import type { Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import { Drive, driveAccount, refusal } from '@zerlin/sandbox/services/drive';
import { describe, expect } from 'vitest';
import { decryptWithPassphrase, encryptWithPassphrase } from '../apps/wallet/src/app/core/helpers/passphrase-cipher.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import {
  loaderGone,
  longPhrase,
  otherPhrase,
  otherWallet,
  phraseOn,
  see,
  tap,
  unlock,
  walletOn,
  windTo,
} from './wallet.ts';

const encrypt = (text: string): string => encryptWithPassphrase(text, deployment.backupSecret);
const decrypt = (text: string): string => decryptWithPassphrase(text, deployment.backupSecret);

/** In the time zone of this machine, which is that of the page, too. */
const backupTime = new Date(2023, 10, 14, 15, 13).getTime();

/** Lets the drive fail once a backup has read back its own file, which is the last that it asks the drive for. */
function failAfterReadBack(drive: Drive): void {
  const readBack = () => {
    drive.fail('/drive/v3/files', 500);
    return new Response(drive.named('backup-')[0]!.content);
  };
  drive.fail('/drive/v3/files/:id', readBack, 1);
}

const throwPluginError = (): never => {
  throw new Error('Not now');
};

const clouds = {
  android: {
    name: 'Google Drive',
    backups: (_phone: Phone, { drive }: Sandbox['services']) => drive.named('backup-').map(({ content }) => content),
    keep: (_phone: Phone, { drive }: Sandbox['services'], name: string, content: string) => {
      const [folder = drive.putFolder('_WalletBackup', Drive.hidden)] = drive.named('_WalletBackup');
      drive.put(name, { content, parent: folder.id });
    },
    empty: (_phone: Phone, { drive }: Sandbox['services']) => drive.empty(),
  },
  iphone: {
    name: 'iCloud',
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
  const notOnCollection = { path: '/faq' }; // an empty collection offers the backups in iCloud by itself

  journey('keeps a backup, and tells when it is gone', async ({ openWallet, sandbox: { services } }) => {
    const phone = await openWallet(device, { owner: newOwner() });
    const { page } = phone;
    await unlock(phone, '/home-backup');
    await page.getByRole('button', { name: 'Activate back up' }).click();
    await page.getByText('Backup successfully completed on your account.').waitFor();
    const advice = `if you lose your ${cloud.name} account. You also need your words if you forget your pin code, or change to a phone with another operating system.`;
    await page.getByText(advice).waitFor();
    await page.getByRole('button', { name: 'OK' }).click();
    await page.getByText(`Your wallet is backed up on your ${cloud.name}`).waitFor();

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
    const phone = await openWallet(device, notOnCollection);
    const { page } = phone;
    const content = JSON.stringify({ mnemonic: encrypt(otherPhrase) });
    cloud.keep(phone, services, `backup-${otherWallet}-${backupTime}`, content);
    await unlock(phone, '/home-import');
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByText(/Backup made on Nov 14, 2023, 3:13\sPM/).waitFor();

    const started = page.waitForEvent('load');
    await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();
    await started;

    expect(phraseOn(phone)).toBe(otherPhrase);
    await expect.poll(() => walletOn(phone)).toBe(otherWallet);
    const records = JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!) as unknown[];
    expect(records).toMatchObject([{ address: otherWallet, isBackedUp: true }]);
  });

  journey.for([
    ['a backup written half', JSON.stringify({ mnemonic: encrypt(otherPhrase).slice(0, 60) })],
    ['somebody else’s wallet', JSON.stringify({ mnemonic: encrypt(longPhrase) })],
    ['somebody else’s document', JSON.stringify({ shopping: ['milk'] })],
  ])('does not replace the wallet by %s', async ([, content], { openWallet, sandbox: { services } }) => {
    const owner = newOwner();
    const phone = await openWallet(device, { ...notOnCollection, owner });
    const { page } = phone;
    cloud.keep(phone, services, `backup-${otherWallet}-${backupTime}`, content!);
    await unlock(phone, '/home-import');
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();

    await page.getByText('This backup seems to be damaged.').waitFor();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect
      .poll(() => services.errors.reports, { timeout: 10_000 })
      .toMatchObject([
        { message: 'backup_import_modal_invalid_mnemonic', tags: { invalidMnemonic: expect.any(String) as string } },
      ]);
    expect(phraseOn(phone)).toBe(owner.phrase);
  });
});

journey('A user without backups in one account can sign in to another', async ({ openWallet }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const { page } = phone;
  await unlock(phone, '/home-import');
  for (const tries of [1, 2]) {
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await see(phone, 'If your wallet comes from a phone with another operating system');
    await page.getByRole('button', { name: 'Close this popup' }).click();
    expect(phone.calls.filter(({ plugin, method }) => plugin === 'SocialLogin' && method === 'login')).toHaveLength(
      tries,
    );
  }
});

const allBoxes = deployment.googleDrive.scopes;

journey.for<[string, string, readonly string[], string]>([
  ['/home-backup', 'Activate back up', allBoxes, 'Backup successfully completed on your account.'],
  ['/home-backup', 'Validate back up', ['drive.appdata'], 'Your wallet is properly backed up.'],
  ['/home-import', 'Import my backup', allBoxes, 'Backup made on'],
  ['/home-import', 'Import my backup', ['drive.file'], 'Backup made on'],
])(
  'On %s, "%s" first says that Google’s boxes are needed, then shows them again: %j',
  async ([path, button, unticked, success], { openWallet, sandbox: { services } }) => {
    const owner = newOwner();
    const backup = { address: owner.address, type: 'google', date: 1, isBackedUp: button.startsWith('Validate') };
    const preferences = { hasBackupStatusKey: JSON.stringify([backup]) };
    const phone = await openWallet('android', { owner, preferences });
    const signIns = () => phone.calls.filter(({ plugin, method }) => plugin === 'SocialLogin' && method === 'login');
    const content = JSON.stringify({ mnemonic: encrypt(owner.phrase) });
    clouds.android.keep(phone, services, `backup-${owner.address}-${backupTime}`, content);
    phone.memory.untickedScopes = unticked;
    await unlock(phone, path);

    await tap(phone, button);
    await see(phone, 'tick all the boxes that Google shows.');
    await loaderGone(phone);
    expect(signIns()).toHaveLength(1);
    expect(await phone.page.getByText(/failed|error/i).count()).toBe(0);

    phone.memory.untickedScopes = [];
    await tap(phone, 'OK');
    await tap(phone, button);
    await see(phone, success);
    expect(signIns()).toHaveLength(2);
  },
);

describe('On an iPhone whose iCloud has not arrived yet', () => {
  // An earlier version has stored phrases in capitals.
  const backups = { [`${otherWallet}-${backupTime}`]: { mnemonic: encrypt(otherPhrase.toUpperCase()) } };

  journey('the restore shows the backups as they come', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { path: '/faq' });
    const { page } = phone;
    await unlock(phone, '/home-import');
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByText('iCloud shows no backup yet.').waitFor();

    await phone.syncICloud(backups);
    await page.getByText('Backup made on Nov 14, 2023').waitFor();
    const started = page.waitForEvent('load');
    await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();
    await started;
    expect(phraseOn(phone)).toBe(otherPhrase);
  });

  journey('a backup outlives the first download, which discards it', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { owner: newOwner() });
    const { page, memory } = phone;
    await unlock(phone, '/home-backup');
    await page.getByRole('button', { name: 'Activate back up' }).click();
    await page.getByRole('button', { name: 'OK' }).click();

    await phone.syncICloud(backups);
    await expect.poll(() => clouds.iphone.backups(phone).length).toBe(1);
    const { mnemonic } = JSON.parse(clouds.iphone.backups(phone)[0]!) as { mnemonic: string };
    expect(decrypt(mnemonic)).toBe(phraseOn(phone));
    expect(Object.fromEntries(memory.iCloud)).toMatchObject(backups);
    await page.getByText('Your wallet is backed up on your iCloud').waitFor();

    await phone.syncICloud({}, true);
    await page.getByText("Your wallet was backed up, but we can't find the backup file").waitFor();
    expect(memory.iCloud.size).toBe(0);
  });
});

journey('A backup that the drive does not list yet counts until it is deleted', async ({ openWallet, sandbox }) => {
  const { drive } = sandbox.services;
  const phone = await openWallet('android', { ...noBackup, owner: newOwner() });
  await unlock(phone, '/home-backup');
  failAfterReadBack(drive);
  await tap(phone, 'Activate back up');
  await tap(phone, 'OK');
  await phone.page.locator('app-backup-item').getByText('Backup successfully completed on your account.').waitFor();

  drive.fail('/drive/v3/files', () => ({ files: [] }));
  await tap(phone, 'Validate back up');
  await see(phone, 'Your wallet is properly backed up.');
  await see(phone, 'Your wallet is backed up on your Google Drive address:');
  await see(phone, driveAccount.email);

  drive.empty();
  await tap(phone, 'Validate back up');
  await see(phone, "Your wallet was backed up, but we can't find the backup file");
});

journey('A hotspot’s page in place of the file is no damaged backup', async ({ openWallet, sandbox: { services } }) => {
  const phone = await openWallet('android', { path: '/faq' });
  const { page } = phone;
  const content = JSON.stringify({ mnemonic: encrypt(otherPhrase) });
  clouds.android.keep(phone, services, `backup-${otherWallet}-${backupTime}`, content);
  await unlock(phone, '/home-import');
  await page.getByRole('button', { name: 'Import my backup' }).click();
  await page.getByText('Backup made on').waitFor();
  const login = () => new Response('<html>Welcome to the hotel</html>', { headers: { 'Content-Type': 'text/html' } });
  services.drive.fail('*', login);
  await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();

  await page.getByText('An error occured. Please try again later.').waitFor();
});

journey(
  'A restored wallet counts as backed up, though the drive fails right after',
  async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { path: '/faq' });
    const { page } = phone;
    const content = JSON.stringify({ mnemonic: encrypt(otherPhrase) });
    clouds.android.keep(phone, sandbox.services, `backup-${otherWallet}-${backupTime}`, content);
    await unlock(phone, '/home-import');
    await page.getByRole('button', { name: 'Import my backup' }).click();
    await page.getByText('Backup made on').waitFor();
    sandbox.services.drive.fail('/drive/v3/files', 500); // the list, not the files
    const started = page.waitForEvent('load');
    await page.getByRole('button', { name: 'Yes, import my backed up wallet' }).click();
    await started;

    expect(JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!)).toMatchObject([
      { address: otherWallet, type: 'google', isBackedUp: true },
    ]);
  },
);

journey.for<[Device, status: string, (phone: Phone, services: Sandbox['services']) => void]>([
  ['android', 'Backup successfully completed on your account.', (_phone, { drive }) => failAfterReadBack(drive)],
  [
    'iphone',
    'Your wallet is backed up on your iCloud account',
    ({ plugins }) => {
      const { load } = plugins['CloudStore']!;
      let loads = 0;
      plugins['CloudStore']!['load'] = (...options) => (++loads > 2 ? throwPluginError() : load!(...options));
    },
  ],
])(
  'A backup on %s counts and is told of, though the check after it fails',
  async ([device, status, failAfterwards], { openWallet, sandbox: { services } }) => {
    const owner = newOwner();
    const phone = await openWallet(device, { ...noBackup, owner });
    await unlock(phone, '/home-backup');
    failAfterwards(phone, services);
    await tap(phone, 'Activate back up');

    await see(phone, 'Backup successfully completed on your account.');
    expect(await phone.page.locator('ion-alert').count()).toBe(0);
    await tap(phone, 'OK');
    await phone.page.locator('app-backup-item').getByText(status).waitFor();
    expect(JSON.parse(phone.memory.preferences.get('hasBackupStatusKey')!)).toMatchObject([
      { address: owner.address, isBackedUp: true },
    ]);
  },
);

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
      (_phone, { drive }) =>
        drive.fail('/upload/drive/v3/files', () =>
          drive.put(`backup-${otherWallet}-1`, { content: '{"mnemonic": "U2Fs', parent: Drive.hidden }),
        ),
    ],
    [
      'the drive is full',
      'android',
      (_phone, { drive }) => drive.fail('/upload/drive/v3/files', () => refusal('storageQuotaExceeded')),
    ],
    ['the access token has expired', 'android', (_phone, { drive }) => drive.fail('*', 401)],
    ['nobody signs in', 'android', ({ plugins }) => (plugins['SocialLogin']!['login'] = throwPluginError)],
    ['iCloud can’t be written', 'iphone', ({ plugins }) => (plugins['CloudStore']!['save'] = throwPluginError)],
    ['iCloud can’t be read', 'iphone', ({ plugins }) => (plugins['CloudStore']!['load'] = throwPluginError)],
  ])('the user is told that the backup failed: %s', async ([, device, fail], { openWallet, sandbox: { services } }) => {
    const phone = await openWallet(device, { ...noBackup, owner: newOwner() });
    fail(phone, services);
    await activate(phone);

    await phone.page.getByText('Backup failed').waitFor();
    await loaderGone(phone);
    expect(await phone.page.getByText(/Your wallet was backed up|tick all the boxes/).count()).toBe(0);
    services.drive.heal();
    expect(clouds[device as 'android'].backups(phone, services)).toEqual([]);
    expect(phone.memory.preferences.get('hasBackupStatusKey') ?? '').not.toContain('"isBackedUp":true');
  });

  journey('the loader stays up while the drive is checked after a failed write', async ({ openWallet, sandbox }) => {
    const { drive } = sandbox.services;
    const phone = await openWallet('android', { owner: newOwner() });
    drive.fail('/upload/drive/v3/files', () => {
      drive.fail('/drive/v3/files', 'silent');
      return new Response(null, { status: 500 });
    });
    await activate(phone);

    await phone.page.getByText('Backup failed').waitFor();
    expect(await phone.page.locator('app-loader .shown').count()).toBe(1);
  });
});

journey.for<[Device, (phone: Phone, services: Sandbox['services']) => void]>([
  ['android', (_phone, { drive }) => drive.fail('*', 'silent')],
  ['iphone', ({ plugins }) => (plugins['CloudStore']!['load'] = () => new Promise(() => undefined))],
])('A request to the cloud of the %s times out', async ([device, silence], { openWallet, sandbox }) => {
  const phone = await openWallet(device, { owner: newOwner() });
  const { page } = phone;
  await unlock(phone, '/home-import');
  const button = page.getByRole('button', { name: 'Import my backup' });
  await button.waitFor(); // the clock is only replaced on an open page
  silence(phone, sandbox.services);
  await page.clock.install();
  await button.click();
  await page.locator('app-loader .shown').waitFor();
  await windTo(phone, 'Please check your connection and try again.', 10_000);
  await loaderGone(phone);
});
