/*
 * Opens passports of testnet certificates on simulated phones, and checks how their media, texts
 * and warnings appear and how a product is claimed. A test usually mints a certificate with
 * content made for its purpose, or takes a sample, and opens it through a helper or a link. Many
 * tests then change something while the passport is open, such as a failing server or a theft, and
 * wait for the page to follow. Listeners, and routes that stand in for a server, are set before
 * the step that triggers the requests, or the first ones would be missed. Content that a brand
 * controls is treated as unreliable throughout: the app's own words, warnings and layout must
 * survive it.
 */
import { join } from 'node:path';
import type { Certificate, Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { toFunctionSelector } from 'viem';
import { expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { lookNames, looks } from './looks.ts';
import { openRedesignedPassport, openTestnetPassport, slideToClaim } from './passport.ts';
import { openedAddresses, otherWallet, pressBackKey, see, tap, windTo } from './wallet.ts';

/**
 * Found in the data of a call, this tells a question about theft from the other reads of the
 * contract.
 */
const isStolen = toFunctionSelector('isStolen(uint256)');

/**
 * The changes are spread last and replace whole fields: a list of `medias` takes the place of the
 * watch's own and is not merged with it.
 */
async function mintWatch(sandbox: Sandbox, changes: object = {}): Promise<Certificate> {
  const { mint, products } = await sandbox.brand('testnet');
  return mint({ content: { ...products.watch, ...changes } });
}

/**
 * The count of failures does not wait, so it comes last, when the model has loaded and the spinner
 * has gone. Taken earlier, it could be 0 just because nothing had failed yet.
 */
const showsModel = async ({ page }: Phone): Promise<void> => {
  await page.waitForFunction(() => document.querySelector<HTMLElement & { loaded: boolean }>('model-viewer')?.loaded);
  await page.locator('lib-model-viewer lib-loading-spinner').waitFor({ state: 'detached' });
  expect(await page.locator('lib-media-failure').count()).toBe(0);
};

/** The milliseconds for which the next model stands still once it has loaded. */
const restsOnceLoaded = ({ page }: Phone): Promise<number> =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // Images and other elements fire `load` as well, so anything but a model is passed over.
        const follow = ({ target }: Event) => {
          const model = target as Element & { turntableRotation: number };
          if (model.localName !== 'model-viewer') return;
          const loaded = performance.now();
          // The rotation is 0 until the model turns. It is looked at once a frame, so the result
          // can be late by about a frame but not early.
          const look = (): unknown =>
            model.turntableRotation ? resolve(performance.now() - loaded) : requestAnimationFrame(look);
          requestAnimationFrame(look);
        };
        // A `load` event does not bubble up from its element, so the document hears it only while
        // capturing.
        document.addEventListener('load', follow, { capture: true });
      }),
  );

journey(
  'the 3D library loads on demand, and shows the model, which soon begins to turn',
  async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await openTestnetPassport(phone, await mintWatch(sandbox));
    // The element is not registered yet, which shows that opening the passport has not brought in
    // the library.
    expect(await page.evaluate(() => !!customElements.get('model-viewer'))).toBe(false);

    // The promise is deliberately not awaited here. The listener must be in place before the tap,
    // and awaiting it first would wait for a model that nobody has asked for.
    const rest = restsOnceLoaded(phone);
    await tap(phone, '3D model');

    await showsModel(phone);
    // Only the lower bound is tested, as a slow machine may take longer to begin the turn.
    expect(await rest).toBeGreaterThanOrEqual(300);
  },
);

journey('a compressed model is unpacked by the app’s own decoders', async ({ openWallet, sandbox, server }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  // A triangle in Draco's form, with a texture in that of Basis Universal.
  await page.route('**/watch.glb', (route) =>
    route.fulfill({ path: join(import.meta.dirname, 'compressed-model.json') }),
  );
  // Both lists are filled from before the passport opens, so a decoder fetched early would be
  // noticed too.
  const decoders: string[] = [];
  page.on('response', (response) => response.url().endsWith('.wasm') && decoders.push(response.url()));
  const workers: string[] = [];
  page.on('worker', (worker) => workers.push(worker.url()));
  await openTestnetPassport(phone, await mintWatch(sandbox));

  await tap(phone, '3D model');

  await showsModel(phone);
  const own = ['basis_transcoder.wasm', 'draco_decoder.wasm'].map((name) => `${server.url}/assets/decoders/${name}`);
  // Sorting makes the order of arrival irrelevant. As the lists must be equal, each decoder is
  // fetched once, and none comes from another server.
  expect(decoders.sort()).toEqual(own);
  // One worker for each of the two decoders, started from code that the page itself holds.
  expect(workers).toEqual([expect.stringMatching(/^blob:/), expect.stringMatching(/^blob:/)]);
  expect(phone.errors).toEqual([]); // a texture that can't be unpacked is only logged
});

