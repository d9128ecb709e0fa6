/*
 * Drives the app into one screen state after another and hands them to checkScreens as a table. A
 * row holds a name, a start and the steps that follow. The start is either plain device settings
 * or a function that receives openWallet and the sandbox and resolves to the opened phone. Steps
 * then run on that phone, and the last one waits for what identifies the state. Failures are set
 * on the sandbox's services, so their place in a row matters: given to owning they belong to the
 * preparation, given as a step they strike only what comes after.
 */
import type { Network } from '@zerlin/deployment';
import type { Sample, Sandbox } from '@zerlin/sandbox';
import type { Address } from 'viem';
import {
  fillCollection,
  giveWatch,
  giveWatchWithEvent,
  messageList,
  ownedList,
  storePendingBag,
} from '../collection.ts';
import { newOwner } from '../device-content.ts';
import type { OpenWallet } from '../journey.ts';
import { looks, startTransferToAddress } from '../looks.ts';
import {
  chooseFromMenu,
  openOwnBag,
  openPassport,
  openRedesignedPassport,
  skipToClaim,
  skipTour,
  slideToClaim,
  type OwnBag,
} from '../passport.ts';
import { enterPin, openLink, openOlderScanner, openScanner, otherPhrase, otherWallet } from '../wallet.ts';
import {
  checkScreens,
  iphone,
  newcomer,
  owning,
  see,
  seeInTheEnd,
  type DeviceStart,
  type Step,
  tap,
} from './check-screens.ts';

/** Prepares the services, before the wallet is opened or later. */
type Preparation = (_: unknown, sandbox: Sandbox) => unknown;

/**
 * Asynchronous, unlike its neighbours, because the chain itself has to be awaited before its front
 * can be told to fail. Only this one RPC method is named. The row that uses it runs it after
 * ownBag has opened the bag, so the failure meets the transfer and not the setup.
 */
const breakTransactions: Preparation = async (_, { chain }) =>
  (await chain('mainnet')).front.fail('eth_sendRawTransaction', 500);
/**
 * The first parameter is ignored so that one function fits two places: owning passes an owner
 * there, a step gets the phone. With 'silent', rows expect the progress bar to stay; with 500, an
 * error text.
 */
const silenceIndexing: Preparation = (_, { services }) => services.indexing.fail(ownedList, 'silent');
/**
 * The place in the row decides which error appears. Given to owning, the collection says it "could
 * not be loaded". Run after 'POAP' is visible, the list opened next still has its entries and says
 * it "could not be refreshed".
 */
const breakIndexing: Preparation = (_, { services }) => services.indexing.fail(ownedList, 500);
/**
 * Names the message route alone, so the list of owned certificates, which the same indexing
 * service answers, is not part of this failure.
 */
const silenceMessages: Preparation = (_, { services }) => services.indexing.fail(messageList, 'silent');
const breakMessages: Preparation = (_, { services }) => services.indexing.fail(messageList, 500);
/**
 * Covers the identity route for whichever issuer is asked. Its row waits for the empty collection
 * first, then sets this, then opens the brand's page.
 */
const silenceIdentities: Preparation = (_, { services }) => services.indexing.fail('/identity/:issuer', 'silent');
const breakIdentities: Preparation = (_, { services }) => services.indexing.fail('/identity/:issuer', 500);
/**
 * The wildcard takes in the whole api service, so the row sets it only after the collection has
 * appeared and just before the directory is opened.
 */
const breakDirectory: Preparation = (_, { services }) => services.api.fail('*', 500);
const silenceBadges: Preparation = (_, { services }) => services.badges.fail('*', 'silent');
/**
 * Leads to two different outcomes: the list of badges reports that it could not be loaded, while a
 * badge's claim link ends in 'Service unavailable!', which its row awaits with seeInTheEnd and a
 * start that has hasClock.
 */
const breakBadges: Preparation = (_, { services }) => services.badges.fail('*', 500);
/**
 * Serves two unrelated screens: the photo's frame, which openPhoto takes from the media path, and
 * the transparency document. In the second case it must follow openSample, so that the passport is
 * already open when its document fails.
 */
