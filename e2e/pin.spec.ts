import { deployment } from '@zerlin/deployment';
import type { Sandbox } from '@zerlin/sandbox';
import type { Device, Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { encryptWithPassphrase } from '../apps/wallet/src/app/core/helpers/passphrase-cipher.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import {
  enterPin,
  enterWords,
  hidesWhilePaused,
  keepToasts,
  losePin,
  otherPhrase,
  otherWallet,
  phraseOn,
  pressBackKey,
  pullDown,
  see,
  unlock,
  walletOn,
} from './wallet.ts';

const says = ({ page }: Phone, text: string): Promise<void> =>
  page.getByRole('status').filter({ hasText: text }).waitFor();
const showsCollection = ({ page }: Phone): Promise<void> =>
  page.getByRole('heading', { name: 'It seems that you have nothing in your wallet' }).waitFor();
const askForBackups = async (phone: Phone): Promise<void> => {
  await showsCollection(phone);
  await phone.follow('/home-backup');
};
const showsBackups = ({ page }: Phone): Promise<void> =>
  page.getByText('Backup your wallet', { exact: true }).first().waitFor();

describe('The PIN', () => {
  journey('is chosen when it is first needed, and asked for after every start', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    await askForBackups(phone);
    await says(phone, 'Welcome to Zerlin Wallet!');
    await enterPin(phone, '0471');
    await says(phone, 'Verify your pin code');
    await enterPin(phone, '0471');
    await showsBackups(phone);

    await phone.page.reload();
    await says(phone, 'Pin Code');
    await enterPin(phone, '4710');
    await phone.page.getByText('Wrong pin').waitFor();
    await enterPin(phone, '0471');
    await showsBackups(phone);
    expect(phone.errors).toEqual([]);
  });

  journey('is asked for by a link to its page, which then leads to the collection', async ({ openWallet }) => {
    const phone = await openWallet('android', { owner: newOwner('4711'), path: '/auth?changePinCode=true' });
    await says(phone, 'Pin Code');
    await enterPin(phone);

    await showsCollection(phone);
    await phone.page.locator('app-auth').waitFor({ state: 'detached' });
  });

  journey('that was set while the page was open is asked for, not replaced', async ({ openWallet }) => {
    const phone = await openWallet('android', { path: '/home-backup' });
    await says(phone, 'Welcome to Zerlin Wallet!');
    phone.memory.secrets.set('ZerlinKeyStore_pinCode', '0471');

    await enterPin(phone, '99999999');

    await says(phone, 'Pin Code');
    expect(phone.memory.secrets.get('ZerlinKeyStore_pinCode')).toBe('0471');
  });

  journey('shows which of its keys is pressed', async ({ openWallet }) => {
    const { page } = await openWallet('iphone', { path: '/home-backup' });
    const key = page.getByRole('button', { name: '7', exact: true, disabled: false });
    await key.hover();
    await page.mouse.down();

    expect(await key.evaluate((it) => getComputedStyle(it).backgroundColor)).toBe('rgb(216, 216, 216)');
  });

  journey('is typed with the digits and all keys in sight, on a small phone held sideways', async ({ openWallet }) => {
    const largeText = { TextZoom: { getPreferred: () => ({ value: 2 }) } };
    const phone = await openWallet('android', { path: '/home-backup', plugins: largeText });
    await phone.page.setViewportSize({ width: 568, height: 320 });
    await says(phone, 'Welcome to Zerlin Wallet!');

    const inSight = await phone.page.locator('app-auth').evaluate((page) => {
      const top = page.querySelector('ion-header')!.getBoundingClientRect().bottom;
      return [...page.querySelectorAll('.slots, .key')].map((it) => {
        const place = it.getBoundingClientRect();
        return place.top >= top && place.bottom <= innerHeight && Math.min(place.width, place.height) >= 44;
      });
    });
    expect(inSight, 'the digits and ten keys').toEqual(Array(11).fill(true));
  });

  journey.for<[string, Device, (phone: Phone) => Promise<unknown>]>([
    ['pulls the page down', 'iphone', (phone) => pullDown(phone, 420)],
    ['goes back', 'browser', ({ page }) => page.goBack()],
    ['presses Escape', 'browser', ({ page }) => page.keyboard.press('Escape')],
  ])('is not set when the user %s', async ([, device, leave], { openWallet }) => {
    const phone = await openWallet(device);
    await askForBackups(phone);
    await says(phone, 'Welcome to Zerlin Wallet!');

    await leave(phone);

    await showsCollection(phone); // hidden from screen readers until the PIN page has closed
  });

  journey('is asked for again after five minutes', async ({ openWallet }) => {
    const phone = await openWallet('android', { owner: newOwner('0471'), hasClock: true });
    await askForBackups(phone);
    await enterPin(phone, '0471');
    await showsBackups(phone);

    await phone.follow('/backup-words');
    await enterPin(phone, '0471');
    await phone.page.getByText(/^#12 /).waitFor();

    await phone.page.clock.fastForward('05:00');
    await phone.follow('/backup-viewer');
    await says(phone, 'Pin Code');
  });

  journey(
    'is skipped when biometrics succeed, and can still be typed while the biometric prompt hangs',
    async ({ openWallet }) => {
      const biometrics = {
        checkBiometry: () => ({ isAvailable: true, biometryType: 2, deviceIsSecure: true }),
        internalAuthenticate: (): unknown => undefined,
      };
      const phone = await openWallet('iphone', {
        owner: newOwner('0471'),
        path: '/home-backup',
        plugins: { BiometricAuthNative: biometrics },
      });
      await showsBackups(phone);
      const prompt = phone.calls.find(({ method }) => method === 'internalAuthenticate');
      expect(prompt?.options).toMatchObject({ allowDeviceCredential: false });

      phone.plugins['BiometricAuthNative']!['internalAuthenticate'] = () => new Promise(() => undefined);
      await phone.page.reload();
      await enterPin(phone, '0471');
      await showsBackups(phone);
    },
  );

  journey('page times out and offers a retry when the keystore hangs', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await showsCollection(phone);
    const secureStorage = phone.plugins['SecureStorage']!;
    const read = secureStorage['internalGetItem']!;
    secureStorage['internalGetItem'] = () => new Promise(() => undefined);
    await page.clock.install();
    await phone.follow('/home-backup');
    await page.getByRole('dialog', { name: 'Pin Code' }).waitFor();
    await page.clock.runFor(40_000);
    await says(phone, 'Your phone cannot open your wallet right now.');

    secureStorage['internalGetItem'] = read;
    await page.getByRole('button', { name: 'Try again' }).click();
    await says(phone, 'Welcome to Zerlin Wallet!');
  });

  journey('is not set when the phone can’t store it, and the user is told', async ({ openWallet }) => {
    const phone = await openWallet('android');
    await askForBackups(phone);
    const secureStorage = phone.plugins['SecureStorage']!;
    const keep = secureStorage['internalSetItem']!;
    secureStorage['internalSetItem'] = (item) => {
      if (item.prefixedKey === 'ZerlinKeyStore_pinCode') throw new Error('An OS error occurred');
      return keep(item);
    };
    await enterPin(phone, '04710471');
    await phone.page.getByText('Your pin code could not be saved').waitFor();
    expect(phone.memory.secrets.has('ZerlinKeyStore_pinCode')).toBe(false);

    secureStorage['internalSetItem'] = keep;
    await enterPin(phone, '04710471');
    await showsBackups(phone);
  });
});

