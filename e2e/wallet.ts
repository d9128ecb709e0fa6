import { deployment } from '@zerlin/deployment';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Locator } from 'playwright-core';
import type { Address } from 'viem';
import { mnemonicToAccount } from 'viem/accounts';
import { expect } from 'vitest';
import { encryptWithPassphrase } from '../apps/wallet/src/app/core/helpers/passphrase-cipher.ts';

/** The recovery phrase of a second wallet, to import. */
export const otherPhrase = 'legal winner thank year wave sausage worth useful legal winner thank yellow';
export const otherWallet = mnemonicToAccount(otherPhrase).address;

export const longPhrase = `${'abandon '.repeat(23)}art`;

/** Keeps a backup of a wallet, by default of another than the phone's, in its iCloud. */
export function keepInICloud(
  { memory }: Phone,
  { address, phrase } = { address: otherWallet, phrase: otherPhrase },
): void {
  const mnemonic = encryptWithPassphrase(phrase, deployment.backupSecret);
  memory.iCloud.set('backups', { [`backup-${address}-1700000000000`]: { mnemonic } });
}

/** The recovery phrase that a phone keeps. */
export const phraseOn = ({ memory }: Phone): string => memory.secrets.get('ZerlinKeyStore_mnemonic')!;

/** The address of the phone's wallet, once it has one. */
export async function walletOn({ memory }: Phone): Promise<Address> {
  await expect.poll(() => memory.preferences.has('walletAddress')).toBe(true);
  return JSON.parse(memory.preferences.get('walletAddress')!) as Address;
}

/** Enters a recovery phrase, word by word, in a Turkish keyboard's capitals and with the space that keyboards add. */
export async function enterWords({ page }: Phone, phrase: string): Promise<void> {
  const field = page.locator('app-enter-words').getByRole('searchbox'); // the page before may still show one
  for (const word of phrase.split(' ')) {
    await field.fill(`${word.toLocaleUpperCase('tr')} `);
    await page.locator('.suggestions').getByRole('button', { name: word, exact: true }).click();
  }
}

/** Goes to a page that asks for the PIN, and enters it. */
export async function unlock(phone: Phone, path: string): Promise<void> {
  await walletOn(phone);
  // A step that comes during the first navigation looks like one back to a locked page, which the wallet skips.
  await phone.page.locator('ion-router-outlet > .ion-page').first().waitFor({ state: 'attached' });
  phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  await phone.follow(path);
  await enterPin(phone);
}

export async function enterPin({ page }: Phone, digits = '4711'): Promise<void> {
  for (const name of digits) await page.getByRole('button', { name, exact: true }).click();
}

/** Starts to change the PIN in the settings, and waits until the new one is asked for. */
export async function startPinChange(phone: Phone, oldPin?: string): Promise<void> {
  await tap(phone, 'Change pin code');
  await enterPin(phone, oldPin);
  await phone.page.getByRole('status').filter({ hasText: 'Change pin code' }).waitFor();
}

/** Sends the app to the background for a moment. The phone's app switcher then shows it, but not what is secret. */
export async function hidesWhilePaused(phone: Phone, secrets: Locator): Promise<void> {
  const countShown = () =>
    secrets.evaluateAll((all) => {
      const isShown = (it: Element) => it.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      return all.filter(isShown).length;
    });
  const count = await countShown();
  expect(count).toBeGreaterThan(0);
  await phone.send('App', 'pause');
  expect(await countShown()).toBe(0);
  await phone.send('App', 'resume');
  expect(await countShown()).toBe(count);
}

/** The keystore keeps the phrase, but loses the PIN that the app has seen. */
export async function losePin(phone: Phone): Promise<void> {
  await unlock(phone, '/home-backup');
  await phone.page.getByText('Start back up manually').waitFor();
  phone.memory.secrets.delete('ZerlinKeyStore_pinCode');
  await phone.page.reload();
}

/** Lets the wallet look for news now, which it does every five seconds. The phone has a clock. */
export const lookForNews = ({ page }: Phone): Promise<void> => page.clock.fastForward(5000);

/**
 * Opens a link from outside, as the phone does. Those of the app's own schemes open it by themselves, and the
 * deep-link service's links carry all others.
 */
export async function openLink(phone: Phone, link: string): Promise<void> {
  const sessions = () => phone.calls.filter(({ method }) => method === 'getLatestReferringParams').length;
  await expect.poll(sessions, { timeout: 20_000 }).toBeGreaterThan(0); // the launch has had its own session

  const before = sessions();
  if (/^(com\.zerlin\.wallet|wc):/.test(link)) await phone.links.open(link);
  else await phone.links.open('https://wallet.links.localhost/7Fh2', link);
  await expect.poll(sessions).toBeGreaterThan(before);
}

