import { expect } from 'vitest';
import { breakBadges } from '../badges.ts';
import { giveWatch } from '../collection.ts';
import { dapps, type Wishes } from '../dapps.ts';
import { newOwner, noBackup } from '../device-content.ts';
import { openExchange, webApp } from '../exchange.ts';
import { journey } from '../journey.ts';
import {
  enterPin,
  enterWords,
  longPhrase,
  losePin,
  openDeveloperTools,
  openSettings,
  otherPhrase,
  otherWallet,
  phraseOn,
  pressBackKey,
  see as seeOn,
  startPinChange,
  tap as tapOn,
  typeLink,
  unlock,
  walletOn,
} from '../wallet.ts';
import {
  checkScreens,
  iphone,
  newcomer,
  owning,
  see,
  seeInTheEnd,
  settle,
  type DeviceStart,
  type Step,
  tap,
} from './check-screens.ts';

/** Opens a page behind the PIN. */
function open(path: string): Step {
  return (phone) => unlock(phone, path);
}

function openPartnerLink(path: string, address?: string): Step {
  return async (phone, { services }) => {
    const jwt = services.custodial.addCustomer(path.startsWith('/import') ? otherPhrase : undefined);
    await unlock(phone, `${path}?jwt=${jwt}&address=${address ?? (await walletOn(phone))}`);
  };
}

function typeWords(phrase: string): Step {
  return (phone) => enterWords(phone, phrase);
}

/** Taps the words of the phone's phrase, in the order that `arrange` gives them. */
function chooseWords(arrange: (words: string[]) => string[]): Step {
  return async (phone) => {
    for (const [index, name] of arrange(phraseOn(phone).split(' ')).entries()) {
      await phone.page.locator('.words').getByRole('button', { name, exact: true }).first().click();
      await phone.page.locator('app-chosen-words li').nth(index).waitFor();
    }
  };
}

/** The phone has held a wallet, whose key is gone. */
const lostKey = { ...newcomer, preferences: { walletAddress: JSON.stringify(otherWallet) } };

const silenceKeystore: Step = async (phone) => {
  phone.plugins['SecureStorage']!['internalGetItem'] = () => new Promise(() => undefined);
  await phone.follow('/home-backup');
  await phone.page.locator('app-auth').waitFor();
  await phone.page.clock.runFor(40_000);
};

const enterWrongPin: Step = async (phone) => {
  phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  await phone.follow('/home-backup');
  await enterPin(phone, '1234');
};

const forgetPin: Step = async (phone) => {
  for (let entry = 0; entry < 5; entry++) {
    await phone.page.getByText('0 / 4').waitFor({ state: 'attached' });
    await enterPin(phone, '1234');
  }
};

/** Enters the PIN once, for the rest of the session, and returns to the collection. */
const unlockSession: Step = async (phone) => {
  await unlock(phone, '/home-backup');
  await seeOn(phone, 'Start back up manually'); // a key pressed earlier closes the PIN dialog instead
  await pressBackKey(phone);
};
const fillICloud: Step = ({ memory }) =>
  memory.iCloud.set('backups', {
    [`backup-${otherWallet}-1700000000000`]: { mnemonic: 'damaged' },
    [`backup-${otherWallet}-1710000000000`]: { mnemonic: 'damaged' },
  });

const silenceDrive: Step = (_phone, { services }) => services.drive.fail('*', 'silent');
const breakCustodian: Step = (_phone, { services }) => services.custodial.fail('*', 500);
const silenceForm: Step = (_phone, { services }) => services.contact.fail('*', 'silent');

const exchange = { flips: ['exchange'] };
const breakExchange: Step = (_phone, { services }) => services.exchange.fail('*', 500);

const contactForm = { flips: ['hubspotContact'] };
const openContactForm: Step = async (phone) => {
  await openSettings(phone);
  await tapOn(phone, 'Contact us');
};

const version2 = { flips: ['walletConnectV2'] };