const tap = ({ page }: Phone, name: string): Promise<void> => page.getByRole('button', { name }).last().click();

/** Takes back the words of another wallet, enters the right ones, and chooses a PIN. */
async function chooseNewPin(phone: Phone, pin: string): Promise<void> {
  await tap(phone, 'Choose a new pin code');
  await enterWords(phone, otherPhrase);
  await phone.page.getByText('These are not the words of this wallet').waitFor();
  expect(await phone.page.getByRole('button', { name: '1', exact: true }).count()).toBe(0);
  await hidesWhilePaused(phone, phone.page.locator('app-chosen-words li'));
  for (let count = 12; count; count--) await phone.page.locator('app-chosen-words button').click();

  await enterWords(phone, phraseOn(phone));
  await says(phone, 'Change pin code');
  await enterPin(phone, pin + pin);
  await showsBackups(phone);
  expect(phone.memory.secrets.get('ZerlinKeyStore_pinCode')).toBe(pin);
}

journey('An owner who has forgotten the PIN chooses a new one by the wallet’s words', async ({ openWallet }) => {
  const owner = newOwner('0471');
  const backup = { address: owner.address, type: 'google', date: 1, isBackedUp: true };
  const preferences = { hasBackupStatusKey: JSON.stringify([backup]) };
  const phone = await openWallet('android', { owner, path: '/home-backup', preferences });
  const { page } = phone;
  await says(phone, 'Pin Code');
  await keepToasts(phone);
  const placeOfKeypad = () => page.getByRole('button', { name: '5', exact: true }).boundingBox();
  const place = await placeOfKeypad();
  for (let entry = 1; entry <= 5; entry++) {
    expect(await page.getByRole('button', { name: 'Choose a new pin code' }).count()).toBe(0);
    await enterPin(phone, '1234');
    await expect.poll(() => page.getByText('Wrong pin').count()).toBe(entry);
  }
  await page.getByRole('button', { name: 'Choose a new pin code' }).waitFor();
  expect(await placeOfKeypad()).toEqual(place);
  await tap(phone, 'Choose a new pin code');
  await see(phone, 'You can restore your wallet from Google Drive on another Android phone.');
  await tap(phone, 'Back');
  await chooseNewPin(phone, '2580');

  expect(phraseOn(phone)).toBe(owner.phrase);
  expect(phone.errors).toEqual([]);
});

