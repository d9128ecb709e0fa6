/*
 * Checks that a link opens properly wherever the user is in the wallet. For each look a table
 * names a place, the way there and a kind of link; the test goes there, opens the link, expects
 * its heading on top, and presses back to the collection and then out of the app. The ways are
 * small functions over one shared setting, which can be extended with taps. Another test begins
 * something that ends late, opens a link meanwhile, and expects no dialog over the link's page.
 */
import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Address } from 'viem';
import { expect } from 'vitest';
import { dapps } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { openExchange, webApp } from './exchange.ts';
import { journey } from './journey.ts';
import { looks, type LookName } from './looks.ts';
import { chooseFromMenu } from './passport.ts';
import {
  enterPin,
  loaderGone,
  openLink,
  openScanner,
  openSettings,
  otherPhrase,
  otherWallet,
  pressBackKey,
  see,
  tap,
  unlock,
} from './wallet.ts';

/** The wallet in use, and the id of its watch. */
interface Setting {
  phone: Phone;
  sandbox: Sandbox;
  watch: number;
}

/** Each kind of link, with the heading of what it opens. */
async function makeLinks({ brand, httpFetch, services }: Sandbox, owner: Address) {
  const { mint, products } = await brand('mainnet');
  // The inner owner hides the outer one. A bag without a second argument is therefore minted with
  // no owner given, not for the user of the wallet, and its link can be claimed.
  const bag = (name: string, owner?: Address) => mint({ owner, content: { ...products.bag, name } });
  // Minted apart from the others because the link of a proof is put together from its id and
  // passphrase.
  const proven = await bag('Proven bag', otherWallet);
  const demo = (await httpFetch('/sandbox/demo/certificate/demo')) as { deeplink: string };
  const partner = new URLSearchParams({ jwt: services.custodial.addCustomer(), address: owner });
  // Each pair holds the heading expected on top and the link that leads to it. The check with
  // satisfies keeps the keys as they are, and Row takes its kinds of link from them, so a misspelt
  // kind in a row does not compile.
  return {
    certificate: ['New bag', (await bag('New bag')).link],
    transfer: ['Used bag', (await bag('Used bag', otherWallet)).link],
    proof: ['Proven bag', `https://mainnet.localhost/proof/${proven.id},${proven.passphrase}`],
    badge: ['Regatta', services.badges.claimLink({ id: 5, name: 'Regatta' }).link],
    shared: ['Alba High', services.oneToMany.link('mainnet')],
    demo: ['Meridian 36', demo.deeplink],
    partner: ['Connect your wallet', `https://partner.localhost/export-mnemonic?${partner.toString()}`],
  } satisfies Record<string, [string, string]>;
}

/**
 * The result is awaited but not used, so a way may return whatever its last step gives.
 */
type Way = (setting: Setting) => Promise<unknown>;

const go =
  (path: string): Way =>
  ({ phone }) =>
    phone.follow(path);
const list = '/tab/brand-list';
const openPassport: Way = async ({ phone, watch }) => {
  await phone.follow(`${list}/product-detail/mainnet/${watch}`);
  await see(phone, 'You are the owner');
};
/**
 * This needs the tab bar in view. It is, because the row before ended in the collection.
 */
const openMessages: Way = ({ phone }) => phone.page.getByRole('tab', { name: 'Notif' }).click();
const openThread: Way = async (setting) => {
  await openMessages(setting);
  await tap(setting.phone, 'My watch');
};
const openCode: Way = async (setting) => {
  await openPassport(setting);
  // The wallet was unlocked before the first row, so no PIN is expected here.
  await chooseFromMenu(setting.phone, 'Prove', { isLocked: false });
};
const openCard: Way = ({ phone, watch }) => phone.follow(`${list}/product-detail/mainnet/${watch}/myCertificate`);
const openBrand: Way = async ({ phone, sandbox }) =>
  phone.follow(`/tab/brand-page/${(await sandbox.brand('mainnet')).account.address}`);
/**
 * This customer has another phrase than the wallet in use, which leads to the question about
 * replacing it.
 */
const openPartner: Way = ({ phone, sandbox }) =>
  phone.follow(`/import-custodial-mnemonic?jwt=${sandbox.services.custodial.addCustomer(otherPhrase)}`);
const openWebApp: Way = async ({ phone }) => {
  await openExchange(phone);
  await webApp(phone).getByText('Send coins').waitFor();
};
const settings: Way = ({ phone }) => openSettings(phone);
/** Taps these buttons, one after the other. */
const then =
  (way: Way, ...buttons: (string | RegExp)[]): Way =>
  async (setting) => {
    // With then(go('/home-import'), 'Import my backup') this line follows the path and the loop
    // taps the one button. The taps have to wait for each other, since a button may appear only
    // after the one before was tapped.
    await way(setting);
    for (const button of buttons) await tap(setting.phone, button);
  };

/** What is open: its name, the way there, and a text by which the user knows it. Then the link that comes. */
type Row = [string, Way, string | RegExp, keyof Awaited<ReturnType<typeof makeLinks>> | 'app'];