const breakMedia: Preparation = (_, { services }) => services.media.fail('*', 500);

/**
 * Returns the result of give, so that a caller can wait for the badge before going on.
 */
const giveBadge = (owner: Address, { services }: Sandbox) => services.badges.give(owner);

/** A message of an approved brand, and one of a brand that is not. */
async function sendMessages(owner: Address, { brand }: Sandbox): Promise<void> {
  // The 'as const' keeps the two words as literal types instead of plain strings, which is what
  // lets brand and the comparison below be checked by the compiler. The brands are handled one
  // after the other, so the approved brand's message is sent first.
  for (const kind of ['approved', 'unapproved'] as const) {
    const { mint, products, send } = await brand('mainnet', kind);
    // The product tells the two messages apart in the rows: 'Meridian 36' opens the approved
    // brand's thread and 'Corso' the other one. Giving both brands the same product would leave
    // those taps without a distinct target. The certificate is minted for the owner first, because
    // send needs it.
    await send(await mint({ owner, content: kind === 'approved' ? products.watch : products.bag }));
  }
}

/**
 * Holds nothing but flips so that it can be spread into a start. Spreading replaces the whole
 * flips array and does not merge it: of two such objects in one start, only the flips of the later
 * one remain.
 */
const redesigned = { flips: looks.redesigned.flips };
/**
 * The lists have their own flips, separate from those of the passport above, so a row about the
 * collection must spread this one.
 */
const redesignedLists = { flips: looks.redesigned.listFlips };
const redesignedMessages = { flips: ['newNotificationsPage'] };

/** The wallet has claimed a bag, which its brand has not transferred yet. */
const awaitingBag =
  (start: DeviceStart, prepare: typeof giveWatch | (() => undefined) = () => undefined) =>
  async (openWallet: OpenWallet, sandbox: Sandbox) => {
    // Has to come before the wallet opens, because the pending claim reaches the phone through the
    // storage it starts with.
    const { storage } = await storePendingBag(sandbox);
    // owning returns a function, which is called at once with the same wallet opener and sandbox.
    // As storage stands after the spread, it wins over any storage in start. With the default
    // prepare the phone has just the pending bag; with giveWatch the list shows both 'Meridian 36'
    // and 'Claim in progress'.
    return owning(prepare, { ...start, storage })(openWallet, sandbox);
  };

/**
 * Keeps only the phone from the result of openOwnBag, since a start has to resolve to the phone
 * that the steps will use.
 */
const ownBag = (own?: OwnBag) => async (openWallet: OpenWallet, sandbox: Sandbox) =>
  (await openOwnBag(openWallet, sandbox, own)).phone;

/** Opens the phone's own certificate that has links of every kind. */
const ownLinks =
  ({ device }: DeviceStart = {}) =>
  async (openWallet: OpenWallet, sandbox: Sandbox) => {
    // The links come from the club bag's contents. The rows rely on two of them by name: 'How a
    // bag is sewn' for the video and 'Give it back' for the transfer.
    const { products } = await sandbox.brand('mainnet');
    // Only device and links are passed on. Other settings in the given start, such as flips, have
    // no effect here.
    return ownBag({ device, links: products.clubBag.externalContents })(openWallet, sandbox);
  };

/** Opens the phone's own certificate with two pending events, of which one is a stranger's. */
const ownWithEvents =
  ({ device = 'android', ...start }: DeviceStart) =>
  async (openWallet: OpenWallet, sandbox: Sandbox) => {
    // Created here and not left to openWallet, because the watch must be given to this address
    // before the phone exists. The same owner then opens the wallet, which makes the watch the
    // phone's own.
    const owner = newOwner();
    const watch = await giveWatchWithEvent(owner.address, sandbox);
    // The second event is put on the same watch by a brand that is not approved. It is the one
    // behind the warning 'may not come from the brand' that the history rows look for.
    await (await sandbox.brand('mainnet', 'unapproved')).event(watch);
    // device is taken out of start because openWallet wants it as a separate argument. The rest is
    // spread last, so an owner in start would replace the one who holds the watch.
    const phone = await openWallet(device, { owner, ...start });
    // Opened only after both events were created, so the certificate has them from its first
    // reading.
    await openLink(phone, watch.link);
    return phone;
  };