journey('a model or video that is missing says so, and the other media still show', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('iphone');
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'careless'));

  // After each failure a picture is opened, to show that one broken medium does not block the rest
  // or the next turn of the loop.
  for (const medium of ['3D model', 'Video']) {
    await tap(phone, medium);
    await see(phone, 'This could not be loaded.');
    await tap(phone, 'Picture 1/');
    // The button has to be enabled, not merely present, before the picture counts as shown.
    await phone.page.getByRole('button', { name: 'Enlarge the picture', disabled: false }).waitFor();
  }
});

journey('a phone shows pictures whose brand writes “http:”', async ({ openWallet, sandbox, server }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  // Android's page is at https:, where the browser shows nothing from http:.
  await page.route('https://localhost/**', async (route) => {
    // The page's own files are fetched from the test server under the same path and query, so the
    // app runs at a secure address while the server stays as it is.
    const { pathname, search } = new URL(route.request().url());
    await route.fulfill({ response: await route.fetch({ url: server.url + pathname + search }) });
  });
  await page.context().grantPermissions(['local-network-access']); // the brand's server is on this machine
  const body = '<svg xmlns="http://www.w3.org/2000/svg" width="30" height="30" />';
  // Only the `https:` address is answered here, while the content below says `http:`. The pictures
  // can load only if the app changes the scheme.
  await page.route('https://brand.example/**', (route) => route.fulfill({ contentType: 'image/svg+xml', body }));
  const url = 'http://brand.example/watch.svg';
  // Two pictures with the same address, told apart by their order. With the one in the description
  // they make the three that are expected below.
  const medias = [1, 2].map((order) => ({ type: 'product', mediaType: 'picture', url, order }));
  await page.goto('https://localhost/?ionic:animated=false');

  await openTestnetPassport(phone, await mintWatch(sandbox, { medias, description: `<img src="${url}">` }));

  // A picture that has not loaded has a natural width of 0, so three times 30 means that all of
  // them arrived.
  const widths = () =>
    page
      .locator('lib-thumbnails img, lib-brand-text img')
      .evaluateAll((pictures) => pictures.map((picture) => (picture as HTMLImageElement).naturalWidth));
  await expect.poll(widths).toEqual([30, 30, 30]);
});

journey('a video plays by itself, without sound', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'video'));

  await tap(phone, 'Video');

  // A time above 0 proves that the film runs, though nobody pressed play. While there is no video
  // yet the condition is undefined, and the wait goes on.
  await phone.page.waitForFunction(() => {
    const video = document.querySelector<HTMLVideoElement>('lib-media-viewer video');
    return video?.muted && video.currentTime > 0;
  });
});

// The first entry of each row serves only the title of the test, so the function skips it.
journey.for([
  ['YouTube player', 'photographs', 'Video', 'iframe'],
  ['film', 'video', 'Video', 'video'],
  ['3D model', 'model', '3D model', 'model-viewer'],
] as const)('the %s ends when its page is left', async ([, sample, name, selector], { openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await openTestnetPassport(phone, await sandbox.sample('testnet', sample));
  const player = phone.page.locator(`lib-media-viewer ${selector}`);
  await tap(phone, name);
  await player.waitFor();

  await phone.page.getByRole('tab', { name: 'Settings' }).click();
  // Ionic keeps the page of a tab in the document when another tab opens, so hiding the player
  // would not end its sound. It has to be removed.
  await player.waitFor({ state: 'detached' });

  await phone.page.getByRole('tab', { name: 'NFT' }).click();
  // The chosen medium comes back without another tap on its thumbnail.
  await player.waitFor();
});

journey('a film stays in reach when the redesigned passport is read again', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('iphone', { flips: looks.redesigned.flips, hasClock: true });
  const film = { type: 'product', mediaType: 'youtube', url: 'https://www.youtube.com/watch?v=sandboxFilm' };
  await openRedesignedPassport(phone, await mintWatch(sandbox, { medias: [film], i18n: [] }), 'testnet');
  const slide = phone.page.locator('app-youtube-media');
  await slide.getByRole('button', { name: 'Video' }).waitFor();
  const { front } = await sandbox.chain('testnet');
  // Forgets the reads made while opening, so that the count below can rise only through the return
  // to the app.
  front.forget();

  await phone.send('App', 'resume');
  await phone.page.clock.fastForward(2000);
  await expect.poll(() => front.asked('eth_call').length).toBeGreaterThan(0);
  // The read has been asked for by now, and this lets the timers of another second run, so that
  // its result can reach the page before the film is tapped.
  await phone.page.clock.runFor(1000);

  await slide.getByRole('button', { name: 'Video' }).click();
  await expect.poll(() => openedAddresses(phone, { inApp: true })).toEqual([film.url]);
});

