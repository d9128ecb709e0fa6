import type { Network } from '@zerlin/deployment';
import type { Sample } from '@zerlin/sandbox';
import { addPendingBag, fillCollection, messageList, ownedList } from '../collection.ts';
import { looks, restartLists, startTransferToAddress, wear } from '../looks.ts';
import {
  chooseFromMenu,
  openOwnBag,
  openPassport,
  openRedesignedPassport,
  skipToClaim,
  skipTour,
  slideToClaim,
} from '../passport.ts';
import {
  enterPin,
  openLink,
  openOlderScanner,
  openScanner,
  otherPhrase,
  otherWallet,
  seasonedOwner,
  storeFlips,
  switchOn,
} from '../wallet.ts';
import { checkScreens, iphone, see, type Step, tap } from './check-screens.ts';

const breakTransactions: Step = async (_phone, { chain }) =>
  (await chain('mainnet')).front.fail('eth_sendRawTransaction', 500);
const ownCertificate: Step = async (phone, sandbox) =>
  (await sandbox.brand('mainnet')).mint({ owner: await seasonedOwner(phone) });
const openMessages: Step = ({ page }) => page.getByRole('tab', { name: 'Notif' }).click();

const redesignMessages: Step = (phone) => switchOn(phone, 'newNotificationsPage');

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
const olderScanner =
  (...flips: string[]): Step =>
  (phone) =>
    openOlderScanner(phone, ...flips);
const breakMedia: Step = (_phone, { services }) => services.media.fail('*', 500);
const openPhoto: Step = (phone, { url }) =>
  phone.follow(`/share-photo?overlayImg=${encodeURIComponent(`${url}/sandbox/media/share-overlay.svg`)}`);
const shutterReady: Step = ({ page }) => page.locator('app-share-photo .shutter:enabled').waitFor();
const walletReady: Step = (phone) => seasonedOwner(phone);
const redesignLists: Step = (phone) => restartLists(phone, 'redesigned');
const restart: Step = ({ page }) => page.reload();
const silenceIndexing: Step = (_phone, { services }) => services.indexing.fail(ownedList, 'silent');
const breakIndexing: Step = (_phone, { services }) => services.indexing.fail(ownedList, 500);
const silenceMessages: Step = (_phone, { services }) => services.indexing.fail(messageList, 'silent');
const breakMessages: Step = (_phone, { services }) => services.indexing.fail(messageList, 500);
const openBrandList: Step = (phone) => phone.follow(`/tab/brand-product-list/${otherWallet}`);
const silenceIdentities: Step = (_phone, { services }) => services.indexing.fail('/identity/:issuer', 'silent');
const breakIdentities: Step = (_phone, { services }) => services.indexing.fail('/identity/:issuer', 500);
const openBrandPage: Step = async (phone, { brand }) =>
  phone.follow(`/tab/brand-page/${(await brand('mainnet', 'labelled')).account.address}`);
const openDirectory: Step = (phone) => phone.follow('/tab/brands');
const breakDirectory: Step = (_phone, { services }) => services.api.fail('*', 500);
const silenceBadges: Step = (_phone, { services }) => services.badges.fail('*', 'silent');
const breakBadges: Step = (_phone, { services }) => services.badges.fail('*', 500);
const ownBadge: Step = async (phone, { services }) => services.badges.give(await seasonedOwner(phone));
const openBadges: Step = (phone) => phone.follow('/tab/brand-list/poap-nft-list');
const openBadgeLink: Step = async (phone, { services }) => {
  await skipTour(phone);
  await openLink(phone, services.badges.claimLink().link);
};
const seeLoading: Step = ({ page }) => page.getByRole('progressbar').waitFor();
const openFirstLink: Step = async (phone, { sample }) => openLink(phone, (await sample('mainnet', 'pictures')).link);
const openShared: Step = (phone, { services }) => openPassport(phone, { link: services.oneToMany.link('mainnet') });
const openSample =
  (name: Sample): Step =>
  async (phone, { sample }) =>
    openPassport(phone, await sample('mainnet', name));

const redesigned =
  (name: Sample): Step =>
  async (phone, { sample }) =>
    openRedesignedPassport(phone, await sample('mainnet', name), 'mainnet');