/** Opens a certificate's link in the web edition. */
const visiting =
  (network: Network, { device = 'desktop', ...start }: DeviceStart = {}) =>
  async (openWallet: OpenWallet, { brand }: Sandbox) => {
    // Minted without naming an owner, so the page offers ownership to the visitor. The brand comes
    // from the same network as the host below, and the two must agree.
    const { id, passphrase } = await (await brand(network)).mint();
    // The network becomes the subdomain: 'polygon' gives the host polygon.localhost, with the id
    // and passphrase joined by a comma as the path. The default 'desktop' yields the wide screen
    // that says 'Scan to get ownership', whereas 'browser' yields 'Get ownership'.
    return openWallet(device, { host: `${network}.localhost`, path: `/${id},${passphrase}`, ...start });
  };

/**
 * Playwright matches a string name as a case-insensitive part of the accessible name, so 'Notif'
 * is enough for a longer tab title. It must match a single tab, or the click fails.
 */
const openMessages: Step = ({ page }) => page.getByRole('tab', { name: 'Notif' }).click();
/**
 * Set before the scanner or the photo screen is opened in each row that uses it, so the screen
 * meets the refusal on its first request.
 */
const refuseCamera: Step = ({ camera }) => (camera.permission = 'refused');
/**
 * Permission stays untouched here: the camera is allowed but does not start, which the app reports
 * with a different text than a refusal.
 */
const occupyCamera: Step = ({ camera }) => (camera.hardware = 'busy');
/**
 * Puts the code of another wallet's phrase before the camera ahead of opening the scanner. Reading
 * it leads to the PIN and then to the warning about erasing the current wallet.
 */
const holdPhrase: Step = ({ camera }) => camera.hold(otherPhrase);
/**
 * The frame's address is itself a query value, so it is encoded: each '/' becomes %2F, and
 * characters such as '&' could not cut it short.
 */
const openPhoto: Step = (phone, { url }) =>
  phone.follow(`/share-photo?overlayImg=${encodeURIComponent(`${url}/sandbox/media/share-overlay.svg`)}`);
/**
 * The :enabled part matters: the shutter being present is not enough, the step waits until it can
 * be pressed.
 */
const shutterReady: Step = ({ page }) => page.locator('app-share-photo .shutter:enabled').waitFor();
/**
 * Uses another wallet's address in the brand's place. That is sufficient because both rows silence
 * or break the indexing beforehand and look only for the progress bar or the error.
 */
const openBrandList: Step = (phone) => phone.follow(`/tab/brand-product-list/${otherWallet}`);
/**
 * The address is known only once the sandbox has supplied the labelled brand, hence the await
 * inside the path.
 */
const openBrandPage: Step = async (phone, { brand }) =>
  phone.follow(`/tab/brand-page/${(await brand('mainnet', 'labelled')).account.address}`);
/**
 * Belongs in the start and not among the steps, since flips are settings the wallet is opened
 * with.
 */
const withDirectory = { flips: ['brandsList'] };
const openDirectory: Step = (phone) => phone.follow('/tab/brands');
const openBadges: Step = (phone) => phone.follow('/tab/brand-list/poap-nft-list');
/**
 * The tour is skipped before the link is followed, so that the badge's claim screen, or its
 * loading or failed state, is what the row ends on.
 */
const openBadgeLink: Step = async (phone, { services }) => {
  await skipTour(phone);
  await openLink(phone, services.badges.claimLink().link);
};
/**
 * Passes as soon as a progress bar is visible. It is a stable end for a row only together with one
 * of the 'silent' failures, as a normal answer would soon remove the bar.
 */
