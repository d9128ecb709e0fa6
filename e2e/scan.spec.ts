import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { dapps, press } from './dapps.ts';
import { newOwner, noBackup } from './device-content.ts';
import { journey } from './journey.ts';
import {
  enterPin,
  loaderGone,
  openLink,
  openOlderScanner,
  openScanner,
  openSettings,
  otherPhrase,
  otherWallet,
  pathOf,
  phraseOn,
  pressBackKey,
  see,
  walletOn,
} from './wallet.ts';

const phones = ['android', 'iphone'] as const;
const scanPage = '/tab/scan-full-page';
const permissionAlert = 'needs access to your camera';

const button = ({ page }: Phone, name: string) => page.getByRole('button', { name, exact: true });
const expectPath = (phone: Phone, path: string) => expect.poll(() => pathOf(phone)).toBe(path);
const expectTracks = ({ camera }: Phone, count: number) => expect.poll(() => camera.liveTracks()).toBe(count);

const eventsNamed = ({ services }: Sandbox, name: string) =>
  services.analytics.events.filter((event) => event.event_type === name);

/** A new certificate's link, and the path of its passport in a tab. */
async function mint(sandbox: Sandbox, tab = 'scan'): Promise<{ link: string; path: string }> {
  const { id, passphrase, link } = await (await sandbox.brand('mainnet')).mint();
  return { link, path: `/tab/${tab}/product-detail/mainnet/${id}/${passphrase}/requestOwnership` };
}

/** Proves that the camera works: a new code opens its passport, and the scan tab stays lit. */
async function expectToScan(phone: Phone, sandbox: Sandbox): Promise<void> {
  const { link, path } = await mint(sandbox);
  await phone.camera.hold(link);
  await expectPath(phone, path);
  // The tour may hide the tab bar.
  await phone.page.locator('#tab-button-scan-full-page.tab-selected').waitFor({ state: 'attached' });
}

async function startScanning(phone: Phone): Promise<void> {
  await openScanner(phone);
  await see(phone, 'Hold the code inside the frame');
}

/** Taps "Close" and then a tab, before the page can react to the first tap. */
const closeAndTap = ({ page }: Phone, tab: string): Promise<void> =>
  page.evaluate((tab) => {
    for (const button of ['.close', tab]) document.querySelector<HTMLElement>(button)!.click();
  }, `#tab-button-${tab}`);

async function closeScanner(phone: Phone): Promise<void> {
  await button(phone, 'Close').click();
  await phone.page.locator('app-scanner').waitFor({ state: 'hidden' });
}

