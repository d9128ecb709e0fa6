/*
 * Drives simulated phones through handing a certificate on and through proving who owns one. Where
 * a code is shown, its picture is taken from one phone and held before the camera of another, and
 * in the transfers the sandbox's chain is then asked who the owner is. A proof can also begin from
 * a link whose query asks for it. Several tests make servers fail on purpose, so a failure has to
 * be set before the step that meets it and healed before the retry. Transactions are counted from
 * the requests that reached the chain, which shows that nothing was sent twice or too early.
 */
import type { Certificate } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { toFunctionSelector } from 'viem';
import { describe, expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks, startTransferToAddress } from './looks.ts';
import { chooseFromMenu, openOwnBag, slideToClaim } from './passport.ts';
import { readCode } from './read-code.ts';
import {
  enterPin,
  hidesWhilePaused,
  keepToasts,
  lookForNews,
  openedAddresses,
  openScanner,
  otherWallet,
  pathOf,
  see,
  tap,
} from './wallet.ts';

/** What another phone's camera sees of the code on this one. */
async function pictureOfCode({ page }: Phone): Promise<Buffer> {
  // The locator waits until an element with the class `ready` is there, so a code still being made
  // is not photographed.
  const code = page.locator('lib-link-code .ready');
  // Tests compare these pictures byte for byte, so one taken in the middle of an animation would
  // differ from a later one of the same code. With no animation the list is empty and the wait
  // ends at once.
  await code.evaluate((it) => Promise.all(it.getAnimations().map(({ finished }) => finished)));
  return code.screenshot();
}

