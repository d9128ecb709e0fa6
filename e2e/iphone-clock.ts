import type { Phone } from '@zerlin/sandbox/phone';
import { expect } from 'vitest';

const notch = 47;

/** Gives the phone a notch, beside which an iPhone shows its clock. */
export async function addNotch({ page }: Phone): Promise<void> {
  const screen = await page.context().newCDPSession(page);
  await screen.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: notch } });
}

/** Of 4 pixels that lie at this height of the screen. */
async function brightnessAt({ page }: Phone, y: number): Promise<number> {
  const strip = await page.screenshot({ clip: { x: 0, y, width: 390, height: 4 } });
  return page.evaluate(async (png) => {
    const bytes = Uint8Array.from(atob(png), (letter) => letter.charCodeAt(0));
    const canvas = new OffscreenCanvas(1, 1).getContext('2d')!;
    canvas.drawImage(await createImageBitmap(new Blob([bytes])), 0, 0, 1, 1);
    return canvas.getImageData(0, 0, 1, 1).data[1]!;
  }, strip.toString('base64'));
}

/** Waits until an iPhone's clock can be read on what is behind it. */
export async function seeClock(phone: Phone, place: 'on dark' | 'on light'): Promise<void> {
  const look = async () => {
    const { options } = phone.calls.findLast(({ method }) => method === 'setStyle')!;
    return [(await brightnessAt(phone, 0)) < 110 ? 'on dark' : 'on light', (options as { style: string }).style];
  };
  await expect.poll(look).toEqual([place, place === 'on dark' ? 'DARK' : 'LIGHT']);
}

/** Like `seeClock`, and no bar of another colour sets the clock apart from the page. The phone has a notch. */
export async function seeClockOnPage(phone: Phone, place: 'on dark' | 'on light'): Promise<void> {
  await seeClock(phone, place);
  const edge = async () => Math.abs((await brightnessAt(phone, notch - 5)) - (await brightnessAt(phone, notch + 1)));
  await expect.poll(edge).toBeLessThan(16);
}
