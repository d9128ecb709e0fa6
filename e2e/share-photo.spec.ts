import { stat } from 'node:fs/promises';
import type { Sandbox } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import { describe, expect } from 'vitest';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import { openLink, pressBackKey, see, tap } from './wallet.ts';

/** The brand's frame, as the passport hands it over. */
const frameIn = (sandbox: Sandbox): string => `${sandbox.url}/sandbox/media/share-overlay.svg`;

const openFrame = (phone: Phone, frame: string): Promise<void> =>
  phone.follow(`/share-photo?overlayImg=${encodeURIComponent(frame)}`);

/** The largest difference in colour between the same spots of two pictures, from 0 to 255. */
async function difference({ page }: Phone, pictures: [string, string]): Promise<{ largest: number; size: number[] }> {
  return page.evaluate(async (pictures) => {
    const images = pictures.map((png) => Object.assign(new Image(), { src: `data:image/png;base64,${png}` }));
    await Promise.all(images.map((image) => image.decode()));
    const [one, other] = images.map((image) => {
      const pen = new OffscreenCanvas(390, 390).getContext('2d')!;
      pen.filter = 'blur(8px)'; // the edges differ by half a pixel
      pen.drawImage(image, 0, 0, 390, 390);
      return pen.getImageData(20, 20, 350, 350).data;
    });
    const largest = one!.reduce((most, value, index) => Math.max(most, Math.abs(value - other![index]!)), 0);
    return { largest, size: [images[1]!.width, images[1]!.height] };
  }, pictures);
}

const sharedFile = 'file:///CACHE/photo.png';

/** Takes a photo and shares it. Returns how it differs from what the window showed before. */
async function takeAndShare(phone: Phone): ReturnType<typeof difference> {
  const { memory, page } = phone;
  const window = page.locator('app-share-photo .window');
  const shutter = page.getByRole('button', { name: 'Take the photo', disabled: false });
  await shutter.waitFor();
  await page.waitForFunction(() => document.querySelector('video')!.currentTime > 0.2); // the first frames are empty
  const seen = (await window.screenshot()).toString('base64');
  memory.files.clear();
  await shutter.click();
  await tap(phone, 'Share');
  await expect.poll(() => memory.files.has(sharedFile)).toBe(true);
  const shared = (): unknown => phone.calls.findLast(({ method }) => method === 'share')?.options;
  await expect.poll(shared).toEqual({ title: 'zerlin-wallet', files: [sharedFile] });
  return difference(phone, [seen, memory.files.get(sharedFile)!]);
}

journey('The shared picture is what the owner saw in the window, frame and all', async ({ openWallet, sandbox }) => {
  const owner = newOwner();
  const { mint, products } = await sandbox.brand('mainnet', 'labelled');
  const { link } = await mint({ owner: owner.address, content: products.photographedWatch });
  const phone = await openWallet('iphone', { owner });
  const { camera } = phone;
  await openLink(phone, link);
  await camera.hold('A watch on a wrist');
  await tap(phone, 'Share');

  for (const facing of ['user', 'environment']) {
    await expect.poll(() => camera.facing()).toBe(facing);
    expect(await camera.zoom()).toBe(1);
    const { largest, size } = await takeAndShare(phone);
    expect(size).toEqual([1170, 1170]);
    expect(largest).toBeLessThan(20);
    await tap(phone, 'Take another photo');
    await tap(phone, 'Switch camera');
  }

  await expect.poll(() => camera.facing()).toBe('user'); // no camera is live during the switch
  await phone.send('App', 'pause');
  await expect.poll(() => camera.liveTracks()).toBe(0);
  await phone.send('App', 'resume');
  await expect.poll(() => camera.liveTracks()).toBe(1);
  await tap(phone, 'Back');
  await expect.poll(() => camera.liveTracks()).toBe(0);
  await see(phone, 'Nocturne');
});

journey('Another page that covers the photo stops the camera', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android');
  await openFrame(phone, frameIn(sandbox));
  await expect.poll(() => phone.camera.liveTracks()).toBe(1);

  await phone.follow('/faq');
  await expect.poll(() => phone.camera.liveTracks()).toBe(0);

  await pressBackKey(phone);
  await expect.poll(() => phone.camera.liveTracks()).toBe(1);
});

describe('A frame that', () => {
  journey.for([
    ['is not named', ''],
    ['is a script', 'javascript:alert(1)'],
    ['is in the link itself', 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>'],
    ['is missing', '/sandbox/media/none.svg'],
    ['is no picture', '/sandbox/media/transparency.json'],
    ['may not be read by other sites', '/sandbox/media/share-overlay.svg?private'],
    ['never arrives', '/sandbox/media/share-overlay.svg?silent'],
  ] as const)('%s ends in a message, without a camera', async ([, frame], { openWallet, sandbox }) => {
    const phone = await openWallet('android', { hasClock: true });
    const { page } = phone;
    await page.route('**/*?private', (route) => route.fulfill({ contentType: 'image/svg+xml', body: '<svg/>' }));
    await page.route('**/*?silent', () => undefined);
    await see(phone, 'nothing in your wallet');

    await openFrame(phone, frame.startsWith('/') ? sandbox.url + frame : frame);
    await page.locator('app-share-photo').waitFor();
    if (frame.endsWith('silent')) await page.clock.fastForward(30_000);

    await see(phone, 'The frame for your photo could not be loaded');
    await expect.poll(() => phone.camera.liveTracks()).toBe(0);
    expect(await page.getByRole('button', { name: 'Take the photo' }).isDisabled()).toBe(true);
    await tap(phone, 'Back');
    await see(phone, 'nothing in your wallet');
  });

  journey('could not be loaded is there after another try', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    sandbox.services.media.fail('/:file', 500);
    await openFrame(phone, frameIn(sandbox));
    await see(phone, 'The frame for your photo could not be loaded');

    sandbox.services.media.heal();
    await tap(phone, 'Try again');
    await phone.page.getByRole('button', { name: 'Take the photo', disabled: false }).waitFor();
  });
});

journey('A photo that the phone can’t store is not said to be shared', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('android', {
    plugins: {
      Filesystem: {
        writeFile: () => {
          throw new Error('No space left');
        },
      },
    },
  });
  await openFrame(phone, frameIn(sandbox));
  await tap(phone, 'Take the photo');
  await tap(phone, 'Share');
  await see(phone, 'An error occured');
});

journey('In a browser, the photo of the stored picture is downloaded', async ({ openWallet, sandbox }) => {
  const phone = await openWallet('browser');
  await openFrame(phone, frameIn(sandbox));
  await tap(phone, 'Take the photo');
  const [download] = await Promise.all([phone.page.waitForEvent('download'), tap(phone, 'Share')]);

  expect(download.suggestedFilename()).toBe('photo.png');
  expect((await stat(await download.path())).size).toBeGreaterThan(10_000);
});