describe('The camera', () => {
  journey('stops however the page is left, and works again after back', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');

    for (const leave of [() => button(phone, 'Close').click(), () => pressBackKey(phone)]) {
      await startScanning(phone);
      await expectTracks(phone, 1);
      await leave();
      await expectPath(phone, '/tab/brand-list');
      await expectTracks(phone, 0);
    }

    await startScanning(phone);
    await phone.follow('/face-id'); // a page outside the tabs
    await expectTracks(phone, 0);
    await phone.page.goBack();
    await expectToScan(phone, sandbox);
    await expectTracks(phone, 0);
    expect(phone.errors).toEqual([]);
  });

  journey('works after a back that comes while the page is still sliding out', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone', { path: '/assets/icon/favicon.svg' });
    await phone.page.goto(new URL(phone.page.url()).origin); // with page transitions
    await startScanning(phone);

    await phone.follow('/face-id');
    await phone.page.waitForSelector('app-face-id', { state: 'attached' });
    await phone.page.evaluate(() => history.back());

    await expect.poll(() => phone.camera.requests).toBeGreaterThan(1);
    await expectToScan(phone, sandbox);
    await expectTracks(phone, 0);
  });

  journey('obeys a tap on a tab right after a tap on "Close"', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');

    await startScanning(phone);
    await closeAndTap(phone, 'setting');
    await expectPath(phone, '/tab/setting');
    await startScanning(phone);
    await closeAndTap(phone, 'scan-full-page');
    await expectToScan(phone, sandbox);
  });

  journey.for([
    ['the page is left', closeScanner],
    ['the app goes to the background', (phone: Phone) => phone.send('App', 'pause')],
  ] as const)('does not stay on if %s while it starts', async ([, leave], { openWallet }) => {
    const phone = await openWallet('android');
    phone.camera.opensWideAngle = true;
    let finishStart!: (value?: unknown) => void;
    phone.camera.warmUp = new Promise((resolve) => (finishStart = resolve));
    await openScanner(phone);
    await see(phone, 'Starting the camera');
    await expect.poll(() => phone.camera.requests).toBe(1);

    await leave(phone);
    finishStart();

    await expect.poll(() => phone.camera.endedTracks()).toBe(1);
    await expectTracks(phone, 0);
    expect(phone.camera.requests).toBe(1); // nor does the main camera start after the wide-angle one
  });

  journey.for(phones)('stops in the background and works after resume: %s', async (device, { openWallet, sandbox }) => {
    const phone = await openWallet(device);
    await startScanning(phone);

    await phone.send('App', 'pause');
    await expectTracks(phone, 0);
    await phone.send('App', 'resume');
    await expectToScan(phone, sandbox);

    await phone.send('App', 'pause');
    await phone.send('App', 'resume');
    await expectTracks(phone, 0);
    expect(phone.camera.requests).toBe(2); // a resume on the passport starts none
  });

  journey.for(phones)('works right after the permission is given: %s', async (device, { openWallet, sandbox }) => {
    const phone = await openWallet(device);
    let answer!: (permission: 'granted') => void;
    phone.camera.permission = new Promise((resolve) => (answer = resolve));
    await openScanner(phone);
    await expect.poll(() => phone.camera.requests).toBe(1);

    answer('granted');

    await expectToScan(phone, sandbox);
    await expectTracks(phone, 0);
  });

  journey('can focus on a code, though Android gives its wide-angle lens first', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    phone.camera.opensWideAngle = true;
    await startScanning(phone);

    await phone.send('App', 'pause');
    await phone.send('App', 'resume');
    await expectToScan(phone, sandbox);
    await expectTracks(phone, 0);
    expect(phone.camera.requests).toBe(3); // after the resume, the right one is known
  });

  journey('refused on Android: explains once, then leads to the settings', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    const expectPrompts = async (count: number): Promise<void> => {
      await expect.poll(() => eventsNamed(sandbox, 'onResume').length).toBe(count); // each prompt resumes the app
      expect(phone.camera.requests).toBe(count);
    };
    phone.camera.permission = 'refused';
    await see(phone, 'nothing in your wallet');
    await openScanner(phone);
    await see(phone, permissionAlert);
    await expectPrompts(1);

    await button(phone, 'OK').click();
    await expectPrompts(2);
    await button(phone, 'Open settings').click();
    await expect
      .poll(() => phone.calls.map(({ plugin, method }) => `${plugin}.${method}`))
      .toContain('PhoneSettings.openApp');

    await phone.send('App', 'pause');
    phone.camera.permission = 'granted';
    await phone.send('App', 'resume');
    await expectToScan(phone, sandbox);
  });

  journey('refused on an iPhone: leads to the settings', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    phone.camera.permission = 'refused';
    await openScanner(phone);
    await button(phone, 'Open settings').click();
    await expect.poll(() => phone.calls.map(({ options }) => options)).toContainEqual({ url: 'app-settings:' });
  });

  journey('refused on Android: "Cancel" and the back key lead to the collection', async ({ openWallet }) => {
    const phone = await openWallet('android');
    phone.camera.permission = 'refused';

    for (const cancel of [() => button(phone, 'Cancel').click(), () => pressBackKey(phone)]) {
      await openScanner(phone);
      await see(phone, permissionAlert);
      await cancel();
      await expectPath(phone, '/tab/brand-list');
    }
  });

  journey('says when it is missing, busy or unable to read, and recovers', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone');
    phone.camera.hardware = 'missing';
    await openScanner(phone);
    await see(phone, 'No camera found');

    phone.camera.hardware = 'busy';
    await button(phone, 'Close').click();
    await openScanner(phone);
    await see(phone, 'The camera did not start');

    phone.camera.hardware = 'working';
    await phone.page.route('**/*.wasm', (route) => route.abort());
    await button(phone, 'Try again').click();
    await expect.poll(() => phone.camera.endedTracks()).toBe(1);

    await phone.page.unroute('**/*.wasm');
    await button(phone, 'Try again').click();
    await expectToScan(phone, sandbox);
  });

  journey('keeps its help and "Try again" free on an iPhone held sideways', async ({ openWallet }) => {
    const phone = await openWallet('iphone');
    phone.camera.hardware = 'busy';
    await openScanner(phone);
    await phone.page.setViewportSize({ width: 568, height: 320 });
    await see(phone, 'The camera did not start');

    phone.camera.hardware = 'working';
    await button(phone, 'Try again').click();
    await phone.page.setViewportSize({ width: 667, height: 375 });
    await phone.page.getByText('Hold the code inside the frame').click({ trial: true }); // fails if something covers it
  });

  journey('has a torch button only with a torch, and the button tells the truth', async ({ openWallet }) => {
    const phone = await openWallet('android');
    const light = (pressed: boolean) => phone.page.getByRole('button', { name: 'Light', pressed });
    await startScanning(phone);

    for (const isOn of [true, false, true]) {
      await light(!isOn).click();
      await light(isOn).waitFor();
      expect(await phone.camera.isTorchOn()).toBe(isOn);
    }
    await phone.send('App', 'pause');
    await phone.send('App', 'resume');
    await light(false).waitFor();
    expect(await phone.camera.isTorchOn()).toBe(false);

    phone.camera.hasTorch = false;
    await closeScanner(phone);
    await startScanning(phone);
    expect(await button(phone, 'Light').count()).toBe(0);
  });
});

