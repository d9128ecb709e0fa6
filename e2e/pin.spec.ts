import type { Device, Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';

const type = async ({ page }: Phone, digits: string): Promise<void> => {
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
};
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

/** Swipes down, starting on a key of the PIN pad. */
async function pullDown({ page }: Phone): Promise<void> {
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', y: number): Promise<unknown> =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: 195, y }] });
  await touch('touchStart', 420);
  for (let y = 440; y <= 600; y += 20) await touch('touchMove', y);
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

describe('The PIN', () => {
  journey('is chosen when it is first needed, and asked for after every start', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    await askForBackups(phone);
    await says(phone, 'Welcome to Zerlin Wallet!');
    await type(phone, '0471');
    await says(phone, 'Verify your pin code');
    await type(phone, '0471');
    await showsBackups(phone);

    await phone.page.reload();
    await says(phone, 'Pin Code');
    await type(phone, '4710');
    await phone.page.getByText('Wrong pin').waitFor();
    await type(phone, '0471');
    await showsBackups(phone);
    expect(phone.errors).toEqual([]);
  });

  journey('shows which of its keys is pressed', async ({ openWallet }) => {
    const { page } = await openWallet('iphone', { path: '/home-backup' });
    const key = page.getByRole('button', { name: '7', exact: true, disabled: false });
    await key.hover();
    await page.mouse.down();

    expect(await key.evaluate((it) => getComputedStyle(it).backgroundColor)).toBe('rgb(216, 216, 216)');
  });

  journey.for<[string, Device, (phone: Phone) => Promise<unknown>]>([
    ['pulls the page down', 'iphone', pullDown],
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
    const phone = await openWallet('android');
    phone.memory.secrets.set('ZerlinKeyStore_pinCode', '0471');
    await phone.page.clock.install();
    await phone.page.reload();
    await askForBackups(phone);
    await type(phone, '0471');
    await showsBackups(phone);

    await phone.follow('/backup-words');
    await phone.page.getByText(/^#12 /).waitFor();

    await phone.page.clock.fastForward('05:00');
    await phone.follow('/backup-viewer');
    await says(phone, 'Pin Code');
  });

  journey(
    'is skipped when biometrics succeed, and can still be typed while the biometric prompt hangs',
    async ({ openWallet }) => {
      const phone = await openWallet('iphone');
      const biometrics = phone.plugins['BiometricAuthNative']!;
      biometrics['checkBiometry'] = () => ({ isAvailable: true, biometryType: 2, deviceIsSecure: true });
      biometrics['internalAuthenticate'] = () => undefined;
      phone.memory.secrets.set('ZerlinKeyStore_pinCode', '0471');
      await askForBackups(phone);
      await showsBackups(phone);
      const prompt = phone.calls.find(({ method }) => method === 'internalAuthenticate');
      expect(prompt?.options).toMatchObject({ allowDeviceCredential: false });

      biometrics['internalAuthenticate'] = () => new Promise(() => undefined);
      await phone.page.reload();
      await type(phone, '0471');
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
    await page.clock.runFor(10_000);
    await says(phone, 'Your phone does not give access to your wallet right now.');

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
    await type(phone, '04710471');
    await phone.page.getByText('Your pin code could not be saved').waitFor();
    expect(phone.memory.secrets.has('ZerlinKeyStore_pinCode')).toBe(false);

    secureStorage['internalSetItem'] = keep;
    await type(phone, '04710471');
    await showsBackups(phone);
  });
});