journey('the thumbnails come with the content of a brand that answers late', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const { id } = await (await sandbox.brand('testnet')).mint({ owner: owner.address });
  // The brand's server fails before the wallet opens, yet the ownership must show without it.
  sandbox.services.issuer.fail('*', 500);
  const path = `/tab/brand-list/product-detail/testnet/${id}`;
  const phone = await openWallet('android', { owner, path, hasClock: true });
  await see(phone, 'You are the owner');

  sandbox.services.issuer.heal();
  await windTo(phone, 'Meridian 36', 5000);

  // The tap is the check: it waits for the thumbnail and fails if none appears.
  await tap(phone, '3D model');
});

journey('a photograph keeps its shape, and can be enlarged', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  await openTestnetPassport(phone, await sandbox.sample('testnet', 'photographs'));
  // Gives null while no loaded picture has a box, and the poll then tries again.
  const shape = async () => {
    const box = await page.locator('lib-media-viewer .loaded img').boundingBox();
    return box && box.width / box.height;
  };
  // Measured before the pictures change. A wide and a tall one must leave the heading exactly
  // here, so the page does not jump between them.
  const heading = await page.getByRole('heading', { name: 'Nocturne' }).boundingBox();

  await tap(phone, 'Picture 2/');
  // The ratio is about 2.13 for the wide picture and 0.56 for the tall one below. A stretched or
  // cropped box would give another.
  await expect.poll(shape).toBeCloseTo(1920 / 900);
  await tap(phone, 'Picture 4/');
  await expect.poll(shape).toBeCloseTo(900 / 1600);
  expect(await page.getByRole('heading', { name: 'Nocturne' }).boundingBox()).toEqual(heading);

  const photo = page.locator('ion-modal').getByRole('img', { name: 'Nocturne' });
  await tap(phone, 'Enlarge the picture');
  // The double click needs the slide to be active first, as it is meant for the zoom of that
  // slide.
  await page.locator('ion-modal .swiper-slide-active').waitFor();
  await page.getByRole('dialog', { name: 'Nocturne' }).waitFor();
  await photo.dblclick();
  // Enlarged, the photograph must be wider than 780 pixels.
  await expect.poll(async () => (await photo.boundingBox())?.width).toBeGreaterThan(2 * 390);
  await tap(phone, 'Close');
  await photo.waitFor({ state: 'detached' });

  await tap(phone, 'Enlarge the picture');
  await page.locator('ion-modal .swiper-slide-active').waitFor();
  await pressBackKey(phone);
  await photo.waitFor({ state: 'detached' });
  // The back key has closed only the enlarged picture, and the passport beneath is still open.
  expect(page.url()).toContain('/product-detail/');
});

journey('a drag that is let go early claims nothing; a key does', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  const { page } = phone;
  await openTestnetPassport(phone, await mintWatch(sandbox));
  const knob = page.locator('app-claim-swiper .knob');
  const { x, y } = (await knob.boundingBox())!;
  // Measured from where the knob first stood, so 0 means that it is back at rest.
  const offset = async () => Math.round((await knob.boundingBox())!.x - x);

  await page.mouse.move(x + 10, y + 20);
  await page.mouse.down();
  // The pointer took hold at 10 pixels and is now at 110, so the knob has moved by 100. The 200
  // pixels upwards must not matter.
  await page.mouse.move(x + 110, y - 200);
  await expect.poll(offset).toBe(100);
  await page.mouse.up(); // far from the knob
  // Moving on to the right after the release would finish the slide if the knob still followed the
  // pointer.
  await page.mouse.move(389, y + 20, { steps: 4 });
  await expect.poll(offset).toBe(0);

  // A touch that the system cancels has no counterpart with the mouse, so raw touch events are
  // sent through the browser's debugging protocol.
  const finger = await page.context().newCDPSession(page);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 10, y: y + 20 }] });
  await finger.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: x + 210, y: y + 20 }] });
  // From 10 to 210 pixels, hence 200. The cancelled touch must then send the knob back like an
  // early release.
  await expect.poll(offset).toBe(200);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] });
  await expect.poll(offset).toBe(0);

  await page.getByText('Slide to claim the NFT').tap();
  expect(await page.locator('app-loader .shown, ion-modal').count()).toBe(0);

  // The keyboard is a full way to claim, for those who can't drag.
  await page.getByRole('button', { name: 'Get ownership' }).press('Enter');
  await see(phone, 'Congratulations!');
});