journey('A PIN that the phone hides for a while is asked for once it can be read', async ({ openWallet }) => {
  const phone = await openWallet('iphone');
  await losePin(phone);
  await says(phone, 'Your phone does not give access to your pin code right now.');
  phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  await phone.send('App', 'resume');

  await says(phone, 'Pin Code');
  await enterPin(phone);
  await showsBackups(phone);
});

journey('A PIN that the keystore has lost is replaced by the wallet’s words', async ({ openWallet }) => {
  const phone = await openWallet('android');
  await losePin(phone);
  const phrase = phraseOn(phone);
  await chooseNewPin(phone, '2580');
  expect(phraseOn(phone)).toBe(phrase);
});

journey(
  'A PIN that the keystore has lost is replaced without the words only together with the wallet',
  async ({ openWallet }) => {
    const phone = await openWallet('android');
    await losePin(phone);
    const phrase = phraseOn(phone);
    await says(phone, 'Your phone does not give access to your pin code right now.');
    await tap(phone, 'New wallet');
    await see(phone, 'Keep it');
    await pressBackKey(phone);
    expect(phraseOn(phone)).toBe(phrase);

    await tap(phone, 'New wallet');
    await tap(phone, 'Remove it');
    await showsCollection(phone);
    await walletOn(phone);
    expect(phraseOn(phone)).not.toBe(phrase);

    await phone.follow('/backup-import');
    await enterPin(phone, '04710471');
    await enterWords(phone, phrase);
    await tap(phone, 'Confirm');
    await tap(phone, 'Confirm Import');
    await expect.poll(() => phraseOn(phone)).toBe(phrase);
  },
);