describe('A small code', () => {
  journey.for(['off', 'on'])(
    'is read by an iPhone, which can focus only from afar: with the light %s',
    async (light, { openWallet, sandbox }) => {
      const { link, path } = await mint(sandbox);
      const phone = await openWallet('iphone');
      await startScanning(phone);
      if (light === 'on') await button(phone, 'Light').click();
      await phone.camera.holdSmall(link);
      await expectPath(phone, path);
    },
  );

  journey('does not change the picture of other phones', async ({ openWallet, sandbox }) => {
    const old = await openWallet('iphone');
    old.camera.hasZoom = false;
    for (const phone of [old, await openWallet('android')]) {
      await startScanning(phone);
      expect(await phone.camera.zoom()).toBe(1);
      await expectToScan(phone, sandbox);
    }
  });
});

journey('Of two codes on a label, the one inside the frame is read', async ({ openWallet, sandbox }) => {
  const { link, path } = await mint(sandbox);
  const phone = await openWallet('android');
  await phone.camera.holdLabel('https://shop.localhost', link);
  await openScanner(phone);
  await expectPath(phone, path);
});

journey('The frame is in the middle of the picture, where an iPhone reads codes, too', async ({ openWallet }) => {
  const phone = await openWallet('iphone');
  await startScanning(phone);
  await button(phone, 'NFC').waitFor(); // below the picture
  const middleOf = async (selector: string): Promise<number> => {
    const { y, height } = (await phone.page.locator(selector).boundingBox())!;
    return y + height / 2;
  };
  expect(await middleOf('app-qr-code-overlay')).toBeCloseTo(await middleOf('video'), 0);
});

