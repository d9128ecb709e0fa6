import type { Sample, Sandbox } from '@zerlin/sandbox';
import type { Device, NativePlugins, Phone } from '@zerlin/sandbox/phone';
import axe from 'axe-core';
import { expect } from 'vitest';
import { showBadgesInOutage } from './badges.ts';
import { addPendingBag, fillCollection, ownedList } from './collection.ts';
import { journey } from './journey.ts';
import { chooseFromMenu, openOwnBag, openPassport, skipToClaim, skipTour, slideToClaim } from './passport.ts';
import {
  enterPin,
  enterWords,
  keepToasts,
  longPhrase,
  losePin,
  openLink,
  openDeveloperTools,
  openScanner,
  openSettings,
  otherPhrase,
  otherWallet,
  ownWithoutBackup,
  phraseOn,
  pressBackKey,
  resumeAfterAnHour,
  seasonedOwner,
  see as seeOn,
  tap as tapOn,
  unlock,
  walletOn,
} from './wallet.ts';

type Step = (phone: Phone, sandbox: Sandbox) => unknown;

/** How the wallet is opened. */
interface Start {
  device?: Device;
  path?: string;
  plugins?: NativePlugins;
}

function tap(name: string): Step {
  return (phone) => tapOn(phone, name);
}

function see(text: string): Step {
  return (phone) => seeOn(phone, text);
}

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

const loseKey: Step = async (phone) => {
  await walletOn(phone);
  phone.memory.secrets.clear();
  await phone.page.reload();
};
const silenceKeystore: Step = async (phone) => {
  await walletOn(phone);
  phone.plugins['SecureStorage']!['internalGetItem'] = () => new Promise(() => undefined);
  await phone.page.clock.install();
  await phone.follow('/home-backup');
  await phone.page.locator('app-auth').waitFor();
  await phone.page.clock.runFor(10_000);
};
const enterWrongPin: Step = async (phone) => {
  await walletOn(phone);
  phone.memory.secrets.set('ZerlinKeyStore_pinCode', '4711');
  await phone.follow('/home-backup');
  await enterPin(phone, '1234');
};
const fillICloud: Step = ({ memory }) =>
  memory.iCloud.set('backups', {
    [`backup-${otherWallet}-1700000000000`]: { mnemonic: 'damaged' },
    [`backup-${otherWallet}-1710000000000`]: { mnemonic: 'damaged' },
  });
const silenceDrive: Step = (_phone, { services }) => services.drive.fail('*', 'silent');
const breakTransactions: Step = async (_phone, { chain }) =>
  (await chain('mainnet')).front.fail('eth_sendRawTransaction', 500);
const breakCustodian: Step = (_phone, { services }) => services.custodial.fail('*', 500);
const ownCertificate: Step = async (phone, sandbox) =>
  (await sandbox.brand('mainnet')).mint({ owner: await seasonedOwner(phone) });
const openMessages: Step = ({ page }) => page.getByRole('tab', { name: 'Notif' }).click();
/** A message of an approved brand, and one of a brand that is not. */
const receiveMessages: Step = async (phone, sandbox) => {
  const owner = await seasonedOwner(phone);
  for (const kind of ['approved', 'unapproved'] as const) {
    const { mint, products, send } = await sandbox.brand('mainnet', kind);
    await send(await mint({ owner, content: kind === 'approved' ? products.watch : products.bag }));
  }
  await phone.page.getByRole('tab', { name: '2 Notif' }).waitFor();
};
const refuseCamera: Step = ({ camera }) => (camera.permission = 'refused');
const occupyCamera: Step = ({ camera }) => (camera.hardware = 'busy');
const holdPhrase: Step = ({ camera }) => camera.hold(otherPhrase);
const silenceForm: Step = (_phone, { services }) => services.contact.fail('*', 'silent');
const openContactForm: Step = async (phone) => {
  await walletOn(phone);
  phone.memory.preferences.set('featureFlips', JSON.stringify([{ name: 'hubspotContact', activated: true }]));
  await phone.page.reload();
  await openSettings(phone);
  await tapOn(phone, 'Contact us');
};
const breakMedia: Step = (_phone, { services }) => services.media.fail('*', 500);
const openPhoto: Step = (phone, { url }) =>
  phone.follow(`/share-photo?overlayImg=${encodeURIComponent(`${url}/sandbox/media/share-overlay.svg`)}`);