const seeLoading: Step = ({ page }) => page.getByRole('progressbar').waitFor();
/**
 * Goes through openLink and leaves the tour alone, because the newcomer rows want to see the tour
 * itself or its end.
 */
const openFirstLink: Step = async (phone, { sample }) => openLink(phone, (await sample('mainnet', 'pictures')).link);
/**
 * openPassport expects an object with a link, so the bare link of the shared certificate is
 * wrapped in one.
 */
const openShared: Step = (phone, { services }) => openPassport(phone, { link: services.oneToMany.link('mainnet') });
/**
 * The sample is fetched when the step runs, not when the table is built, because the sandbox is
 * available only then.
 */
const openSample =
  (name: Sample): Step =>
  async (phone, { sample }) =>
    openPassport(phone, await sample('mainnet', name));
/**
 * Mints a new certificate on each run instead of using a named sample. The congratulation rows go
 * on to claim it, and so do not use up a certificate that another row needs.
 */
const openNew =
  (kind: 'approved' | 'unapproved'): Step =>
  async (phone, { brand }) =>
    openPassport(phone, await (await brand('mainnet', kind)).mint());
/**
 * Needs a start that includes the redesigned flips; the step opens the passport but does not
 * switch the look on.
 */
const openRedesigned =
  (name: Sample): Step =>
  async (phone, { sample }) =>
    openRedesignedPassport(phone, await sample('mainnet', name), 'mainnet');
/**
 * The counterpart for a newly minted certificate of an unapproved brand, which has no sample name
 * to pass. Its rows expect 'cannot be trusted' under the certification, yet still find the
 * transparency items.
 */
const openRedesignedUnapproved: Step = async (phone, { brand }) =>
  openRedesignedPassport(phone, await (await brand('mainnet', 'unapproved')).mint(), 'mainnet');

/**
 * Takes the address as a parameter to reach both outcomes: '0x12' stops at the request for a valid
 * public address, while otherWallet lets the row go on to 'Next' and the confirmation.
 */
const typeAddress =
  (address: string): Step =>
  (phone) =>
    startTransferToAddress(phone, address);
/**
 * The entry must be the text shown in the owner's menu. Where a failure is wanted, as with
 * 'Transfer', its step has to stand before this one, because choosing the entry starts the action.
 */
const choose =
  (entry: string): Step =>
  (phone) =>
    chooseFromMenu(phone, entry);

/** Without the ribbon, which fades on purpose. */
const testMode = { ...iphone, preferences: { userChainType: '"testnet"' }, flips: ['hideNetworkBanner'] };