// prettier-ignore
const rows: Record<LookName, Row[]> = {
  legacy: [
    ['the collection', go(list), 'Your collection', 'certificate'],
    ['a brand’s list', then(go(list), 'Halden & Roe'), 'My watch', 'badge'],
    ['a passport', openPassport, 'You are the owner', 'transfer'],
    ['its history', then(openPassport, 'History'), 'Ownership received', 'proof'],
    ['its owner’s menu', then(openPassport, 'More actions'), 'Prove', 'shared'],
    ['the code of a proof', openCode, 'Proof of ownership', 'demo'],
    ['the card', openCard, 'My ownership', 'app'],
    ['the badges', go(`${list}/poap-nft-list`), 'Open day', 'partner'],
    ['a badge', then(go(`${list}/poap-nft-list`), 'Open day'), 'Open day', 'certificate'],
    ['the messages', openMessages, 'Welcome to the family', 'badge'],
    ['a thread', openThread, 'Plan a visit', 'shared'],
    ['its options', then(openThread, 'Notification options'), 'Halden', 'transfer'],
    ['the scanner', ({ phone }) => openScanner(phone), 'Hold the code inside the frame', 'proof'],
    ['the exchange', openWebApp, 'Exchange', 'demo'],
    ['the brands', ({ phone }) => phone.page.getByRole('tab', { name: 'Brands' }).click(), 'Orvel', 'app'],
    ['a brand’s page', openBrand, 'made by hand', 'partner'],
    ['the settings', settings, 'Security', 'certificate'],
    ['the contact form', then(settings, 'Contact us'), 'Contact us', 'badge'],
    ['the connected apps', go('/setting/wallet-connect-v2'), 'WalletConnect V2', 'transfer'],
    ['the backup', go('/home-backup'), 'Backup your wallet', 'proof'],
    ['the words', then(go('/backup-viewer'), 'See your 12 words'), '#12', 'demo'],
    ['the import', go('/home-import'), 'Import my backup', 'app'],
    ['the backups to import', then(go('/home-import'), 'Import my backup'), 'Close this popup', 'certificate'],
    ['the words to import', go('/backup-import'), 'Import your wallet', 'partner'],
    ['a partner’s question', openPartner, 'This action will replace', 'badge'],
  ],
  redesigned: [
    ['the collection', go(list), 'Your collection', 'shared'],
    ['a passport', openPassport, 'You are the owner', 'certificate'],
    ['its history', then(openPassport, /^History/), 'NFT received by', 'badge'],
    ['the ways to transfer', then(openPassport, /^Transfer$/), 'Transfer to any address', 'partner'],
    ['the code of a proof', then(openPassport, 'Proof'), 'Share Proof Of Ownership', 'app'],
    ['a thread', openThread, 'Plan a visit', 'proof'],
    ['its options', then(openThread, 'Notification options'), 'Allow notifications', 'demo'],
  ],
};

/**
 * The exclamation marks claim that the redesigned look has both lists. If one were undefined,
 * spreading it would throw as soon as the module loads.
 */
const flips = {
  legacy: ['brandsList', 'exchange', 'googleBackup', 'hubspotContact', 'newBackup', 'scanFullScreen'],
  redesigned: [...looks.redesigned.flips!, ...looks.redesigned.listFlips!, 'newNotificationsPage'],
};

/** An app has another code each time. */
const connectApp = async ({ page }: Phone): Promise<[string, string]> => [
  'Wallet Connect compatible',
  (await dapps.version1(new URL(page.url()).origin)).uri,
];

/**
 * Waits for a page or dialog with this heading, which nothing covers, and for the end of a dialog that is still closing:
 * a press of back would be lost on it.
 */
const seeOnTop = async ({ page }: Phone, heading: string): Promise<void> => {
  // This is asked anew on each poll, as headings come and go while a page or dialog moves in.
  const headingsOnTop = (): Promise<string[]> =>
    page.locator('h1, h2, h3').evaluateAll((all) =>
      all
        .filter((each) => {
          // The test point is the middle of the heading: with x 20, y 100, width 200 and height 40
          // it is 120, 120.
          const { x, y, width, height } = each.getBoundingClientRect();
          // A dialog over the heading is found at that point in its place, so the heading drops
          // out. Outside the screen the browser finds null, which no element contains, so headings
          // scrolled out of view drop out as well.
          return each.contains(document.elementFromPoint(x + width / 2, y + height / 2));
        })
        .map(({ textContent }) => textContent.trim()),
    );
  // The list is searched for an equal string, so a heading that merely contains the expected words
  // does not count.
  await expect.poll(headingsOnTop).toContain(heading);
  await page.locator(':is(ion-modal, ion-popover)[style*="pointer-events: none"]').waitFor({ state: 'detached' });
};