describe('A code that stays in view', () => {
  journey('opens its passport once, and again only when the user wants it', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { owner: newOwner() });
    const { link, path } = await mint(sandbox);
    const comeBack = async (): Promise<void> => {
      await expectPath(phone, path);
      await expectTracks(phone, 0);
      await loaderGone(phone); // it blocks the back key
      await pressBackKey(phone);
      await button(phone, 'Scan this code again').waitFor();
      await expectPath(phone, scanPage);
    };
    await phone.camera.hold(link);
    await openScanner(phone);
    await comeBack();

    await button(phone, 'Scan this code again').click();
    await expectPath(phone, path);
    await loaderGone(phone);
    await phone.follow('/faq');
    await see(phone, 'Question 1');
    await pressBackKey(phone);
    await comeBack();

    await phone.camera.lookAway();
    await see(phone, 'Hold the code inside the frame');
    await phone.camera.hold(link);
    await comeBack();

    await closeAndTap(phone, 'scan-full-page');
    await comeBack();
    await button(phone, 'Close').click();
    await openScanner(phone);
    await expectPath(phone, path);
    await loaderGone(phone);
    await openSettings(phone);
    await see(phone, 'Security');
    await openScanner(phone);
    await comeBack();
    await expect.poll(() => eventsNamed(sandbox, 'scanned').length).toBe(6);
  });

  journey.for<[string, string[]?]>([['the full screen'], ['the older page', ['walletConnect', 'walletConnectV2']]])(
    'says nothing more once its app was refused, and the next code is read: %s',
    async ([, flips], { openWallet, sandbox, server }) => {
      const phone = await openWallet('android', { flips });
      const { uri, session } = await dapps.today(server.url);
      session.catch(() => undefined);
      await phone.camera.hold(uri);
      await openOlderScanner(phone);
      await see(phone, 'Session proposal');
      await press(phone, 'Reject');
      await phone.page.locator('ion-modal').waitFor({ state: 'detached' });

      for (let returns = 0; returns < 2; returns++) {
        await openOlderScanner(phone);
        await button(phone, 'Scan this code again').waitFor();
        await phone.follow('/tab/brand-list');
        await expectTracks(phone, 0);
      }
      await openOlderScanner(phone);
      const { link, path } = await mint(sandbox);
      await phone.camera.hold(link);
      await expectPath(phone, path);
    },
  );

  journey('is refused once if it is bad, and the next code is read', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone');
    const logged: string[] = [];
    phone.page.on('console', (message) => logged.push(message.text()));
    await phone.camera.hold('A shopping list');
    await openScanner(phone);

    await see(phone, 'This is not an Zerlin QR Code');
    await button(phone, 'Scan this code again').waitFor();
    await expectToScan(phone, sandbox);

    expect(logged.filter((line) => line.startsWith('HandleCertificateLinkError'))).toHaveLength(1);
  });

  journey('does not stop the scanner if it is a link to the scan page', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    await phone.camera.hold(`https://brand.localhost${scanPage}?campaign=1`);
    await openScanner(phone);

    await button(phone, 'Scan this code again').waitFor();
    await expectToScan(phone, sandbox);
  });

  journey('does not end the link that the user has tapped', async ({ openWallet, sandbox }) => {
    const { redirects } = sandbox.services;
    const [tapped, inView] = [await mint(sandbox), await mint(sandbox)];
    const phone = await openWallet('android');
    await openScanner(phone);
    await see(phone, 'Hold the code inside the frame');
    redirects.fail('*', { late: 3000 });

    await openLink(phone, redirects.linkTo(tapped.link));
    await phone.page.locator('app-loader .shown').waitFor();
    await phone.camera.hold(inView.link);

    await expectPath(phone, tapped.path.replace('/scan/', '/brand-list/'));
  });
});

journey(
  'A scanned phrase replaces the wallet only after PIN, question and warning',
  async ({ openWallet, sandbox }) => {
    const owner = newOwner('4711');
    await (await sandbox.brand('mainnet')).mint({ owner: owner.address });
    const phone = await openWallet('android', { ...noBackup, owner, path: '/tab/setting' });
    const declineThenRescan = async (decline: Promise<void>): Promise<void> => {
      await decline;
      await phone.page.locator('app-auth').waitFor({ state: 'detached' }); // it has a "Close", too
      await closeScanner(phone);
      await openScanner(phone);
      await button(phone, 'Scan this code again').click();
      expect(phraseOn(phone)).toBe(owner.phrase);
    };
    await phone.camera.hold(otherPhrase);
    await openScanner(phone);

    await declineThenRescan(phone.page.locator('app-auth').getByRole('button', { name: 'Close' }).click());
    await enterPin(phone);
    await see(phone, 'This will erase your current wallet');
    await see(phone, 'Whoever made this code can take everything');
    await declineThenRescan(pressBackKey(phone));
    await button(phone, 'Continue').click();
    await button(phone, 'I know what I am doing').waitFor();
    await declineThenRescan(phone.page.locator('.alert-button-role-cancel').click());
    await button(phone, 'Continue').click();
    await button(phone, 'I know what I am doing').waitFor();
    await phone.sleep(60); // perhaps in other hands
    await enterPin(phone);
    await button(phone, 'Continue').click();
    expect(phraseOn(phone)).toBe(owner.phrase);
    await button(phone, 'I know what I am doing').click();

    await expect.poll(() => walletOn(phone)).toBe(otherWallet);
    await expectPath(phone, '/tab/brand-list');
    await expectTracks(phone, 0);
  },
);