// prettier-ignore
checkScreens([
  ['collection', {}, see('It seems that you have nothing in your wallet')],
  ['collection: test products', testMode, see('Leave test mode')],
  ['collection: loading', owning(silenceIndexing, iphone), seeLoading],
  ['collection: failed', owning(breakIndexing), see('could not be loaded')],
  ['collection: brands and a badge', owning(fillCollection, iphone), see('POAP'), see('Not verified')],
  ['brand’s list: loading', {}, see('nothing in your wallet'), silenceIndexing, openBrandList, seeLoading],
  ['brand’s list: failed', iphone, see('nothing in your wallet'), breakIndexing, openBrandList, see('could not be loaded')],
  ['brand’s list: owned and pending', awaitingBag({}, giveWatch), see('Meridian 36'), see('Claim in progress')],
  ['brand’s list: unreadable, not refreshed', owning(fillCollection, iphone), see('POAP'), breakIndexing, tap('Lumen Atelier'), see('Details unavailable'), see('could not be refreshed')],
  ['brand’s list: not verified', owning(fillCollection, iphone), see('POAP'), tap('Copper Fox'), see('Corso'), see('Not verified')],
  ['redesigned collection', redesignedLists, see('It seems that you have nothing in your wallet')],
  ['redesigned collection: loading', owning(silenceIndexing, { ...iphone, ...redesignedLists }), seeLoading],
  ['redesigned collection: brands and a badge', owning(fillCollection, { ...iphone, ...redesignedLists }), see('POAP'), see('Not verified')],
  ['redesigned brand’s list', awaitingBag(redesignedLists, giveWatch), see('Meridian 36'), see('Claim in progress')],
  ['redesigned badges', owning(giveBadge, { ...iphone, ...redesignedLists }), openBadges, see('Open day')],
  ['brand’s page', iphone, openBrandPage, see('A watchmaker by the lake')],
  ['brand’s page: loading', {}, see('nothing in your wallet'), silenceIdentities, openBrandPage, seeLoading],
  ['brand’s page: failed', {}, see('nothing in your wallet'), breakIdentities, openBrandPage, see('could not be loaded')],
  ['brands’ directory: order', { ...iphone, ...withDirectory }, see('nothing in your wallet'), openDirectory, see('Orvel'), tap('Sort by'), see('A-Z')],
  ['brands’ directory: failed', withDirectory, see('nothing in your wallet'), breakDirectory, openDirectory, see('could not be loaded')],
  ['brands’ directory: missed brand', withDirectory, see('nothing in your wallet'), openDirectory, tap('Tell us!'), tap('Send'), see('A brand name is required')],

  ['badges', owning(giveBadge), openBadges, see('Open day')],
  ['badges: none', iphone, see('nothing in your wallet'), openBadges, see('You have no badges yet')],
  ['badges: loading', {}, see('nothing in your wallet'), silenceBadges, openBadges, seeLoading],
  ['badges: failed', iphone, see('nothing in your wallet'), breakBadges, openBadges, see('could not be loaded')],
  ['badge: to claim', {}, openBadgeLink, see('Slide to claim the NFT')],
  ['badge: loading', iphone, see('nothing in your wallet'), silenceBadges, openBadgeLink, seeLoading],
  ['badge: not read', { hasClock: true }, see('nothing in your wallet'), breakBadges, openBadgeLink, seeInTheEnd('Service unavailable!')],
  ['badge: does not exist', { path: '/tab/brand-list/poap-detail/9999' }, see('Try again')],

  ['passport: to claim', {}, openNew('approved'), see('Slide to claim the NFT')],
  ['passport on the web', visiting('mainnet', { device: 'browser' }), see('Get ownership')],
  ['passport on the web: wide screen', visiting('mainnet'), see('Scan to get ownership')],
  ['passport on the web: claim for another wallet', visiting('polygon', { flips: ['landingClaimWithAddress'] }), see('enter your public key')],
  ['passport: not read', { path: '/tab/brand-list/product-detail/mainnet/12' }, see('Try again')],
  ['pending: to claim', {}, openShared, see('Slide to claim the NFT')],
  ['pending: claimed', awaitingBag(iphone), tap('Corso'), see('You claimed this NFT')],
  ['pending: not read', { path: '/tab/brand-list/pending/mainnet/12' }, see('Try again')],
  ['passport: tour', { ...iphone, ...newcomer }, openFirstLink, see('Welcome to the NFT revolution')],
  ['passport: end of the tour', newcomer, openFirstLink, skipToClaim, see('Become owner')],

  ['photo', iphone, openPhoto, shutterReady],
  ['photo: taken', {}, openPhoto, tap('Take the photo'), ({ page }) => page.getByRole('button', { name: 'Take another photo' }).waitFor()],
  ['photo: no frame', {}, breakMedia, openPhoto, see('The frame for your photo could not be loaded')],
  ['photo: camera refused', iphone, refuseCamera, openPhoto, see('Open settings')],

  ['authenticity: genuine', iphone, openNew('approved'), tap('Authentic'), see('Issued by')],
  ['authenticity: unapproved brand', {}, openNew('unapproved'), tap('Not verified'), see('Nobody has confirmed')],
  ['history: empty', iphone, openNew('approved'), tap('History'), see('no history yet')],
  ['history: pending events', ownWithEvents({}), tap('History'), see('may not come from the brand')],
  ['history: redesigned', ownWithEvents({ ...iphone, ...redesigned }), tap('History'), see('may not come from the brand')],
  ['history: redesigned, one event', ownWithEvents(redesigned), tap('History'), tap('Serviced'), see('oiled and tested')],
  ['transparency: items', {}, openSample('model'), tap('Transparency'), see('Recycled steel')],
  ['transparency: one item', iphone, openSample('model'), tap('Transparency'), tap('Recycled steel'), see('Visit the steelworks')],
  ['transparency: document', iphone, openSample('pictures'), tap('Transparency'), see('Full-grain leather')],
  ['transparency: a page of the document', {}, openSample('pictures'), tap('Transparency'), tap('Full-grain leather'), see('nine months')],
  ['transparency: not verified', {}, openSample('unapproved'), tap('Transparency'), see('Full-grain leather')],
  ['transparency: failed', {}, openSample('pictures'), breakMedia, tap('Transparency'), see('could not be loaded')],
  ['redesigned authenticity: genuine', { ...iphone, ...redesigned }, openRedesigned('model'), tap('Protocol certification'), see('unquestionably genuine')],
  ['redesigned authenticity: unapproved brand', redesigned, openRedesignedUnapproved, tap('Protocol certification'), see('cannot be trusted')],
  ['redesigned brand', redesigned, openRedesigned('model'), tap('About'), see('Social networks')],
  ['redesigned transparency', { ...iphone, ...redesigned }, openRedesigned('pictures'), tap('Transparency'), see('Full-grain leather')],
  ['redesigned transparency: not verified', redesigned, openRedesignedUnapproved, tap('Transparency'), see('Recycled steel')],
  ['redesigned transparency: a page of the document', redesigned, openRedesigned('pictures'), tap('Transparency'), tap('Full-grain leather'), see('nine months')],
  ['redesigned transparency: one item', redesigned, openRedesigned('model'), tap('Transparency'), tap('Recycled steel'), see('Visit the steelworks')],
  ['label', {}, openSample('photographs'), tap('Repairable'), see('spare parts')],
  ['hallmark', iphone, openSample('photographs'), tap('Made in Geneva'), see('Unique authentication code')],
  ['hallmark: detail', {}, openSample('photographs'), tap('Made in Geneva'), tap('Origin'), see('Canton of Geneva')],
  ['Swiss made', {}, openSample('photographs'), tap('Swiss made'), see('Watch Movement')],
  ['video of a link', ownLinks(), tap('How a bag is sewn'), ({ page }) => page.locator('app-product-info-youtube').waitFor()],
  ['alert: transfer by a link', ownLinks(iphone), tap('Give it back'), (phone) => enterPin(phone), see('Do you confirm the transfer')],
  ['owner’s menu', ownBag(iphone), tap('More actions'), see('Transfer')],
  ['missing status', ownBag(), choose('Declare missing'), see('My item is missing')],
  ['delete a passport', ownBag(iphone), choose('Delete'), see('This action is irreversible')],
  ['share the wallet with a brand', ownBag(), choose('Sharing my wallet'), see('Share my wallet')],
  ['code of a proof', ownBag(iphone), choose('Prove'), ({ page }) => page.locator('lib-link-code .ready').waitFor()],
  ['code to transfer: failed', ownBag(), breakTransactions, choose('Transfer'), see('The code could not be created.')],
  ['redesigned: to claim', redesigned, openNew('approved'), see('Slide to claim the NFT')],
  ['redesigned: tour', { ...iphone, ...newcomer, ...redesigned }, openFirstLink, see('Welcome to the NFT revolution')],
  ['redesigned: congratulation', redesigned, openNew('approved'), slideToClaim, see('Congratulations!')],
  ['redesigned: pending, claimed', awaitingBag({ ...iphone, ...redesigned }), tap('Corso'), see('You claimed this NFT')],
  ['redesigned: badge to claim', redesigned, openBadgeLink, see('Slide to claim the NFT')],
  ['redesigned: on the web', visiting('mainnet', { device: 'browser', ...redesigned }), see('Get ownership')],
  ['redesigned: on the web, wide screen', visiting('mainnet', redesigned), see('Scan to get ownership')],
  ['redesigned: code of a proof', ownBag(redesigned), (phone) => looks.redesigned.showCode(phone, 'Prove'), ({ page }) => page.locator('lib-link-code .ready').waitFor()],
  ['redesigned: ways to transfer', ownBag({ ...iphone, ...redesigned }), tap('Transfer'), (phone) => enterPin(phone), see('Transfer to any address')],
  ['redesigned: transfer to a wrong address', ownBag(redesigned), typeAddress('0x12'), see('valid public address')],
  ['redesigned: confirm a transfer', ownBag({ ...iphone, ...redesigned }), typeAddress(otherWallet), tap('Next'), see('Offered by Zerlin')],
  ['redesigned: transferred', ownBag(redesigned), typeAddress(otherWallet), tap('Next'), tap('Confirm transfer'), see('Back to home')],
  ['certificate card', ownBag(), choose('Show'), see('My ownership')],
  ['certificate card: back', ownBag(iphone), choose('Show'), tap('Turn the card over'), see('Secured by')],
  ['messages: none', iphone, openMessages, see('any notifications yet')],
  ['messages: loading', owning(silenceMessages), openMessages, seeLoading],
  ['messages: failed', owning(breakMessages), openMessages, see('Your messages could not be loaded')],
  ['messages', owning(sendMessages), openMessages, see('Not verified')],
  ['thread', owning(sendMessages, iphone), openMessages, tap('Meridian 36'), see('Plan a visit')],
  ['thread: not verified', owning(sendMessages), openMessages, tap('Corso'), see('may not come from the brand')],
  ['thread: options', owning(sendMessages), openMessages, tap('Meridian 36'), tap('Notification options'), ({ page }) => page.locator('ion-toggle').getByText('Halden').waitFor()],
  ['redesigned messages: none', { ...iphone, ...redesignedMessages }, openMessages, see('any notifications yet')],
  ['redesigned messages: loading', owning(silenceMessages, redesignedMessages), openMessages, seeLoading],
  ['redesigned messages', owning(sendMessages, redesignedMessages), openMessages, see('Not verified')],
  ['redesigned thread', owning(sendMessages, { ...iphone, ...redesignedMessages }), openMessages, tap('Meridian 36'), see('Plan a visit')],
  ['redesigned thread: not verified', owning(sendMessages, redesignedMessages), openMessages, tap('Corso'), see('may not come from the brand')],
  ['redesigned thread: options', owning(sendMessages, { ...iphone, ...redesignedMessages }), openMessages, tap('Meridian 36'), tap('Notification options'), see('Allow notifications')],
  ['congratulation', {}, openNew('approved'), slideToClaim, see('Congratulations!')],
  ['scan', {}, openScanner, see('Hold the code inside the frame')],
  ['scan: WalletConnect', {}, openScanner, tap('Wallet Connect compatible'), see('Scan compatible')],
  ['scan: NFC', iphone, openScanner, tap('NFC'), see('Hold the top of your iPhone')],
  ['scan: permission needed', {}, refuseCamera, openScanner, see('needs access to your camera')],
  ['scan: camera refused', iphone, refuseCamera, openScanner, see('Open settings')],
  ['scan: camera busy', {}, occupyCamera, openScanner, see('The camera did not start')],
  ['older scan', { ...iphone, flips: ['demoPassport'] }, openOlderScanner, tap('Light OFF'), see('free demo NFT')],
  ['older scan: watch', { flips: ['OCR'] }, openOlderScanner, tap('Watch'), see('back of your watch')],
  ['older scan: camera busy', { flips: [] }, occupyCamera, openOlderScanner, see('The camera did not start')],
  ['photo of a product', { flips: ['zozid'] }, openOlderScanner, tap('Light'), see('Place your product')],
  ['photo of a product: camera refused', { ...iphone, flips: ['zozid'] }, refuseCamera, openOlderScanner, see('Open settings')],
  ['scan: replace the wallet', {}, holdPhrase, openScanner, (phone) => enterPin(phone, '47114711'), see('This will erase your current wallet')],
]);