const redesignedUnapproved: Step = async (phone, { brand }) =>
  openRedesignedPassport(phone, await (await brand('mainnet', 'unapproved')).mint(), 'mainnet');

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

const openRedesigned: Step = (phone, sandbox) => openOwnBag(phone, sandbox, { flips: looks.redesigned.flips });
const redesign: Step = (phone) => wear(phone, 'redesigned');
const redesignWeb: Step = (phone) => storeFlips(phone, ...looks.redesigned.flips);
const typeAddress =
  (address: string): Step =>
  (phone) =>
    startTransferToAddress(phone, address);

/** Opens the phone's own certificate that has links of every kind. */
const openOwnLinks: Step = async (phone, sandbox) => {
  const { products } = await sandbox.brand('mainnet');
  await openOwnBag(phone, sandbox, { links: products.clubBag.externalContents });
};

/** The web edition, before the visitor follows a certificate link. */
const web = { host: 'mainnet.localhost', path: '/assets/icon/favicon.svg' };

const visit: Step = async ({ page }, sandbox) => {
  const url = new URL(page.url());
  const { id, passphrase } = await (await sandbox.brand(url.hostname.split('.')[0] as Network)).mint();
  await page.goto(`${url.origin}/${id},${passphrase}`);
};
const allowOtherWallets: Step = (phone) => storeFlips(phone, 'landingClaimWithAddress');

function choose(entry: string): Step {
  return (phone) => chooseFromMenu(phone, entry);
}