export async function openScanner({ page }: Phone): Promise<void> {
  await page.getByRole('tab', { name: 'Scan' }).click();
  await page.locator('app-scanner').waitFor();
}

export const openSettings = ({ page }: Phone): Promise<void> => page.getByRole('tab', { name: 'Settings' }).click();

/** Shows the developer tools, or hides them, by taps on a heading of the settings. */
export async function tapSecurity({ page }: Phone, times = 7): Promise<void> {
  for (let taps = 0; taps < times; taps++) await page.getByRole('heading', { name: 'Security' }).click();
}

export async function openDeveloperTools(phone: Phone): Promise<void> {
  await walletOn(phone);
  await openSettings(phone);
  await tapSecurity(phone);
  await see(phone, 'Advanced tools');
}

/** Opens the scan tab in its older look, if the phone has flips for one. */
export const openOlderScanner = ({ page }: Phone): Promise<void> => page.getByRole('tab', { name: 'Scan' }).click();

/** Opens a link by the field of the developer tools. */
export async function typeLink(phone: Phone, link: string): Promise<void> {
  await openDeveloperTools(phone);
  const field = phone.page.getByRole('textbox', { name: 'Deeplink' });
  await field.fill(link);
  await field.press('Enter');
}

export async function pressBackKey({ page }: Phone): Promise<void> {
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
}

/** Swipes down with a finger that starts at this height of a phone's screen. */
export async function pullDown({ page }: Phone, start: number): Promise<void> {
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', y: number): Promise<unknown> =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: 195, y }] });
  await touch('touchStart', start);
  for (let way = 20; way <= 180; way += 20) await touch('touchMove', start + way);
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** The addresses that the wallet gave to other apps, oldest first. `inApp` adds those of the in-app browser. */
export const openedAddresses = ({ calls }: Phone, { inApp = false } = {}): string[] =>
  calls
    .filter(({ method }) => method === 'openUrl' || (inApp && method === 'openInWebView'))
    .map(({ options }) => (options as { url: string }).url);

export const pathOf = ({ page }: Phone): string => new URL(page.url()).pathname;

export async function see({ page }: Phone, text: string | RegExp): Promise<void> {
  await page.getByText(text).filter({ visible: true }).first().waitFor();
}

/** Winds the phone's clock, in steps of so many milliseconds, until it shows a text. */
export async function windTo({ page }: Phone, text: string, step: number): Promise<void> {
  const isShown = async (): Promise<boolean> => {
    await page.clock.fastForward(step);
    return page.getByText(text).first().isVisible();
  };
  await expect.poll(isShown).toBe(true);
}

export async function tap({ page }: Phone, name: string | RegExp): Promise<void> {
  await page.getByRole('button', { name }).last().click();
}

/** Taps a page's arrow. The page before it stays visible for a frame. */
export async function goBack({ page }: Phone): Promise<void> {
  const arrow = page.getByRole('button', { name: 'Back', exact: true }).filter({ visible: true });
  await expect.poll(() => arrow.count()).toBe(1);
  await arrow.click();
}

export async function loaderGone({ page }: Phone): Promise<void> {
  await page.locator('app-loader .shown').waitFor({ state: 'detached' });
}

/** Toasts stay, so that a test can't miss one. */
export async function keepToasts({ page }: Phone): Promise<void> {
  await page.evaluate(() =>
    document.addEventListener('ionToastWillPresent', ({ target }) => Object.assign(target!, { duration: 0 })),
  );
}

/** Winds the page's clock until the toasts have had their time. */
export async function outlastToasts({ page }: Phone): Promise<void> {
  const waitOn = async (): Promise<number> => {
    await page.clock.fastForward(1000);
    return page.locator('ion-toast').count();
  };
  await expect.poll(waitOn).toBe(0);
}

/** Switches Ionic's animations on or off. A journey starts without. */
export const animate = ({ page }: Phone, isOn: boolean): Promise<void> =>
  page.evaluate((isOn) => {
    (window as unknown as { Ionic: { config: Map<string, boolean> } }).Ionic.config.set('animated', isOn);
  }, isOn);

/** Resolves once a page moves off the screen, as those of an iPhone do. */
export async function slidesOut(phone: Phone, selector: string): Promise<void> {
  await animate(phone, true);
  await phone.page.waitForFunction(
    (selector) => (document.querySelector(`${selector} h1`)?.getBoundingClientRect().left ?? 0) > innerWidth / 2,
    selector,
  );
  await animate(phone, false);
}