journey.for(['legacy', 'redesigned'] as const)(
  'A link opens on top of everything, and back leads to the collection and out, in the %s look',
  async (look, { openWallet, sandbox }) => {
    const owner = newOwner('4711');
    const { mint, products, send } = await sandbox.brand('mainnet');
    const watch = await mint({ owner: owner.address, content: { ...products.watch, name: 'My watch' } });
    await send(watch);
    await (await sandbox.brand('mainnet', 'unapproved')).mint({ owner: owner.address }); // one brand has no collection
    sandbox.services.badges.give(owner.address);
    const phone = await openWallet('android', { owner, flips: flips[look] });
    // The PIN is entered once here. The rows rely on it, as they go to pages such as the backup
    // without entering it.
    await unlock(phone, '/home-backup');
    await seeOnTop(phone, 'Backup your wallet');
    // The links are made once for each look, and rows may share one: in the legacy look the badge
    // comes up four times.
    const links = await makeLinks(sandbox, owner.address);
    const setting = { phone, sandbox, watch: watch.id };
    const exits = (): number => phone.calls.filter(({ method }) => method === 'minimizeApp').length;

    for (const [place, open, text, kind] of rows[look]) {
      // The code of an app is made only when its row comes, and from the address of the open page,
      // whose origin it needs.
      const [heading, link] = kind === 'app' ? await connectApp(phone) : links[kind];
      try {
        await open(setting);
        await see(phone, text);
        await openLink(phone, link);
        // Back may be pressed only after this wait, which also lets closing dialogs finish.
        await seeOnTop(phone, heading);
        await pressBackKey(phone);
        await seeOnTop(phone, 'Your collection');
        await phone.page.getByRole('tab', { name: 'NFT', selected: true }).waitFor();
        // The calls of earlier rows are still in the list, so the rise is what counts: if two rows
        // have left the app, the number has to go from 2 to 3.
        const before = exits();
        await pressBackKey(phone);
        await expect.poll(exits).toBe(before + 1);
      } catch (cause) {
        // One test walks through the whole table and stops at the first failure, so the error
        // names the row and keeps the original one as its cause.
        throw new Error(`A link (${kind}) on top of ${place}`, { cause });
      }
    }
  },
);

/** Begins something that is to end in a question, and gives what it waits for. */
const begun: [string, (setting: Setting) => Promise<() => unknown>][] = [
  [
    'a scanned phrase',
    async ({ phone }) => {
      // The camera gets the phrase before the scanner opens, so there is something to read from
      // the start.
      await phone.camera.hold(otherPhrase);
      await openScanner(phone);
      await phone.page.locator('app-auth').waitFor();
      // Here the PIN is what is held back. The scan waits on its page until the test calls this.
      return () => enterPin(phone);
    },
  ],
  [
    'a brand’s link',
    async ({ phone, sandbox, watch }) => {
      await phone.follow(`${list}/product-detail/mainnet/${watch}`);
      await see(phone, 'You are the owner');
      // The answers are held only after the passport has shown its owner, which may need the node
      // itself, and before the tap whose requests are to wait.
      const answer = holdAnswers((await sandbox.chain('mainnet')).front);
      await tap(phone, 'Give it back');
      return answer;
    },
  ],
  [
    'the search for backups',
    async ({ phone, sandbox }) => {
      await phone.follow('/home-import');
      // If this came after the tap, the search could be over before the link arrives.
      const answer = holdAnswers(sandbox.services.drive);
      await tap(phone, 'Import my backup');
      return answer;
    },
  ],
];

/** The service answers once the returned function is called. */
function holdAnswers(service: Pick<Sandbox['services']['drive'], 'fail'>): () => void {
  // A promise runs its function at once, so answer is already set when it is returned. Calling it
  // lets everything go that waits on this one promise, and a second call changes nothing.
  let answer!: () => void;
  service.fail('*', { late: new Promise<void>((resolve) => (answer = resolve)) });
  return answer;
}

journey('What is due on one page does not open over that of a link', async ({ openWallet, sandbox }) => {
  const owner = newOwner('4711');
  const { account, mint, products } = await sandbox.brand('mainnet');
  // The button with this link is what the case of the brand's link taps, by its title.
  const url = `zerlin:transferFrom?params=%certificateId%,${account.address}`;
  const externalContents = [{ type: 'website', title: 'Give it back', url }];
  const watch = await mint({ owner: owner.address, content: { ...products.watch, externalContents } });
  const phone = await openWallet('android', { owner, flips: flips.legacy, path: '/tab/setting' });

  for (const [what, begin] of begun) {
    const goOn = await begin({ phone, sandbox, watch: watch.id });
    // In the case of the scanned phrase the PIN page is still open, and the link's page comes only
    // after goOn. In the other two it has to come while the answers are still held.
    await openLink(phone, 'https://brand.localhost/faq');
    // A link waits while the PIN page is open.
    if (!(await phone.page.locator('app-auth').count())) await phone.page.waitForURL('**/faq');
    await goOn();
    // This is the first wait for the page in the case of the PIN. In the others it makes sure that
    // the late answer has not led away from it.
    await phone.page.waitForURL('**/faq');
    await loaderGone(phone);
    // A dialog that must not open cannot be waited for, so it gets a second in which it could
    // appear.
    await phone.page.waitForTimeout(1000);
    // The name of the case goes along as the message, since all cases share this one check.
    expect(await phone.page.locator('ion-alert, ion-modal, ion-popover').count(), what).toBe(0);
  }
});