const shutterReady: Step = ({ page }) => page.locator('app-share-photo .shutter:enabled').waitFor();
const restart: Step = ({ page }) => page.reload();
const silenceIndexing: Step = (_phone, { services }) => services.indexing.fail(ownedList, 'silent');
const breakIndexing: Step = (_phone, { services }) => services.indexing.fail(ownedList, 500);
const messageList = '/multichain/:chainType/dmessage/:address/list';
const silenceMessages: Step = (_phone, { services }) => services.indexing.fail(messageList, 'silent');
const breakMessages: Step = (_phone, { services }) => services.indexing.fail(messageList, 500);
const openBrandList: Step = (phone) => phone.follow(`/tab/brand-product-list/${otherWallet}`);
const silenceIdentities: Step = (_phone, { services }) => services.indexing.fail('/identity/:issuer', 'silent');
const breakIdentities: Step = (_phone, { services }) => services.indexing.fail('/identity/:issuer', 500);
const openBrandPage: Step = async (phone, { brand }) =>
  phone.follow(`/tab/brand-page/${(await brand('mainnet', 'labelled')).account.address}`);
const seeLoading: Step = ({ page }) => page.getByRole('progressbar').waitFor();
const openFirstLink: Step = async (phone, { sample }) => openLink(phone, (await sample('mainnet', 'pictures')).link);
const openSample =
  (name: Sample): Step =>
  async (phone, { sample }) =>
    openPassport(phone, await sample('mainnet', name));
const typeHalfAWord: Step = ({ page }) => page.getByRole('searchbox').fill('wi');

/** Opens a new certificate of a brand, or the phone's own one with two pending events, of which one is a stranger's. */
function openCertificate(kind: 'approved' | 'unapproved' | 'owned'): Step {
  return async (phone, sandbox) => {
    await skipTour(phone);
    const brand = await sandbox.brand('mainnet', kind === 'owned' ? 'approved' : kind);
    const certificate = await brand.mint(kind === 'owned' ? { owner: await seasonedOwner(phone) } : {});
    if (kind === 'owned') {
      await brand.event(certificate);
      await (await sandbox.brand('mainnet', 'unapproved')).event(certificate);
    }
    await openLink(phone, certificate.link);
  };
}

const openOwn: Step = (phone, sandbox) => openOwnBag(phone, sandbox);

/** Opens the phone's own certificate that has links of every kind. */
const openOwnLinks: Step = async (phone, sandbox) => {
  const { products } = await sandbox.brand('mainnet');
  await openOwnBag(phone, sandbox, { links: products.clubBag.externalContents });
};

function choose(entry: string): Step {
  return (phone) => chooseFromMenu(phone, entry);
}

const iphone: Start = { device: 'iphone' };
const version = (version: string): Start => ({ plugins: { App: { getInfo: () => ({ version, build: '1' }) } } });
const noScreenLock: Start = {
  plugins: { BiometricAuthNative: { checkBiometry: () => ({ isAvailable: false, deviceIsSecure: false }) } },
};
const flips = JSON.stringify([{ name: 'fakeLogin', activated: true }]);
const fakeLogin: Start = {
  plugins: {
    Preferences: { get: ({ key }: { key: string }) => ({ value: key.endsWith('featureFlips') ? flips : null }) },
  },
};