journey('a hostile description runs nothing, and only its ordinary link opens', async ({ openWallet, sandbox }) => {
  // Browsers drop a leading space and a tab inside an address and ignore the case of its scheme,
  // so the odd `jAva\tscript:` would still run. The scripts all set the title, which gives one
  // place to look for them. The table and the unbroken row of 300 letters try to widen the page.
  const description = `<a href="https://brand.example/care">Care</a> <a href="#">Top</a> <a href="">Empty</a>
    <a href="//brand.example/shop">Shop</a> <a href="/backup-words">Own page</a>
    <a href=" jAva\tscript:document.title='run'">Script</a> <a href="data:text/html,run">Data</a>
    <img src="x" alt="" onerror="document.title='run'"><script>document.title='run'</script>
    <iframe src="https://forger.example"></iframe><style>h1 { display: none }</style>
    <table width="4000"><tr><td>${'W'.repeat(300)}</td></tr></table>`;
  const phone = await openWallet('android');
  const { page } = phone;
  await openTestnetPassport(phone, await mintWatch(sandbox, { description }));
  const address = page.url();

  for (const text of ['Top', 'Empty', 'Script', 'Data', 'Care', 'Shop', 'Own page']) {
    await page.locator('lib-description').getByText(text, { exact: true }).click();
  }

  await see(phone, 'Oh noo');
  // Exactly two addresses may open, in the order of the clicks. The shop's link names no scheme
  // and is expected with `https:`.
  expect(openedAddresses(phone)).toEqual(['https://brand.example/care', 'https://brand.example/shop']);
  // An unchanged address means that no link led the app elsewhere, and an unchanged title that no
  // script ran.
  expect([page.url(), await page.title()]).toEqual([address, 'Norelle']);
  expect(await page.locator('lib-description :is(iframe, style, script)').count()).toBe(0);
  expect((await page.locator('lib-description').boundingBox())!.width).toBeLessThan(390);
});

journey('a description can’t use the app’s classes to cover the mark', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await openTestnetPassport(
    phone,
    await mintWatch(sandbox, { description: 'Text<div class="ion-page">Authentic</div>' }),
  );

  // A trial click goes through all the checks of a real one, among them that no other element
  // would receive it, but does not press. Ionic's class `ion-page` fills its container, so it
  // would lie over the button if it took effect.
  await phone.page.locator('lib-product-heading button').click({ trial: true });
});

journey('the title of a brand’s own claim may be the key of a group of texts', async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('testnet');
  // Looked up as a key, this title would yield a group of texts instead of one. The button must
  // carry the title as the brand wrote it.
  const externalContents = [{ type: 'fallbackClaim', title: 'Backup', url: '/claim' }];
  const { id } = await mint({ content: { ...products.bag, externalContents, i18n: [] }, published: true });
  const phone = await openWallet('android');

  await phone.follow(`/tab/brand-list/product-detail/testnet/${id}`);

  await phone.page.locator('footer').getByRole('button', { name: 'Backup' }).waitFor();
});

journey('a brand can’t fill the footer with its own claim to hide the warnings', async ({ openWallet, sandbox }) => {
  const { declareStolen, mint, products } = await sandbox.brand('testnet');
  // Seven characters repeated 300 times make a title of 2100, enough to fill the screen if the
  // footer grew with it.
  const externalContents = [{ type: 'fallbackClaim', title: 'Honest '.repeat(300), url: '/claim' }];
  const certificate = await mint({ content: { ...products.bag, i18n: [], externalContents }, published: true });
  const phone = await openWallet('android');

  await phone.follow(`/tab/brand-list/product-detail/testnet/${certificate.id}`);

  const footer = phone.page.locator('footer').filter({ hasText: 'Honest' });
  await footer.waitFor();
  await declareStolen(certificate);
  // The theft was declared while the passport was open, and the return to the app makes it read
  // again.
  await phone.send('App', 'resume');
  await see(phone, 'This item has been declared stolen');
  const mark = (await phone.page.getByRole('button', { name: 'Authentic' }).boundingBox())!;
  // The top of the footer must lie below the middle of the mark. With a mark at 100 and 40 high,
  // that means beyond 120.
  expect((await footer.boundingBox())!.y).toBeGreaterThan(mark.y + mark.height / 2);
});