/** An app asks to be connected by a session of this version. */
function connectApp(library: keyof typeof dapps, wishes?: Wishes): Step {
  return async (phone) => {
    const { uri } = await dapps[library](new URL(phone.page.url()).origin, wishes);
    await typeLink(phone, uri);
  };
}

/** Connects an app by version 2. The page of connected apps lists only those from before it was opened. */
const openSession: Step = async (phone) => {
  const { uri, session } = await dapps.today(new URL(phone.page.url()).origin);
  await typeLink(phone, uri);
  await tapOn(phone, 'Authorise');
  await session;
};

/** A connected app asks for this. The wallet's address completes the parameters. */
function askAsApp(method: string, parametersFor: (address: string) => unknown[]): Step {
  return async (phone) => {
    const dapp = await dapps.version1(new URL(phone.page.url()).origin);
    await typeLink(phone, dapp.uri);
    await tapOn(phone, 'Connect');
    const [address] = (await dapp.session).accounts;
    await tapOn(phone, 'Done');
    dapp.request(method, parametersFor(address!)).catch(() => undefined); // the test ends before the answer
  };
}

const order = {
  domain: { name: 'Harbour' },
  types: { EIP712Domain: [{ name: 'name', type: 'string' }], Order: [{ name: 'ships', type: 'string[]' }] },
  primaryType: 'Order',
  message: { ships: ['Albatross', 'Cormorant'] },
};

const typeHalfAWord: Step = ({ page }) => page.getByRole('searchbox').fill('wi');
const version = (version: string): DeviceStart => ({ plugins: { App: { getInfo: () => ({ version, build: '1' }) } } });

const noScreenLock: DeviceStart = {
  plugins: { BiometricAuthNative: { checkBiometry: () => ({ isAvailable: false, deviceIsSecure: false }) } },
};