describe('A recovery phrase on the screen', () => {
  journey.for([
    ['/backup-words', 'app-backup-viewer1 li'],
    ['/backup-sort', 'app-backup-viewer2 .words button'],
    ['/backup-import', 'app-backup-import li'],
  ])(
    'of %s is hidden during a pause, and after a long one until the PIN is given',
    async ([path, selector], { openWallet }) => {
      const phone = await openWallet('android', { owner: newOwner('4711'), path });
      const words = phone.page.locator(selector!);
      await enterPin(phone);
      if (path === '/backup-import') await enterWords(phone, otherPhrase);
      await expect.poll(() => words.count()).toBe(12);
      await hidesWhilePaused(phone, words);

      await phone.sleep(60);
      await says(phone, 'Pin Code');
      await phone.page.keyboard.press('Escape');
      await tap(phone, 'Use the pin code');
      expect(await words.count()).toBe(0);

      await enterPin(phone);
      await expect.poll(() => words.count()).toBe(12);
    },
  );

  journey('is in no screenshot on Android, while other pages can be', async ({ openWallet }) => {
    const phone = await openWallet('android', { owner: newOwner('4711'), path: '/backup-words' });
    let canTakePicture = true;
    phone.plugins['ScreenPictures'] = {
      forbid: () => void (canTakePicture = false),
      allow: () => void (canTakePicture = true),
    };
    await enterPin(phone);
    await see(phone, /^#12 /);
    expect(canTakePicture).toBe(false);

    await tap(phone, 'My list is properly saved');
    await phone.page.locator('app-backup-viewer2 .words button').first().waitFor();
    await phone.page.locator('app-backup-viewer1.ion-page-hidden').waitFor({ state: 'attached' });
    await expect.poll(() => phone.page.locator('app-backup-viewer1 li').count()).toBe(0);
    expect(canTakePicture).toBe(false);

    await phone.follow('/faq');
    await expect.poll(() => canTakePicture).toBe(true);
    await pressBackKey(phone);
    await phone.page.locator('app-backup-viewer2 .words button').first().waitFor();
    expect(canTakePicture).toBe(false);
  });

  journey('stays during a short pause, and when the session locks while it is written down', async ({ openWallet }) => {
    const phone = await openWallet('android', { owner: newOwner('4711'), path: '/backup-words', hasClock: true });
    await enterPin(phone);
    await phone.page.getByText(/^#12 /).waitFor();

    await phone.send('App', 'resume');
    await phone.page.clock.fastForward('05:00');
    await tap(phone, 'My list is properly saved');

    await says(phone, 'Pin Code');
    expect(await phone.page.getByText(/^#12 /).count()).toBe(1);
  });
});

interface Road {
  /** Leads to the page, up to the last tap. */
  open(phone: Phone, sandbox: Sandbox): Promise<unknown>;
  lastTap: string;
  /** What the PIN page says. It opens by itself in place of an open question, and otherwise at the last tap. */
  purpose: string;
  isQuestion?: boolean;
  isDone(phone: Phone, sandbox: Sandbox): boolean;
}

const hasSignedIn = ({ calls }: Phone): boolean => calls.some(({ method }) => method === 'login');
const isReplaced = (phone: Phone): boolean => phraseOn(phone) === otherPhrase;
const roads: Record<string, Road> = {
  'connecting to a partner, by a second link': {
    async open(phone, { services: { custodial } }) {
      const link = async () => `/export-mnemonic?jwt=${custodial.addCustomer()}&address=${await walletOn(phone)}`;
      await unlock(phone, await link());
      await phone.page.getByRole('button', { name: 'Connect my wallet' }).waitFor();
      await phone.follow(await link());
    },
    lastTap: 'Connect my wallet',
    purpose: 'Connect your wallet',
    isDone: (_, { services }) => services.custodial.asked().length > 0,
  },
  'taking over a partner’s wallet': {
    open: (phone, { services }) =>
      unlock(phone, `/import-custodial-mnemonic?jwt=${services.custodial.addCustomer(otherPhrase)}`),
    lastTap: 'Import',
    purpose: 'Import your wallet',
    isQuestion: true,
    isDone: isReplaced,
  },
  'a restore from the cloud': {
    async open(phone) {
      const mnemonic = encryptWithPassphrase(otherPhrase, deployment.backupSecret);
      phone.memory.iCloud.set('backups', { [`backup-${otherWallet}-1700000000000`]: { mnemonic } });
      await unlock(phone, '/home-import');
      await tap(phone, 'Import my backup');
    },
    lastTap: 'Yes, import my backed up wallet',
    purpose: 'Import your wallet',
    isDone: isReplaced,
  },
  'a restore from words': {
    async open(phone) {
      await unlock(phone, '/backup-import');
      await enterWords(phone, otherPhrase);
      await tap(phone, 'Confirm');
    },
    lastTap: 'Confirm Import',
    purpose: 'Import your wallet',
    isQuestion: true,
    isDone: isReplaced,
  },
};

journey.for(Object.entries(roads))(
  'A session that has locked on the open page asks for the PIN, and only then for the decision on %s',
  async ([, road], { openWallet, sandbox }) => {
    // The collection would offer the backups in iCloud.
    const phone = await openWallet('iphone', { path: '/faq', hasClock: true });
    const { page } = phone;
    await road.open(phone, sandbox);
    await page.getByRole('button', { name: road.lastTap }).last().waitFor();
    await page.clock.fastForward('05:00');

    if (!road.isQuestion) await tap(phone, road.lastTap);
    await says(phone, road.purpose);
    await enterPin(phone);
    await page.locator('app-auth').waitFor({ state: 'detached' });
    if (!road.isQuestion) await page.getByText('Now tap the button again to confirm').waitFor();
    expect(road.isDone(phone, sandbox)).toBe(false);

    await tap(phone, road.lastTap);
    await expect.poll(() => road.isDone(phone, sandbox)).toBe(true);
  },
);

journey.for<[string, string, Device, (phone: Phone) => boolean]>([
  ['/home-backup', 'Activate back up', 'iphone', ({ memory }) => memory.iCloud.has('backups')],
  ['/home-backup', 'Validate back up', 'android', hasSignedIn],
  ['/home-import', 'Import my backup', 'android', hasSignedIn],
])('On %s, "%s" goes to no cloud before the PIN', async ([path, button, device, isDone], { openWallet }) => {
  const owner = newOwner();
  const backup = { address: owner.address, type: 'google', date: 1, isBackedUp: button.startsWith('Validate') };
  const phone = await openWallet(device, {
    owner,
    path: '/faq',
    hasClock: true,
    preferences: { hasBackupStatusKey: JSON.stringify([backup]) },
  });
  await unlock(phone, path);
  await phone.page.getByRole('button', { name: button }).waitFor();
  await phone.page.clock.fastForward('05:00');

  await tap(phone, button);
  await says(phone, button);
  expect(isDone(phone)).toBe(false);
  await enterPin(phone);
  await expect.poll(() => isDone(phone)).toBe(true);
});
