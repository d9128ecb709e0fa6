import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';

const notch = 47;

/** Lets the page lie under the phone's clock and, on Android, under Back, Home and Recents. */
export async function layUnderBars({ page }: Phone, { bottom = 0 } = {}): Promise<void> {
  const screen = await page.context().newCDPSession(page);
  await screen.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: notch, bottom } });
}

/** The average brightness of a strip of the screen that is 4 pixels high. */
async function brightnessAt({ page }: Phone, y: number): Promise<number> {
  const strip = await page.screenshot({ clip: { x: 0, y, width: 390, height: 4 } });
  return page.evaluate(async (png) => {
    const bytes = Uint8Array.from(atob(png), (letter) => letter.charCodeAt(0));
    const canvas = new OffscreenCanvas(1, 1).getContext('2d')!;
    canvas.drawImage(await createImageBitmap(new Blob([bytes])), 0, 0, 1, 1);
    return canvas.getImageData(0, 0, 1, 1).data[1]!;
  }, strip.toString('base64'));
}

type Place = 'on dark' | 'on light';

async function seeBar(phone: Phone, bar: 'StatusBar' | 'NavigationBar', y: number, place: Place): Promise<void> {
  const look = async () => [(await brightnessAt(phone, y)) < 110 ? 'on dark' : 'on light', phone.bars.styles[bar]];
  await expect.poll(look).toEqual([place, place === 'on dark' ? 'DARK' : 'LIGHT']);
}

/** Waits until the phone's clock can be read on what is behind it. */
export const seeClock = (phone: Phone, place: Place): Promise<void> => seeBar(phone, 'StatusBar', 0, place);

/** Like `seeClock`, for Android's Back, Home and Recents. */
export const seeKeys = (phone: Phone, place: Place): Promise<void> => seeBar(phone, 'NavigationBar', 840, place);

/** Like `seeClock`, and no bar of another colour sets the clock apart from the page. The phone has a notch. */
export async function seeClockOnPage(phone: Phone, place: Place): Promise<void> {
  await seeClock(phone, place);
  const edge = async () => Math.abs((await brightnessAt(phone, notch - 5)) - (await brightnessAt(phone, notch + 1)));
  await expect.poll(edge).toBeLessThan(16);
}