// prettier-ignore
checkScreens([
  ['intro', { ...newcomer, path: '/auth' }, see('Everything you own, in one place')],
  ['intro, last slide', { ...newcomer, path: '/intro' }, tap('Next'), tap('Next'), tap('Next'), see('Get started')],
  ['fake login', { flips: ['fakeLogin'] }, see('Login')],
  ['the parts of the redesigned screens', { path: '/demo' }, see('Wallet Redesign - Demo')],
  ['a long description', { path: '/demo' }, tap('See more'), see('Chaque pièce est numérotée')],

  ['alert: badge service unavailable', owning(breakBadges, { hasClock: true }), see('Copper Fox'), tap('POAP'), seeInTheEnd('Service unavailable!')],
  ['alert: update required', version('0.9.0'), see('is not supported anymore')],
  ['alert: update recommended', { ...iphone, ...version('1.5.0') }, see('We recommend you update')],
  ['alert: no screen lock', noScreenLock, see('Secure my device')],
  ['alert: wallet lost', { ...iphone, ...lostKey }, see('Your phone can no longer read the key')],
  ['alert: give up the lost wallet', lostKey, tap('New wallet'), see('Keep it')],

  ['PIN: choose', { path: '/home-backup' }, see('Welcome to Zerlin Wallet!')],
  ['PIN: unlock', iphone, enterWrongPin, see('Wrong pin')],
  ['PIN: forgotten', { owner: newOwner('0471'), path: '/home-backup' }, forgetPin, tap('Choose a new pin code'), typeWords(otherPhrase), see('These are not the words')],
  ['PIN: unreadable', { hasClock: true }, silenceKeystore, see('Try again')],
  ['PIN: lost', {}, losePin, see('New wallet')],
  ['fingerprint', { path: '/digit-print' }, see('Unlock with your digital print')],
  ['face id', { path: '/face-id' }, see('face-id')],

  ['backup', {}, open('/home-backup'), see('Activate back up')],
  ['backup: loader', {}, silenceDrive, open('/home-backup'), tap('Activate back up'), ({ page }) => page.locator('app-loader .shown').waitFor()],
  ['backup: done', iphone, open('/home-backup'), tap('Activate back up'), see('Backup successfully completed')],
  ['backup: validated', {}, open('/home-backup'), tap('Activate back up'), tap('OK'), tap('Validate back up'), see('Your wallet is properly backed up.')],
  ['words: intro', {}, open('/backup-viewer'), see('See your 12 words')],
  ['words: list', {}, open('/backup-words'), see('#12')],
  ['words: hidden', {}, open('/backup-words'), see('#12'), (phone) => phone.sleep(60), tap('Close'), ({ page }) => page.getByRole('button', { name: 'Use the pin code' }).waitFor()],
  ['words: check', {}, open('/backup-sort'), chooseWords((words) => words.slice(0, 4))],
  ['words: wrong order', iphone, open('/backup-sort'), chooseWords((words) => words.reverse()), see('Wrong mnemonic order')],
  ['words: correct', {}, open('/backup-sort'), chooseWords((words) => words), see('Back to my NFT')],

  ['restore', iphone, open('/home-import'), see('Import my backup')],
  ['restore: no cloud backup', {}, open('/home-import'), tap('Import my backup'), see('Close this popup')],
  ['restore: cloud backups', { ...iphone, path: '/faq' }, fillICloud, open('/home-import'), tap('Import my backup'), see('Yes, import my backed up wallet')],
  ['restore: damaged backup', { ...iphone, path: '/faq' }, fillICloud, open('/home-import'), tap('Import my backup'), ({ page }) => page.getByRole('radio').first().click(), tap('Yes, import my backed up wallet'), see('This backup seems to be damaged.')],
  ['restore: certificates at risk', owning(giveWatch, noBackup), tap('Backup later'), open('/home-import'), tap('Start import manually'), see('I know what I am doing')],
  ['restore: words', {}, open('/backup-import'), typeWords('legal winner'), typeHalfAWord, see('window')],
  ['restore: invalid words', iphone, open('/backup-import'), typeWords(otherPhrase.replace('yellow', 'zoo')), see('Your passphrase is invalid.')],
  ['restore: confirm', {}, open('/backup-import'), typeWords(otherPhrase), tap('Confirm'), see('Confirm import')],

  ['contact form', { ...iphone, ...contactForm }, openContactForm, ({ page }) => page.frameLocator('#hubspotForm iframe').getByRole('button').waitFor()],
  ['contact form: loading', contactForm, silenceForm, openContactForm, ({ page }) => page.locator('app-contact-modal').getByRole('progressbar').waitFor()],
  ['FAQ', { path: '/faq' }, see('Question 2')],

  ['exchange', { ...iphone, ...exchange }, openExchange, (phone) => webApp(phone).getByText('Send coins').waitFor()],
  ['exchange: not connected', exchange, breakExchange, openExchange, see('Your wallet is not connected to this page')],

  ['connected app: version 1', {}, connectApp('version1'), see('Wallet Connect compatible')],
  ['connected app: version 2', { ...iphone, ...version2 }, connectApp('today'), see('Session proposal')],
  ['connected app: message', {}, askAsApp('personal_sign', (address) => ['0x6869', address]), see('Sign this message')],
  ['connected app: connected', iphone, connectApp('version1'), tap('Connect'), see('Your wallet is connected')],
  ['connected app: typed data', iphone, askAsApp('eth_signTypedData', (address) => [address, JSON.stringify(order)]), see('Cormorant')],
  ['connected app: code that gives all away', {}, askAsApp('eth_sign', (address) => [address, `0x${'9e'.repeat(32)}`]), see('can take everything')],
  ['connected app: other chain', {}, askAsApp('wallet_switchEthereumChain', () => [{ chainId: '0x1' }]), see('Switch to Ethereum')],
  ['connected app: unknown chain', iphone, askAsApp('wallet_switchEthereumChain', () => [{ chainId: '0x5' }]), see('This network is not yet supported')],
  ['connected app: too many wishes', version2, connectApp('older', { chains: [137, 5] }), see('You cannot approve')],
  ['connected app: transaction', iphone, askAsApp('eth_sendTransaction', (from) => [{ from, to: otherWallet, data: '0x6869' }]), see('Estimated fee')],
  ['connected app: sent', {}, askAsApp('eth_sendTransaction', (from) => [{ from, to: otherWallet }]), tap('Send'), see('has been broadcasted')],
  ['connected apps of WalletConnect 1', iphone, connectApp('version1'), tap('Connect'), tap('Done'), openSettings, see('End session')],
  ['connected apps of WalletConnect 2', version2, openSession, (phone) => phone.follow('/setting/wallet-connect-v2'), see('Session #0')],

  ['settings', {}, openSettings, see('Your Wallet is not backed up')],
  ['settings: backed up', {}, open('/home-backup'), tap('Activate back up'), tap('OK'), ({ page }) => page.locator('ion-popover').waitFor({ state: 'detached' }), pressBackKey, openSettings, see('Your Wallet is backed up')],
  ['settings: developer tools', iphone, openDeveloperTools, see('Feature Flipping')],
  ['settings: new PIN', {}, unlockSession, openSettings, (phone) => startPinChange(phone)],
  ['settings: clear the secure store', {}, unlockSession, openDeveloperTools, tap('Clear secure storage'), see('will be permanently removed from this phone')],

  ['partner: connect', {}, openPartnerLink('/export-mnemonic'), see('Connect my wallet')],
  ['partner: connected', iphone, openPartnerLink('/export-mnemonic'), tap('Connect my wallet'), see('Congratulations!')],
  ['partner: other wallet', {}, openPartnerLink('/export-mnemonic', otherWallet), see('This wallet is not the one')],
  ['partner: take over', iphone, openPartnerLink('/import-custodial-mnemonic'), see('This action will replace')],
  ['partner: taken over', {}, openPartnerLink('/import-custodial-mnemonic'), tap('Import'), see('successfully imported')],
  ['partner: not taken over', {}, breakCustodian, openPartnerLink('/import-custodial-mnemonic'), tap('Import'), see('An error occurred while importing')],
  ['partner: test page', {}, open('/test/import-encrypted-mnemonic'), see('for testing purpose only')],
]);

