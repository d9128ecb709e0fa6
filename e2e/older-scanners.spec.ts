/*
 * Drives the older scan page and the page that recognises a product in a photo, which the `zozid`
 * flip puts in its place. A journey feeds the simulated camera, the tag reader or a recognition
 * service, then waits for the path of the passport that should open. Many also count the live
 * camera tracks, so that a page which is left or covered does not keep the camera running. Answers
 * of the services are set before the tap that asks for them.
 */
import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { keepToasts, loaderGone, openOlderScanner, otherPhrase, pathOf, pressBackKey, see, tap } from './wallet.ts';

/**
 * Polls, since navigation ends some time after the tap or scan that caused it.
 */
const expectPath = (phone: Phone, path: string) => expect.poll(() => pathOf(phone)).toBe(path);
/**
 * Zero means that the camera has been released, one that a single stream is running.
 */
const expectTracks = ({ camera }: Phone, count: number) => expect.poll(() => camera.liveTracks()).toBe(count);

const screensOf = ({ services }: Sandbox) => services.analytics.events.map(({ event_type }) => event_type);

describe('The older scan page', () => {
  journey('opens the passport of a code on any network, again after back', async ({ openWallet, sandbox }) => {
    const { id, passphrase, link } = await (await sandbox.brand('testnet')).mint();
    const phone = await openWallet('android', { flips: [], hasClock: true });
    await openOlderScanner(phone);
    await see(phone, 'Scan your NFT QR code');
    // The label names the present state, so tapping "Light OFF" switches the light on. Three taps
    // go on, off, on, and the torch must end lit.
    await tap(phone, 'Light OFF');
    await tap(phone, 'Light ON');
    await tap(phone, 'Light OFF');
    await expect.poll(() => phone.camera.isTorchOn()).toBe(true);

    await phone.camera.hold(link);
    await expectPath(phone, `/tab/scan/product-detail/testnet/${id}/${passphrase}/requestOwnership`);
    await expectTracks(phone, 0);
    await loaderGone(phone); // it blocks the back key
    await pressBackKey(phone);

    // The same code is still in front of the camera after going back, so it takes a tap to open it
    // a second time.
    await tap(phone, 'Scan this code again');
    await expectPath(phone, `/tab/scan/product-detail/testnet/${id}/${passphrase}/requestOwnership`);
    // Each attempt moves the page's clock on by a second and then reads what has arrived, so the
    // poll itself makes the delayed events go out.
    const screens = async () => {
      await phone.page.clock.fastForward(1000); // analytics sends its events later
      return screensOf(sandbox);
    };
    await expect.poll(screens, { interval: 250 }).toContain('SCREEN_scan');
  });

  journey('asks for the PIN before a scanned phrase replaces the wallet', async ({ openWallet }) => {
    const phone = await openWallet('iphone', { flips: [] });
    // The phrase is in view before the scanner opens, so it is read without a further step.
    await phone.camera.hold(otherPhrase);
    await openOlderScanner(phone);

    await phone.page.locator('app-auth').waitFor();
  });

  journey('reads tags on an iPhone, and looks the same meanwhile', async ({ openWallet, sandbox }) => {
    const { id, passphrase, link } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('iphone', { flips: [] });
    await openOlderScanner(phone);

    await tap(phone, 'NFC');
    await expect.poll(() => phone.nfc.isScanning).toBe(true);
    await see(phone, 'Scan your NFT QR code');
    // A tag without records ends the reading with a message; the button must be tapped again for
    // the next tag.
    await phone.tapTag([]);
    await see(phone, 'There is no NFT on this tag');
    await tap(phone, 'NFC');
    await phone.tapTag(link);

    // A tag leads to the passport under `brand-list`, whereas a scanned code opens it under
    // `scan`.
    await expectPath(phone, `/tab/brand-list/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
    await expectTracks(phone, 0);
  });

  journey('finds a watch by its serial number, and stops when it is left', async ({ openWallet, sandbox }) => {
    const { ocr } = sandbox.services;
    const { id, passphrase, link } = await (await sandbox.brand('mainnet')).mint();
    const phone = await openWallet('android', { flips: ['OCR'] });
    await openOlderScanner(phone);
    await tap(phone, 'Watch');
    await see(phone, 'Scan the back of your watch');
    // More than one request shows that the page keeps asking while it looks at the watch.
    await expect.poll(() => ocr.asked().length).toBeGreaterThan(1);

    await phone.page.getByRole('tab', { name: 'Settings' }).click();
    await expectTracks(phone, 0);
    // Emptied only after the camera has stopped, so that the check below sees just the requests
    // made since then.
    ocr.forget();
    await phone.page.getByRole('tab', { name: 'Scan' }).click();
    await see(phone, 'Scan your NFT QR code');
    // Coming back starts the QR scanner with one track, and the search for a serial number must
    // not resume with it.
    await expectTracks(phone, 1);
    expect(ocr.asked()).toEqual([]);

    // The service does answer, but with text that is no link: the wallet says so and returns to
    // scanning codes.
    ocr.deeplink = 'A shopping list';
    await tap(phone, 'Watch');
    await see(phone, 'This is not an Zerlin QR Code');
    await see(phone, 'Scan your NFT QR code');

    ocr.deeplink = link;
    await tap(phone, 'Watch');
    await expectPath(phone, `/tab/scan/product-detail/mainnet/${id}/${passphrase}/requestOwnership`);
    await expectTracks(phone, 0);
  });
});

journey('A tap on "Watch" counts also right after a code that was refused', async ({ openWallet, sandbox }) => {
  const { ocr } = sandbox.services;
  const phone = await openWallet('android', { flips: ['OCR'], hasClock: true });
  await openOlderScanner(phone);
  const watch = phone.page.getByRole('button', { name: 'Watch' });
  // Must be registered before the refused code is shown, or the toast could appear unnoticed. The
  // click happens inside the page, 200 ms after the toast is presented, which a tap from the test
  // could not time as closely.
  await watch.evaluate((button: HTMLElement) =>
    document.addEventListener('ionToastDidPresent', () => setTimeout(() => button.click(), 200), { once: true }),
  );
  ocr.fail('*', 500); // the wallet then asks once a second

  await phone.camera.hold('A shopping list');
  // Waits for the first request and jumps a second, then does the same for the second and the
  // third. A fourth can only come if the asking goes on, which the last line checks.
  for (const count of [1, 2, 3]) {
    await expect.poll(() => ocr.asked().length).toBeGreaterThanOrEqual(count);
    await phone.page.clock.fastForward(1000);
  }
  await expect.poll(() => ocr.asked().length, { timeout: 10_000 }).toBeGreaterThan(3);
});

describe('The page that recognises a product in a photo', () => {
  journey('opens its passport, to be claimed', async ({ openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    // The service names the product by certificate and passphrase, and the wallet builds the path
    // of the passport from these two.
    sandbox.services['share/zozidlink'].product = { certificateId: id, passphrase };
    const phone = await openWallet('iphone', { owner: newOwner(), flips: ['zozid'] });
    await openOlderScanner(phone);
    await expect.poll(() => phone.camera.isTorchOn()).toBe(true);

    await tap(phone, 'Take the photo');

    await see(phone, 'Slide to claim the NFT');
    // A recognised product opens with `view` at the end, not with `requestOwnership` as after a
    // scanned code.
    await expectPath(phone, `/tab/scan/product-detail/mainnet/${id}/${passphrase}/view`);
    await expectTracks(phone, 0);
    await loaderGone(phone);
    await pressBackKey(phone);
    // Going back must start the camera again, and with it the light.
    await expect.poll(() => phone.camera.isTorchOn()).toBe(true);
  });

  journey('says so when it knows none, and takes the next photo', async ({ openWallet, sandbox }) => {
    const recognition = sandbox.services['share/zozidlink'];
    const phone = await openWallet('android', { flips: ['zozid'] });
    await openOlderScanner(phone);
    // Toasts have to stay in the page, because the loop below counts them all together.
    await keepToasts(phone);
    const toasts = phone.page.locator('ion-toast');

    // None of these may open a passport: a code other than 0 even with complete data, data that is
    // absent or no JSON, a missing passphrase, and an id that would change the path.
    const replies = [
      { returnCode: 1 },
      { returnCode: 0 },
      { returnCode: 0, variable_data: 'no JSON' },
      { returnCode: 0, variable_data: '{"certificateId":"12"}' },
      { returnCode: 0, variable_data: '{"certificateId":"../../setting","passphrase":"a"}' },
      { returnCode: 3, variable_data: '{"certificateId":"12","passphrase":"a"}' },
    ];
    for (const [index, reply] of replies.entries()) {
      recognition.fail('/zerlinLink', () => reply);
      await tap(phone, 'Take the photo');
      // Reply 0 must bring the count to 1 and reply 5 to 6, so each refusal adds exactly one
      // toast.
      await expect.poll(() => toasts.getByText('Authentication failed').count()).toBe(index + 1);
      await loaderGone(phone);
    }
    expect(pathOf(phone)).toBe('/tab/scan-zozid');

    // A numeric id is accepted too. The passphrase has to remain one segment of the path, so its
    // slashes, question mark and semicolon arrive encoded.
    recognition.fail('/zerlinLink', () => ({
      returnCode: 0,
      variable_data: '{"certificateId":12,"passphrase":"a/../b?c;d"}',
    }));
    await tap(phone, 'Take the photo');
    await expectPath(phone, '/tab/scan/product-detail/mainnet/12/a%2F..%2Fb%3Fc%3Bd/view');
  });

  journey('gives up the upload when another page covers it', async ({ openWallet, sandbox }) => {
    const recognition = sandbox.services['share/zozidlink'];
    // The `!` is needed because TypeScript does not see the assignment, which happens as soon as
    // the promise below is constructed.
    let reply!: (value?: unknown) => void;
    recognition.product = { certificateId: 12, passphrase: 'a' };
    // The service holds its answer until the test calls `reply`.
    recognition.fail('/zerlinLink', { late: new Promise((resolve) => (reply = resolve)) });
    const phone = await openWallet('android', { flips: ['zozid'] });
    await openOlderScanner(phone);
    await tap(phone, 'Take the photo');
    await see(phone, 'recognizing your product');
    // The upload must have reached the service before the page is covered, or there would be
    // nothing to give up.
    await expect.poll(() => recognition.asked().length).toBe(1);

    await phone.follow('/faq');
    await loaderGone(phone);
    await expectTracks(phone, 0);
    reply();

    // Gives the late answer time to arrive; only then does it mean something that the path is
    // unchanged and no toast is there.
    await phone.page.waitForLoadState('networkidle');
    expect(pathOf(phone)).toBe('/faq');
    expect(await phone.page.locator('ion-toast').count()).toBe(0);
  });
});

journey('An empty collection leads to the page that the scan tab has', async ({ openWallet }) => {
  const phone = await openWallet('android', { flips: ['zozid'] });
  await tap(phone, 'Scan your first QR Code');
  await expectPath(phone, '/tab/scan-zozid');
});

// The flips decide which of the two pages the scan tab opens; the steps are the same for both.
journey.for([
  ['the older scan page', []],
  ['the page for photos', ['zozid']],
] as const)('A refused camera can be allowed on %s', async ([, flips], { openWallet }) => {
  const phone = await openWallet('iphone', { flips });
  phone.camera.permission = 'refused';
  await openOlderScanner(phone);
  await tap(phone, 'Open settings');

  // Plays the visit to the phone's settings: the app is paused, the permission changes meanwhile,
  // and the resume event is what lets the page try the camera again.
  await phone.send('App', 'pause');
  phone.camera.permission = 'granted';
  await phone.send('App', 'resume');
  await expectTracks(phone, 1);
  await phone.page.getByRole('tab', { name: 'Settings' }).click();
  await expectTracks(phone, 0);
});