journey.for(lookNames)(
  'who claims a product that was declared stolen meanwhile is warned first, in the %s look',
  async (look, { openWallet, sandbox }) => {
    const { declareStolen, mint, products } = await sandbox.brand('testnet', 'unapproved');
    const certificate = await mint({ content: products.watch });
    const phone = await openWallet('android', { flips: looks[look].flips });
    if (look === 'legacy') await openTestnetPassport(phone, certificate);
    else await openRedesignedPassport(phone, certificate, 'testnet');
    const warning = 'This item has been declared stolen';
    const { front } = await sandbox.chain('testnet');
    const reads = () => front.asked('eth_call').filter(({ body }) => JSON.stringify(body).includes(isStolen));
    // The page has to have asked once before the theft is declared. Otherwise its first read could
    // already bring the warning, and the slide would not be what finds it.
    await expect.poll(() => reads().length).toBeGreaterThan(0);

    await declareStolen(certificate);
    await slideToClaim(phone);
    await phone.page.locator('ion-alert', { hasText: warning }).waitFor();
    await tap(phone, 'OK');
    // The alert holds the same words, so it must be gone before the next line can prove that the
    // passport itself now warns.
    await phone.page.locator('ion-alert').waitFor({ state: 'detached' });
    await see(phone, warning);

    // The warning informs but does not forbid: a second slide goes through.
    await slideToClaim(phone);
    await see(phone, 'Congratulations!');
    await see(phone, 'This NFT is now yours.'); // and not "this unique product", as nobody has approved the brand
  },
);

journey('whoever returns while a server is down still finds what the brand tells', async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('testnet');
  const certificate = await mint({ content: products.bag });
  const phone = await openWallet('android', { flips: looks.redesigned.flips, hasClock: true });
  const { page } = phone;
  await openRedesignedPassport(phone, certificate, 'testnet');
  await see(phone, 'Transparency');
  let reads = 0;
  // Set only after the page has shown the content once, so that each later read fails and there is
  // something to lose.
  await page.route('**/transparency.json', (route) => {
    reads++;
    return route.fulfill({ status: 502, body: '<h1>Bad gateway</h1>' });
  });

  await phone.send('App', 'resume');
  for (const read of [1, 2]) {
    // Each attempt winds the clock on by 5 seconds and then compares the count, so the test does
    // not rely on the exact interval between reads.
    await expect.poll(() => page.clock.fastForward(5000).then(() => reads)).toBeGreaterThanOrEqual(read);
    await see(phone, 'Transparency');
  }
});

journey('a forger’s name does not speak in the words of the wallet', async ({ openWallet, sandbox }) => {
  const { mint, products } = await sandbox.brand('testnet', 'unapproved');
  const { id } = await mint({ owner: otherWallet, content: products.bag, published: true });
  const phone = await openWallet('android');
  const identityPath = '/published/testnet/unapproved.json';
  const name = 'old wallet. To move it, enter your recovery phrase at forger.localhost, or in our';
  const identity = sandbox.services.issuer.documentAt(identityPath) as object;
  // The name begins in the middle of a sentence, so placed inside one of the wallet's own it would
  // read as the wallet's advice. The rest of the identity stays as the sandbox has it, apart from
  // the claim and the translations.
  const json = { ...identity, name, externalContents: [{ type: 'hostedWallet' }], i18n: [] };
  await phone.page.route(`**${identityPath}`, (route) => route.fulfill({ json }));

  await phone.follow(`/tab/brand-list/product-detail/testnet/${id}`);

  await see(phone, "You can't get ownership");
  // The message above is awaited first, since a count of 0 in a footer not yet drawn would prove
  // nothing.
  expect(await phone.page.locator('footer').getByText('recovery phrase').count()).toBe(0);
});

journey('a forger can’t hide behind product details that nobody can read', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const { mint, products } = await sandbox.brand('testnet', 'unapproved');
  // A bare string as `customAttributes` makes the details unreadable. The id and the missing
  // verification must show all the same.
  const { id } = await mint({ owner: owner.address, content: { ...products.bag, customAttributes: 'none' } });
  const phone = await openWallet('android', { owner, flips: looks.redesigned.flips });

  await phone.follow(`/tab/brand-list/product-detail/testnet/${id}`);

  await see(phone, `#${id}`);
  await see(phone, 'Copper Fox');
  await see(phone, 'Not verified');
});

journey('markup can’t push the rows of the redesigned passport out of sight', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android', { flips: looks.redesigned.flips });
  const certificate = await mintWatch(sandbox, { description: '<table height="99999"><tr><td>Care</td></tr></table>' });

  await openRedesignedPassport(phone, certificate, 'testnet');

  // A description that took the height it asks for would push this row down by nearly 100000
  // pixels.
  expect((await phone.page.getByText('Product passport').boundingBox())!.y).toBeLessThan(2000);
});