journey('An alert without a header is named by its message before it takes the focus', async ({ openWallet }) => {
  const { page } = await openWallet('iphone', version('0.9.0'));
  await page.addInitScript(() =>
    document.addEventListener('focusin', ({ target }) => {
      const alert = (target as Element).closest('ion-alert')?.querySelector('[role="alertdialog"]');
      if (alert) document.body.dataset['nameAtFocus'] ??= alert.ariaLabelledByElements?.[0]?.textContent ?? '';
    }),
  );
  await page.reload();

  await expect
    .poll(() => page.locator('body').getAttribute('data-name-at-focus'))
    .toContain('is not supported anymore');
});

journey('The button under 24 words is on a small screen in large text, and covers no text', async ({ openWallet }) => {
  const phone = await openWallet('android', { plugins: { TextZoom: { getPreferred: () => ({ value: 2 }) } } });
  const { page } = phone;
  await page.setViewportSize({ width: 320, height: 568 });
  await walletOn(phone);
  phone.memory.secrets.set('ZerlinKeyStore_mnemonic', longPhrase);
  await unlock(phone, '/backup-words');
  await page.getByText('#24 art').waitFor();
  await settle(phone);

  const button = (await page.getByRole('button', { name: 'My list is properly saved' }).boundingBox())!;
  expect(button.y + button.height).toBeLessThanOrEqual(568);

  const lastText = page.getByText('you can backup your wallet with those words');
  await lastText.evaluate((it) => it.scrollIntoView());
  const text = (await lastText.boundingBox())!;
  expect(text.y + text.height).toBeLessThanOrEqual(button.y);
});