/** The addresses of the pictures that failed, and show as such. */
const tornPictures = ({ page }: Phone): Promise<string[]> =>
  page.evaluate(() =>
    [...document.images]
      .filter(({ complete, naturalWidth }) => complete && !naturalWidth)
      .filter((picture) => picture.src && picture.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      .map(({ src }) => src),
  );

/**
 * The picture is before the camera by the time the scanner opens, so the scanner finds it from its
 * start.
 */
async function scan(phone: Phone, picture: Buffer): Promise<void> {
  await phone.camera.holdPicture(picture);
  await openScanner(phone);
}

/** A link that asks for a proof of ownership. */
const proofLink = ({ id }: Certificate): string => `/tab/brand-list/product-detail/mainnet/${id}?showProof=true`;

// The labelled brand has a host of its own for its links.
journey.for([
  ['mainnet', 'labelled', 'legacy', 'https://link.localhost/'],
  ['polygon', 'approved', 'legacy', 'https://polygon.localhost/'],
  ['mainnet', 'labelled', 'redesigned', 'https://link.localhost/'],
] as const)(
  'A certificate on %s of the %s brand passes to whoever scans its code, in the %s look',
  async ([network, kind, look, host], { openWallet, sandbox }) => {
    // Each look brings its own switches, its own way to the code and its own label for the button
    // that sends the link, so the steps below serve both.
    const { flips, showCode, sendLink } = looks[look];
    const receiver = newOwner();
    const [{ phone: owner, bag, owner: holder }, friend] = await Promise.all([
      openOwnBag(openWallet, sandbox, { network, kind, flips, hasClock: true }),
      openWallet('iphone', { owner: receiver }),
    ]);
    const chain = await sandbox.chain(network);
    await showCode(owner, 'Transfer');
    // Kept for two uses: the friend scans it, and the next code must differ from it.
    const sent = await pictureOfCode(owner);
    await hidesWhilePaused(owner, owner.page.locator('lib-link-code canvas'));

    // On another network, a stranger's certificate with the same id comes and goes. The code stays open.
    const otherNetwork = network === 'mainnet' ? 'polygon' : 'mainnet';
    // The same id is minted for the same holder on the other network, then taken back by its
    // issuer. A wallet that went by the id alone would take this loss for the transfer and close
    // the code that is still needed below.
    const stranger = await sandbox.brand(otherNetwork, 'unapproved');
    const { privateKey } = stranger.account;
    await stranger.mint({ id: bag.id, owner: holder.address });
    await (await sandbox.chain(otherNetwork)).send(privateKey, 'smartAsset', 'recoverTokenToIssuer', [bag.id]);
    await lookForNews(owner);
    await see(owner, 'You have transferred a NFT');

    // The friend opens the claim now but does not slide yet. The slide has to come after the owner
    // has made a second code, or it would simply succeed.
    await scan(friend, sent);
    await see(friend, 'Slide to claim the NFT');
    await tap(owner, sendLink);
    // A function rather than a value, so that each poll reads the calls afresh. The quote before
    // the host makes the shared text begin with the link, and the comma after the id keeps a
    // longer id from matching.
    const shared = () => JSON.stringify(owner.calls.filter(({ method }) => method === 'share'));
    await expect.poll(shared).toContain(`"${host}${bag.id},`);

    // A link that was sent is taken back by a new code.
    await tap(owner, 'Close');
    await showCode(owner, 'Transfer', { isLocked: false });
    const picture = await pictureOfCode(owner);
    // Different bytes stand for a different code here only because both pictures were taken after
    // the animations had ended.
    expect(picture.equals(sent)).toBe(false);
    await slideToClaim(friend);
    await see(friend, 'A newer code has replaced this one');
    await tap(friend, 'OK');

    // The same steps with the current code go through, so the refusal above was due to the code's
    // age and not to the friend.
    await scan(friend, picture);
    await slideToClaim(friend);
    await see(friend, 'Congratulations!');
    expect(await chain.read('smartAsset', 'ownerOf', [bag.id])).toBe(receiver.address);

    // The toast is looked for only after another wait, so this has to come before the news that
    // raises it.
    await keepToasts(owner);
    await lookForNews(owner);
    await see(owner, 'You have transferred a NFT');
    await owner.page.locator('ion-toast').getByText('Corso').waitFor();
    await see(owner, 'It seems that you have nothing in your wallet');
    // With `first()`, the wait ends only when nothing matches any more, so neither a passport nor
    // a modal is left behind.
    await owner.page.locator('app-product-detail, ion-modal').first().waitFor({ state: 'detached' });
  },
);

/** The width of a square in pixels, or a fraction if the squares differ. A code begins with seven dark ones. */
const squareOf = ({ page }: Phone): Promise<number> =>
  page.locator('lib-link-code canvas').evaluate((canvas: HTMLCanvasElement) => {
    // Image data holds four bytes a pixel: red, green, blue and alpha. Every fourth byte, from
    // index 0, is therefore a red one.
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    const reds = data.filter((_, index) => index % 4 === 0);
    // Reading row by row, the first red of 0 is the top left corner of the code, and any light
    // margin before it is skipped.
    const start = reds.indexOf(0);
    // The next 255 ends the run of seven dark squares. A run of 56 pixels gives 8, while 57 gives
    // about 8.14, which fails the exact comparison. On a canvas without any 255 the search returns
    // -1, so the result is no valid size and the poll goes on.
    return (reds.indexOf(255, start) - start) / 7;
  });

// The code stays open while the screen changes, the last size being the first one turned on its
// side. The drawing may lag behind the new size, so both checks are polled.
journey('The redesigned code is large, even, and in view on each phone', async ({ openWallet, sandbox }) => {
  const { flips, showCode } = looks.redesigned;
  const { phone, bag } = await openOwnBag(openWallet, sandbox, { flips });
  await showCode(phone, 'Transfer');
  for (const [width, height, square] of [
    [390, 844, 8],
    [320, 568, 7],
    [844, 390, 6],
  ] as const) {
    await phone.page.setViewportSize({ width, height });
    await expect.poll(() => readCode(phone.page)).toContain(`/${bag.id},`);
    await expect.poll(() => squareOf(phone)).toBe(square);
  }
});

journey.for(['mainnet', 'polygon'] as const)(
  'A certificate on %s goes to a typed address, once the chain has confirmed it',
  async (network, { openWallet, sandbox }) => {
    const chain = await sandbox.chain(network);
    // Two runs thus cover both networks and both platforms.
    const device = network === 'mainnet' ? 'android' : 'iphone';
    const { flips } = looks.redesigned;
    const { phone, bag, owner } = await openOwnBag(openWallet, sandbox, { device, network, flips, hasClock: true });
    const { page } = phone;
    // The case of the letters in an address carries its checksum, so changing the first capital A
    // is enough to make it invalid. The other wallet's address must contain a capital A for this
    // to change anything.
    await startTransferToAddress(phone, otherWallet.replace('A', 'a'));
    await see(phone, 'Please enter a valid public address');
    // Written all in lower case, an address has no checksum to fail, so it gets as far as the
    // comparison with the wallet's own.
    await page.getByRole('textbox').fill(owner.address.toLowerCase());
    await see(phone, 'This is the address of your own wallet');
    expect(await page.getByRole('button', { name: 'Next' }).isDisabled()).toBe(true);
    // The leading space stands for a careless paste, and must not count as part of the address.
    await page.getByRole('textbox').fill(` ${otherWallet}`);
    await tap(phone, 'Next');
    await see(phone, `To: ${otherWallet}`);

    // Two quick clicks must lead to one transfer, which the count of raw transactions below
    // confirms.
    await page.getByRole('button', { name: 'Confirm transfer' }).dblclick();
    await see(phone, 'You successfully transferred your NFT!');
    expect(await chain.read('smartAsset', 'ownerOf', [bag.id])).toBe(otherWallet);
    expect(chain.front.asked('eth_sendRawTransaction')).toHaveLength(1);

    // The passport gives way to the collection, but not the result to the page that comes.
    await lookForNews(phone);
    await see(phone, 'You have transferred a NFT');
    await see(phone, 'You successfully transferred your NFT!');
    // The name matches in part, so the test does not depend on which explorer the button mentions.
    const explorer = page.getByRole('button', { name: 'View on' });
    if (network === 'polygon') {
      await explorer.click();
      await expect.poll(() => openedAddresses(phone)).toEqual([expect.stringMatching(/\/polygon\/tx\/0x\w{64}$/)]);
    } else expect(await explorer.count()).toBe(0);
    await tap(phone, 'Back to home');
    await see(phone, 'It seems that you have nothing in your wallet');
    await page.locator('app-product-detail, ion-modal').first().waitFor({ state: 'detached' });
  },
);

describe('A proof of ownership', () => {
  journey.for(['legacy', 'redesigned'] as const)(
    'stays valid when its owner opens it again, until a newer one replaces it, in the %s look',
    async (look, { openWallet, sandbox }) => {
      const { flips, showCode } = looks[look];
      const [{ phone: owner }, friend] = await Promise.all([
        openOwnBag(openWallet, sandbox, { flips }),
        openWallet('iphone', { owner: newOwner() }),
      ]);
      const { front } = await sandbox.chain('mainnet');
      await showCode(owner, 'Prove');
      const first = await pictureOfCode(owner);

      // A failed lookup must be told apart from an invalid proof: the friend is offered another
      // try, and once the server is healed that try succeeds without a new scan.
      front.fail('eth_getTransactionReceipt', 500);
      await scan(friend, first);
      await see(friend, 'The proof could not be checked.');
      front.heal();
      await tap(friend, 'Try again');
      await see(friend, 'The proof is valid');

      await owner.sleep(60);
      await showCode(owner, 'Prove');
      // The same bytes mean the same code, so opening it again has made no new proof.
      expect((await pictureOfCode(owner)).equals(first)).toBe(true);

      // Eleven more sleeps of 60 follow the one above, which makes twelve hours since the first
      // proof.
      for (let hour = 1; hour < 12; hour++) await owner.sleep(60);
      await showCode(owner, 'Prove');
      expect((await pictureOfCode(owner)).equals(first)).toBe(false);
      // No new picture is held, so the camera still shows the first proof, now replaced.
      await openScanner(friend);
      await see(friend, 'A newer proof has replaced this one');
    },
  );

  journey.for([true, false])(
    'that a link asks for comes once the owner is known, if the user is still there: %s',
    async (isThere, { openWallet, sandbox }) => {
      const chain = await sandbox.chain('mainnet');
      const { indexing } = sandbox.services;
      const owner = newOwner('4711');
      const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
      // The ownership can be learnt from the indexing service and from the chain, so both have to
      // fail.
      indexing.fail('/nft/:network/ownerOf/:id', 500);
      chain.front.fail('eth_call', ({ body }) => {
        // Call data starts with the function's selector, which makes it possible to fail just the
        // question of ownership and let the chain answer other calls as usual.
        const isForOwner = JSON.stringify(body).includes(toFunctionSelector('ownerOf(uint256)'));
        return isForOwner
          ? new Response(null, { status: 500 })
          : chain.answer('eth_call', (body as { params: unknown[] }).params);
      });
      const phone = await openWallet('android', { owner, path: proofLink(watch) });
      await see(phone, 'The ownership could not be checked.');

      // The user leaves before the servers heal. The other way round, the proof could begin while
      // the passport was still in view.
      if (!isThere) await tap(phone, 'Halden & Roe');
      chain.front.heal();
      indexing.heal();
      if (isThere) {
        await tap(phone, 'Try again');
        await enterPin(phone);
        await pictureOfCode(phone);
      } else {
        await phone.page.locator('app-brand-page').getByRole('button', { name: 'Back' }).click();
        await see(phone, 'You are the owner');
        await tap(phone, /^History/);
        await see(phone, 'Ownership received');
      }
      expect(await phone.page.locator('app-auth').count()).toBe(0);
      // Someone who has left must not find a transaction made in their absence.
      expect(chain.front.asked('eth_sendRawTransaction')).toHaveLength(isThere ? 1 : 0);
    },
  );

  journey.for(lookNames)(
    'that a link asks for costs the PIN, and one transaction, in the %s look',
    async (look, { openWallet, sandbox }) => {
      const chain = await sandbox.chain('mainnet');
      const owner = newOwner('4711');
      const watch = await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
      const sent = () => chain.front.asked('eth_sendRawTransaction').length;
      const phone = await openWallet('android', { owner, flips: looks[look].flips, path: proofLink(watch) });
      const { page } = phone;
      await page.locator('app-auth').waitFor();
      expect(sent()).toBe(0);

      await enterPin(phone);
      await pictureOfCode(phone);
      expect(await page.locator('app-transfer-proof-modal').count()).toBe(look === 'redesigned' ? 1 : 0);
      // The request is gone from the address once it is met. Otherwise the reload below would ask
      // for a second proof, and the count of transactions would reach 2.
      expect(new URL(page.url()).searchParams.has('showProof')).toBe(false);
      await page.reload();
      await see(phone, 'You are the owner');
      if (look === 'legacy') {
        // The redesigned passport has no tab bar.
        await page.getByRole('tab', { name: 'Settings' }).click();
        await page.getByRole('tab', { name: 'NFT' }).click();
      }
      await see(phone, 'You are the owner');
      expect(await page.locator('ion-modal').count()).toBe(0);
      expect(sent()).toBe(1);
    },
  );

  journey('is for the owner only', async ({ openWallet, sandbox }) => {
    const path = proofLink(await sandbox.sample('mainnet', 'owned'));
    // The wallet is made with the same argument as in the tests that enter a PIN, so the missing
    // PIN page is due to the ownership.
    const phone = await openWallet('iphone', { owner: newOwner('4711'), path });

    await see(phone, 'You need to be the owner');
    expect(await phone.page.locator('app-auth').count()).toBe(0);
  });

  journey('can be given from the card, where a failed one can be tried again', async ({ openWallet, sandbox }) => {
    const chain = await sandbox.chain('mainnet');
    // The media stay out of reach for the whole test, so each look at the torn pictures checks
    // another page without them.
    sandbox.services.media.fail('*', 500);
    const { phone, bag } = await openOwnBag(openWallet, sandbox, { device: 'iphone' });
    await (await sandbox.brand('mainnet')).event(bag);
    const passport = pathOf(phone);
    const servers = [chain.front, sandbox.services.indexing];
    for (const server of servers) server.fail('*', 500);
    await chooseFromMenu(phone, 'Show');
    await see(phone, 'Check your connection');
    for (const server of servers) server.heal();
    // The event alone must make the page read again, as no button is tapped.
    await phone.page.evaluate(() => window.dispatchEvent(new Event('online')));
    await see(phone, 'My ownership');
    expect(await tornPictures(phone)).toEqual([]);
    await tap(phone, 'Turn the card over');
    await see(phone, 'Verified brand identity');

    // Nothing is healed afterwards: the last argument limits the failure to one request, so the
    // second try goes through.
    chain.front.fail('eth_sendRawTransaction', new Error('refused'), 1);
    await tap(phone, 'Generate proof of ownership');
    await see(phone, 'The code could not be created.');
    await tap(phone, 'Try again');
    await pictureOfCode(phone);
    expect(await tornPictures(phone)).toEqual([]);
    await tap(phone, 'Close');

    await phone.page.locator('app-certificate-card-page').getByRole('button', { name: 'Back' }).click();
    await see(phone, 'You are the owner');
    expect(pathOf(phone)).toBe(passport);
    await tap(phone, 'History');
    await see(phone, 'Accept');
    expect(await tornPictures(phone)).toEqual([]);
  });
});