/** A row for each page and dialog: its name, how the wallet is opened, and the steps until it shows. */
// prettier-ignore
const screens: [string, Start, ...Step[]][] = [
  ['intro', { path: '/auth' }, see('Everything you own, in one place')],
  ['intro, last slide', { path: '/intro' }, tap('Next'), tap('Next'), tap('Next'), see('Get started')],
  ['fake login', fakeLogin, see('Login')],
  ['collection', {}, see('It seems that you have nothing in your wallet')],
  ['collection: loading', iphone, silenceIndexing, restart, seeLoading],
  ['collection: failed', {}, breakIndexing, restart, see('could not be loaded')],
  ['collection: brands and a badge', iphone, fillCollection, restart, see('POAP')],
  ['brand’s list: loading', {}, see('nothing in your wallet'), silenceIndexing, openBrandList, seeLoading],
  ['brand’s list: failed', iphone, see('nothing in your wallet'), breakIndexing, openBrandList, see('could not be loaded')],
  ['brand’s list: owned and pending', {}, ownCertificate, addPendingBag, restart, see('Meridian 36'), see('Claim in progress')],
  ['brand’s list: unreadable, not refreshed', iphone, fillCollection, restart, see('POAP'), breakIndexing, tap('Lumen Atelier'), see('Details unavailable'), see('could not be refreshed')],
  ['brand’s page', iphone, openBrandPage, see('A watchmaker by the lake')],
  ['brand’s page: loading', {}, see('nothing in your wallet'), silenceIdentities, openBrandPage, seeLoading],
  ['brand’s page: failed', {}, see('nothing in your wallet'), breakIdentities, openBrandPage, see('could not be loaded')],

  ['passport: to claim', {}, openCertificate('approved'), see('Slide to claim the NFT')],
  ['passport: not read', { path: '/tab/brand-list/product-detail/mainnet/12' }, see('Try again')],
  ['passport: tour', iphone, openFirstLink, see('Welcome to the NFT revolution')],
  ['passport: end of the tour', {}, openFirstLink, skipToClaim, see('Become owner')],

  ['photo', iphone, openPhoto, shutterReady],
  ['photo: taken', {}, openPhoto, tap('Take the photo'), ({ page }) => page.getByRole('button', { name: 'Take another photo' }).waitFor()],
  ['photo: no frame', {}, breakMedia, openPhoto, see('The frame for your photo could not be loaded')],
  ['photo: camera refused', iphone, refuseCamera, openPhoto, see('Open settings')],

  ['alert: badge service unavailable', {}, showBadgesInOutage, see('Service unavailable!')],
  ['alert: update required', version('0.9.0'), see('is not supported anymore')],
  ['alert: update recommended', { ...iphone, ...version('1.5.0') }, see('We recommend you update')],
  ['alert: no screen lock', noScreenLock, see('Secure my device')],
  ['alert: wallet lost', iphone, loseKey, see('Your phone no longer gives out the key')],
  ['alert: give up the lost wallet', {}, loseKey, tap('New wallet'), see('Keep it')],

  ['PIN: choose', { path: '/home-backup' }, see('Welcome to Zerlin Wallet!')],
  ['PIN: unlock', iphone, enterWrongPin, see('Wrong pin')],
  ['PIN: unreadable', {}, silenceKeystore, see('Try again')],
  ['PIN: lost', {}, losePin, see('New wallet')],
  ['fingerprint', { path: '/digit-print' }, see('Unlock with your digital print')],
  ['face id', { path: '/face-id' }, see('face-id')],

  ['backup', {}, open('/home-backup'), see('Activate back up')],
  ['backup: loader', {}, silenceDrive, open('/home-backup'), tap('Activate back up'), ({ page }) => page.locator('app-loader .shown').waitFor()],
  ['backup: done', iphone, open('/home-backup'), tap('Activate back up'), see('Backup successfully completed')],
  ['backup: validated', {}, open('/home-backup'), tap('Activate back up'), tap('OK'), tap('Validate back up'), see('Your wallet is properly backed up.')],
  ['words: intro', {}, open('/backup-viewer'), see('See your 12 words')],
  ['words: list', {}, open('/backup-words'), see('#12')],
  ['words: hidden', {}, open('/backup-words'), see('#12'), resumeAfterAnHour, tap('Close'), ({ page }) => page.getByRole('button', { name: 'Use the pin code' }).waitFor()],
  ['words: check', {}, open('/backup-sort'), chooseWords((words) => words.slice(0, 4))],
  ['words: wrong order', iphone, open('/backup-sort'), chooseWords((words) => words.reverse()), see('Wrong mnemonic order')],
  ['words: correct', {}, open('/backup-sort'), chooseWords((words) => words), see('Back to my NFT')],

  ['restore', iphone, open('/home-import'), see('Import my backup')],
  ['restore: no cloud backup', {}, open('/home-import'), tap('Import my backup'), see('Close this popup')],
  ['restore: cloud backups', { ...iphone, path: '/faq' }, fillICloud, open('/home-import'), tap('Import my backup'), see('Yes, import my backed up wallet')],
  ['restore: damaged backup', { ...iphone, path: '/faq' }, fillICloud, open('/home-import'), tap('Import my backup'), ({ page }) => page.getByRole('radio').first().click(), tap('Yes, import my backed up wallet'), see('This backup seems to be damaged.')],
  ['restore: certificates at risk', {}, ownWithoutBackup, open('/home-import'), tap('Start import manually'), see('I know what I am doing')],
  ['restore: words', {}, open('/backup-import'), typeWords('legal winner'), typeHalfAWord, see('window')],
  ['restore: invalid words', iphone, open('/backup-import'), typeWords(otherPhrase.replace('yellow', 'zoo')), see('Your passphrase is invalid.')],
  ['restore: confirm', {}, open('/backup-import'), typeWords(otherPhrase), tap('Confirm'), see('Confirm import')],

  ['authenticity: genuine', iphone, openCertificate('approved'), tap('Authentic'), see('Issued by')],
  ['authenticity: unapproved brand', {}, openCertificate('unapproved'), tap('Not verified'), see('Nobody has confirmed')],
  ['history: empty', iphone, openCertificate('approved'), tap('History'), see('no history yet')],
  ['history: pending events', {}, openCertificate('owned'), tap('History'), see('may not come from the brand')],
  ['transparency: items', {}, openSample('model'), tap('Transparency'), see('Recycled steel')],
  ['transparency: one item', iphone, openSample('model'), tap('Transparency'), tap('Recycled steel'), see('Visit the steelworks')],
  ['transparency: document', iphone, openSample('pictures'), tap('Transparency'), see('Full-grain leather')],
  ['transparency: a page of the document', {}, openSample('pictures'), tap('Transparency'), tap('Full-grain leather'), see('nine months')],
  ['transparency: failed', {}, openSample('pictures'), breakMedia, tap('Transparency'), see('could not be loaded')],
  ['label', {}, openSample('photographs'), tap('Repairable'), see('spare parts')],
  ['hallmark', iphone, openSample('photographs'), tap('Made in Geneva'), see('Unique authentication code')],
  ['hallmark: detail', {}, openSample('photographs'), tap('Made in Geneva'), tap('Origin'), see('Canton of Geneva')],
  ['Swiss made', {}, openSample('photographs'), tap('Swiss made'), see('Watch Movement')],
  ['video of a link', {}, openOwnLinks, tap('How a bag is sewn'), ({ page }) => page.locator('app-product-info-youtube').waitFor()],
  ['alert: transfer by a link', iphone, openOwnLinks, tap('Give it back'), see('Do you confirm the transfer')],
  ['owner’s menu', iphone, openOwn, tap('More actions'), see('Transfer')],
  ['missing status', {}, openOwn, choose('Declare missing'), see('My item is missing')],
  ['delete a passport', iphone, openOwn, choose('Delete'), see('This action is irreversible')],
  ['share the wallet with a brand', {}, openOwn, choose('Sharing my wallet'), see('Share my wallet')],
  ['code of a proof', iphone, openOwn, choose('Prove'), ({ page }) => page.locator('lib-link-code .ready').waitFor()],
  ['code to transfer: failed', {}, openOwn, breakTransactions, choose('Transfer'), see('The code could not be created.')],
  ['certificate card', {}, openOwn, choose('Show'), see('My ownership')],
  ['certificate card: back', iphone, openOwn, choose('Show'), tap('Turn the card over'), see('Secured by')],
  ['messages: none', iphone, openMessages, see('any notifications yet')],
  ['messages: loading', {}, silenceMessages, restart, openMessages, seeLoading],
  ['messages: failed', {}, breakMessages, restart, openMessages, see('Your messages could not be loaded')],
  ['messages', {}, receiveMessages, openMessages, see('Not verified')],
  ['thread', iphone, receiveMessages, openMessages, tap('Meridian 36'), see('Plan a visit')],
  ['thread: not verified', {}, receiveMessages, openMessages, tap('Corso'), see('may not come from the brand')],
  ['thread: options', {}, receiveMessages, openMessages, tap('Meridian 36'), tap('Notification options'), ({ page }) => page.locator('ion-toggle').getByText('Halden').waitFor()],
  ['congratulation', {}, openCertificate('approved'), slideToClaim, see('Congratulations!')],
  ['scan', {}, openScanner, see('Hold the code inside the frame')],
  ['scan: NFC', iphone, openScanner, tap('NFC'), see('Hold the top of your iPhone')],
  ['scan: permission needed', {}, refuseCamera, openScanner, see('needs access to your camera')],
  ['scan: camera refused', iphone, refuseCamera, openScanner, see('Open settings')],
  ['scan: camera busy', {}, occupyCamera, openScanner, see('The camera did not start')],
  ['scan: replace the wallet', {}, holdPhrase, openScanner, (phone) => enterPin(phone, '47114711'), see('This will erase your current wallet')],

  ['contact form', iphone, openContactForm, ({ page }) => page.frameLocator('#hubspotForm iframe').getByRole('button').waitFor()],
  ['contact form: loading', {}, silenceForm, openContactForm, ({ page }) => page.locator('app-contact-modal').getByRole('progressbar').waitFor()],
  ['FAQ', { path: '/faq' }, see('Question 2')],

  ['settings', {}, openSettings, see('Your Wallet is not backed up')],
  ['settings: backed up', {}, open('/home-backup'), tap('Activate back up'), tap('OK'), ({ page }) => page.locator('ion-popover').waitFor({ state: 'detached' }), pressBackKey, openSettings, see('Your Wallet is backed up')],
  ['settings: developer tools', iphone, openDeveloperTools, see('Feature Flipping')],
  ['settings: new PIN', {}, open('/home-backup'), pressBackKey, openSettings, tap('Change pin code'), (phone) => enterPin(phone), ({ page }) => page.getByRole('status').filter({ hasText: 'Change pin code' }).waitFor()],
  ['settings: clear the secure store', {}, open('/home-backup'), pressBackKey, openDeveloperTools, tap('Clear secure storage'), see('will be removed from this phone for good')],

  ['partner: connect', {}, openPartnerLink('/export-mnemonic'), see('Connect my wallet')],
  ['partner: connected', iphone, openPartnerLink('/export-mnemonic'), tap('Connect my wallet'), see('Congratulations!')],
  ['partner: other wallet', {}, openPartnerLink('/export-mnemonic', otherWallet), see('This wallet is not the one')],
  ['partner: take over', iphone, openPartnerLink('/import-custodial-mnemonic'), see('This action will replace')],
  ['partner: taken over', {}, openPartnerLink('/import-custodial-mnemonic'), tap('Import'), see('successfully imported')],
  ['partner: not taken over', {}, breakCustodian, openPartnerLink('/import-custodial-mnemonic'), tap('Import'), see('An error occurred while importing')],
  ['partner: test page', {}, open('/test/import-encrypted-mnemonic'), see('for testing purpose only')],
];