journey('A phrase that can’t be saved is reported, and the page scans on', async ({ openWallet, sandbox }) => {
  const owner = newOwner('4711');
  const phone = await openWallet('iphone', { owner });
  await phone.camera.hold(otherPhrase);
  await openScanner(phone);
  await enterPin(phone);
  phone.plugins['SecureStorage']!['internalSetItem'] = () => {
    throw new Error('The disk is full');
  };

  await button(phone, 'Continue').click();
  await see(phone, 'Please try again later');
  await phone.camera.hold((await mint(sandbox)).link); // seen in passing, while the user reads the alert
  await phone.page.waitForTimeout(1000);
  await phone.camera.lookAway();
  await phone.page.waitForTimeout(1000); // the last frame with the code may still be read
  await button(phone, 'OK').click();

  await expectToScan(phone, sandbox);
  expect(await walletOn(phone)).toBe(owner.address);
});

describe('An NFC tag', () => {
  journey('opens its passport from any page of an Android, also after bad tags', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    const { link, path } = await mint(sandbox, 'brand-list');
    await walletOn(phone);

    for (const records of [null, [], [{}], [{ payload: [] }], [{ payload: 7 }]]) await phone.tapTag(records);
    await phone.tapTag([{ payload: [200, 0xff, 0xfe] }]);
    await see(phone, 'This is not an Zerlin QR Code');
    await phone.tapTag(`${link}\n`);

    await expectPath(phone, path);
    expect(phone.errors.filter((error) => !error.includes('404'))).toEqual([]); // no partner knows the bad link
  });

  journey('gives its site no login over the PIN page, but after a PIN of its own', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android', { owner: newOwner('4711'), path: '/home-backup' });
    const { link, path } = await mint(sandbox, 'brand-list');
    const { redirects } = sandbox.services;
    const [short, other] = [redirects.linkTo(link), redirects.linkTo(link)];
    const pinPage = (text: string) => phone.page.locator('app-auth').getByRole('status').getByText(text);

    await pinPage('Pin Code').waitFor();
    for (const tag of [other, short]) await phone.tapTag(tag);
    await pressBackKey(phone);
    await pinPage('Open the link on the scanned tag').waitFor();
    expect(redirects.asked()).toEqual([]);

    await enterPin(phone);
    await expectPath(phone, path);
    expect(redirects.asked()).toHaveLength(1);
  });

  journey('is read on an Android whose NFC is switched on after the start', async ({ openWallet, sandbox }) => {
    const { link, path } = await mint(sandbox, 'brand-list');
    const phone = await openWallet('android', { path: '/assets/icon/favicon.svg' });
    phone.nfc.status = 'NFC_DISABLED';
    await phone.page.goto(new URL('/', phone.page.url()).href);
    await startScanning(phone);

    phone.nfc.status = 'NFC_OK';
    await phone.send('CapacitorNfc', 'nfcStateChange', { status: 'NFC_OK', enabled: true });
    await phone.tapTag(link);

    await expectPath(phone, path);
    await expectTracks(phone, 0);
  });

  journey('is read on an iPhone in the sheet that "NFC" opens', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('iphone');
    const { link, path } = await mint(sandbox, 'brand-list');
    await startScanning(phone);
    expect(phone.nfc.isScanning).toBe(false);

    await button(phone, 'NFC').click();
    await see(phone, 'Hold the top of your iPhone');
    await button(phone, 'QR code').click();
    await see(phone, 'Hold the code inside the frame');
    await expectTracks(phone, 1);
    await button(phone, 'NFC').click();
    for (const foreign of [[{ payload: [] }], 'https://shop.localhost/menu']) {
      await phone.tapTag(foreign);
      await expect.poll(() => phone.nfc.isScanning).toBe(false);
      await phone.page.evaluate(() => new Promise(requestAnimationFrame)); // the sheet's end leaves the text as it is
      await phone.page.locator('app-nfc').getByText('There is no NFT on this tag').waitFor();
      await button(phone, 'Try again').click();
      await see(phone, 'Hold the top of your iPhone');
    }
    await phone.tapTag(null); // taken away too soon
    await button(phone, 'Try again').click();
    await phone.tapTag(link);

    await expectPath(phone, path);
    await expectTracks(phone, 0);
    expect(phone.nfc.isScanning).toBe(false);
  });
});

journey('In a browser the scanner reads the test certificate, without a camera', async ({ openWallet }) => {
  const phone = await openWallet('browser');
  await openScanner(phone);

  await expectPath(phone, '/tab/scan/product-detail/testnet/15280342/m7pw4cz9hbje/requestOwnership');
});