// prettier-ignore
checkScreens([
  ['collection', {}, see('It seems that you have nothing in your wallet')],
  ['collection: loading', iphone, silenceIndexing, restart, seeLoading],
  ['collection: failed', {}, breakIndexing, restart, see('could not be loaded')],
  ['collection: brands and a badge', iphone, fillCollection, restart, see('POAP')],
  ['brand’s list: loading', {}, see('nothing in your wallet'), silenceIndexing, openBrandList, seeLoading],
  ['brand’s list: failed', iphone, see('nothing in your wallet'), breakIndexing, openBrandList, see('could not be loaded')],
  ['brand’s list: owned and pending', {}, ownCertificate, addPendingBag, restart, see('Meridian 36'), see('Claim in progress')],
  ['brand’s list: unreadable, not refreshed', iphone, fillCollection, restart, see('POAP'), breakIndexing, tap('Lumen Atelier'), see('Details unavailable'), see('could not be refreshed')],
  ['redesigned collection', {}, walletReady, redesignLists, see('It seems that you have nothing in your wallet')],
  ['redesigned collection: loading', iphone, walletReady, silenceIndexing, redesignLists, seeLoading],
  ['redesigned collection: brands and a badge', iphone, fillCollection, redesignLists, see('POAP')],
  ['redesigned brand’s list', {}, ownCertificate, addPendingBag, redesignLists, see('Meridian 36'), see('Claim in progress')],
  ['redesigned badges', iphone, walletReady, ownBadge, redesignLists, openBadges, see('Open day')],
  ['brand’s page', iphone, openBrandPage, see('A watchmaker by the lake')],
  ['brand’s page: loading', {}, see('nothing in your wallet'), silenceIdentities, openBrandPage, seeLoading],
  ['brand’s page: failed', {}, see('nothing in your wallet'), breakIdentities, openBrandPage, see('could not be loaded')],
  ['brands’ directory: order', iphone, see('nothing in your wallet'), openDirectory, see('Orvel'), tap('Sort by'), see('A-Z')],
  ['brands’ directory: failed', {}, see('nothing in your wallet'), breakDirectory, openDirectory, see('could not be loaded')],
  ['brands’ directory: missed brand', {}, see('nothing in your wallet'), openDirectory, tap('Tell us!'), tap('Send'), see('A brand name is required')],

  ['badges', {}, see('nothing in your wallet'), ownBadge, openBadges, see('Open day')],
  ['badges: none', iphone, see('nothing in your wallet'), openBadges, see('You have no badges yet')],
  ['badges: loading', {}, see('nothing in your wallet'), silenceBadges, openBadges, seeLoading],
  ['badges: failed', iphone, see('nothing in your wallet'), breakBadges, openBadges, see('could not be loaded')],
  ['badge: to claim', {}, openBadgeLink, see('Slide to claim the NFT')],
  ['badge: loading', iphone, see('nothing in your wallet'), silenceBadges, openBadgeLink, seeLoading],
  ['badge: not read', {}, see('nothing in your wallet'), breakBadges, openBadgeLink, see('Service unavailable!')],
  ['badge: does not exist', { path: '/tab/brand-list/poap-detail/9999' }, see('Try again')],

  ['passport: to claim', {}, openCertificate('approved'), see('Slide to claim the NFT')],
  ['passport on the web', { ...web, device: 'browser' }, visit, see('Get ownership')],
  ['passport on the web: wide screen', { ...web, device: 'desktop' }, visit, see('Scan to get ownership')],
  ['passport on the web: claim for another wallet', { ...web, device: 'desktop', host: 'polygon.localhost' }, allowOtherWallets, visit, see('enter your public key')],
  ['passport: not read', { path: '/tab/brand-list/product-detail/mainnet/12' }, see('Try again')],
  ['pending: to claim', {}, openShared, see('Slide to claim the NFT')],
  ['pending: claimed', iphone, addPendingBag, restart, tap('Corso'), see('You claimed this NFT')],
  ['pending: not read', { path: '/tab/brand-list/pending/mainnet/12' }, see('Try again')],
  ['passport: tour', iphone, openFirstLink, see('Welcome to the NFT revolution')],
  ['passport: end of the tour', {}, openFirstLink, skipToClaim, see('Become owner')],

  ['photo', iphone, openPhoto, shutterReady],
  ['photo: taken', {}, openPhoto, tap('Take the photo'), ({ page }) => page.getByRole('button', { name: 'Take another photo' }).waitFor()],
  ['photo: no frame', {}, breakMedia, openPhoto, see('The frame for your photo could not be loaded')],
  ['photo: camera refused', iphone, refuseCamera, openPhoto, see('Open settings')],

  ['authenticity: genuine', iphone, openCertificate('approved'), tap('Authentic'), see('Issued by')],
  ['authenticity: unapproved brand', {}, openCertificate('unapproved'), tap('Not verified'), see('Nobody has confirmed')],
  ['history: empty', iphone, openCertificate('approved'), tap('History'), see('no history yet')],
  ['history: pending events', {}, openCertificate('owned'), tap('History'), see('may not come from the brand')],
  ['history: redesigned', iphone, redesign, openCertificate('owned'), tap('History'), see('may not come from the brand')],
  ['history: redesigned, one event', {}, redesign, openCertificate('owned'), tap('History'), tap('Serviced'), see('oiled and tested')],
  ['transparency: items', {}, openSample('model'), tap('Transparency'), see('Recycled steel')],
  ['transparency: one item', iphone, openSample('model'), tap('Transparency'), tap('Recycled steel'), see('Visit the steelworks')],
  ['transparency: document', iphone, openSample('pictures'), tap('Transparency'), see('Full-grain leather')],
  ['transparency: a page of the document', {}, openSample('pictures'), tap('Transparency'), tap('Full-grain leather'), see('nine months')],
  ['transparency: failed', {}, openSample('pictures'), breakMedia, tap('Transparency'), see('could not be loaded')],
  ['redesigned authenticity: genuine', iphone, redesigned('model'), tap('Protocol certification'), see('unquestionably genuine')],
  ['redesigned authenticity: unapproved brand', {}, redesignedUnapproved, tap('Protocol certification'), see('cannot be trusted')],
  ['redesigned brand', {}, redesigned('model'), tap('About'), see('Social networks')],
  ['redesigned transparency', iphone, redesigned('pictures'), tap('Transparency'), see('Full-grain leather')],
  ['redesigned transparency: a page of the document', {}, redesigned('pictures'), tap('Transparency'), tap('Full-grain leather'), see('nine months')],
  ['redesigned transparency: one item', {}, redesigned('model'), tap('Transparency'), tap('Recycled steel'), see('Visit the steelworks')],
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
  ['redesigned: to claim', {}, redesign, openCertificate('approved'), see('Slide to claim the NFT')],
  ['redesigned: tour', iphone, redesign, openFirstLink, see('Welcome to the NFT revolution')],
  ['redesigned: congratulation', {}, redesign, openCertificate('approved'), slideToClaim, see('Congratulations!')],
  ['redesigned: pending, claimed', iphone, addPendingBag, redesign, tap('Corso'), see('You claimed this NFT')],
  ['redesigned: badge to claim', {}, redesign, openBadgeLink, see('Slide to claim the NFT')],
  ['redesigned: on the web', { ...web, device: 'browser' }, redesignWeb, visit, see('Get ownership')],
  ['redesigned: on the web, wide screen', { ...web, device: 'desktop' }, redesignWeb, visit, see('Scan to get ownership')],
  ['redesigned: code of a proof', {}, openRedesigned, (phone) => looks.redesigned.showCode(phone, 'Prove'), ({ page }) => page.locator('lib-link-code .ready').waitFor()],
  ['redesigned: ways to transfer', iphone, openRedesigned, tap('Transfer'), (phone) => enterPin(phone), see('Transfer to any address')],
  ['redesigned: transfer to a wrong address', {}, openRedesigned, typeAddress('0x12'), see('valid public address')],
  ['redesigned: confirm a transfer', iphone, openRedesigned, typeAddress(otherWallet), tap('Next'), see('Offered by Zerlin')],
  ['redesigned: transferred', {}, openRedesigned, typeAddress(otherWallet), tap('Next'), tap('Confirm transfer'), see('Back to home')],
  ['certificate card', {}, openOwn, choose('Show'), see('My ownership')],
  ['certificate card: back', iphone, openOwn, choose('Show'), tap('Turn the card over'), see('Secured by')],
  ['messages: none', iphone, openMessages, see('any notifications yet')],
  ['messages: loading', {}, silenceMessages, restart, openMessages, seeLoading],
  ['messages: failed', {}, breakMessages, restart, openMessages, see('Your messages could not be loaded')],
  ['messages', {}, receiveMessages, openMessages, see('Not verified')],
  ['thread', iphone, receiveMessages, openMessages, tap('Meridian 36'), see('Plan a visit')],
  ['thread: not verified', {}, receiveMessages, openMessages, tap('Corso'), see('may not come from the brand')],
  ['thread: options', {}, receiveMessages, openMessages, tap('Meridian 36'), tap('Notification options'), ({ page }) => page.locator('ion-toggle').getByText('Halden').waitFor()],
  ['redesigned messages: none', iphone, redesignMessages, openMessages, see('any notifications yet')],
  ['redesigned messages: loading', {}, silenceMessages, redesignMessages, openMessages, seeLoading],
  ['redesigned messages', {}, redesignMessages, receiveMessages, openMessages, see('Not verified')],
  ['redesigned thread', iphone, redesignMessages, receiveMessages, openMessages, tap('Meridian 36'), see('Plan a visit')],
  ['redesigned thread: not verified', {}, redesignMessages, receiveMessages, openMessages, tap('Corso'), see('may not come from the brand')],
  ['redesigned thread: options', iphone, redesignMessages, receiveMessages, openMessages, tap('Meridian 36'), tap('Notification options'), see('Allow notifications')],
  ['congratulation', {}, openCertificate('approved'), slideToClaim, see('Congratulations!')],
  ['scan', {}, openScanner, see('Hold the code inside the frame')],
  ['scan: WalletConnect', {}, openScanner, tap('Wallet Connect compatible'), see('Scan compatible')],
  ['scan: NFC', iphone, openScanner, tap('NFC'), see('Hold the top of your iPhone')],
  ['scan: permission needed', {}, refuseCamera, openScanner, see('needs access to your camera')],
  ['scan: camera refused', iphone, refuseCamera, openScanner, see('Open settings')],
  ['scan: camera busy', {}, occupyCamera, openScanner, see('The camera did not start')],
  ['older scan', iphone, olderScanner('demoPassport'), tap('Light OFF'), see('free demo NFT')],
  ['older scan: watch', {}, olderScanner('OCR'), tap('Watch'), see('back of your watch')],
  ['older scan: camera busy', {}, occupyCamera, olderScanner(), see('The camera did not start')],
  ['photo of a product', {}, olderScanner('zozid'), tap('Light'), see('Place your product')],
  ['photo of a product: camera refused', iphone, refuseCamera, olderScanner('zozid'), see('Open settings')],
  ['scan: replace the wallet', {}, holdPhrase, openScanner, (phone) => enterPin(phone, '47114711'), see('This will erase your current wallet')],
]);