/** Waits until pages and dialogs are fully shown: axe skips what is still invisible, and measures half-faded colours. */
async function settle({ page }: Phone): Promise<void> {
  await page.waitForFunction(() => {
    const roots: (Document | ShadowRoot)[] = [document];
    for (const root of roots) roots.push(...[...root.querySelectorAll('*')].flatMap((it) => it.shadowRoot ?? []));
    const isMoving = roots
      .flatMap((root) => root.getAnimations())
      .some(({ playState, effect }) => playState === 'running' && effect?.getTiming().iterations !== Infinity);
    // Ionic focuses a dialog as the last step of presenting it.
    const dialog = [...document.querySelectorAll(':is(ion-alert, ion-modal, ion-popover)')].at(-1);
    const isPresented = dialog
      ? dialog.contains(document.activeElement)
      : !document.querySelector('.ion-page-invisible');
    return isPresented && !isMoving && document.fonts.status === 'loaded';
  });
}

async function violationsOn(phone: Phone): Promise<string[]> {
  await settle(phone);
  const { violations } = await phone.page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run({
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
      rules: {
        'aria-dialog-name': { enabled: true }, // not among the WCAG tags
        'meta-viewport': { enabled: false }, // the zoom is fixed; the text follows the phone's text size
      },
      resultTypes: ['violations'],
    }),
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, failureSummary }) => `${id} at ${target.join(' ')}: ${failureSummary}`),
  );
}

journey.for(screens)('axe finds nothing on: %s', async ([, start, ...steps], { openWallet, sandbox }) => {
  const phone = await openWallet(start.device ?? 'android', start);
  await keepToasts(phone);
  for (const step of steps) await step(phone, sandbox);
  await phone.page.evaluate(axe.source);

  expect(await violationsOn(phone)).toEqual([]);
});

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
