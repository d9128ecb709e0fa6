import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';

interface Picture {
  /** Milliseconds since the film's start. */
  time: number;
  /** A JPEG in base64. */
  jpeg: string;
}

/** Milliseconds between two pictures. */
const interval = 50;

const picturesPerSheet = 50;

/**
 * Films a page until the returned function is called. The folder then holds a picture of each 50 ms in which something
 * changed, named after its milliseconds, and sheets with fifty of them each. The sheets leave out small changes, such
 * as those of a spinner.
 *
 *     const stop = await film(phone.page, 'e2e/failures/claim');
 *     await slideToClaim(phone.page);
 *     await stop();
 */
export async function film(page: Page, folder: string): Promise<() => Promise<void>> {
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  const frames: Picture[] = [];
  const startedAt = Date.now();
  const devTools = await page.context().newCDPSession(page);
  devTools.on('Page.screencastFrame', ({ data, metadata, sessionId }) => {
    frames.push({ time: metadata.timestamp! * 1000 - startedAt, jpeg: data });
    devTools.send('Page.screencastFrameAck', { sessionId }).catch(() => undefined); // the page may have closed
  });
  await devTools.send('Page.startScreencast', { format: 'jpeg', quality: 80 });

  return async () => {
    await devTools.detach();
    frames.sort((a, b) => a.time - b.time); // they can arrive in another order
    const pictures = new Map(frames.map(({ time, jpeg }) => [Math.max(0, Math.floor(time / interval)), jpeg]));
    const film = [...pictures].map(([index, jpeg]) => ({ time: index * interval, jpeg }));
    for (const { time, jpeg } of film) {
      await writeFile(join(folder, `${String(time).padStart(6, '0')}.jpg`), jpeg, 'base64');
    }
    const table = await page
      .context()
      .browser()!
      .newPage({ viewport: { width: 1600, height: 100 } });
    const shown = await table.evaluate(leaveOutSmallChanges, film);
    for (let first = 0; first < shown.length; first += picturesPerSheet) {
      await table.setContent(sheetOf(shown.slice(first, first + picturesPerSheet)));
      await table.screenshot({ path: join(folder, `sheet-${first / picturesPerSheet + 1}.png`), fullPage: true });
    }
    await table.context().close();
  };
}

const sheetOf = (pictures: readonly Picture[]): string => `
  <style>
    body { display: grid; grid-template-columns: repeat(10, 1fr); gap: 8px; margin: 8px; font: 14px sans-serif }
    figure { margin: 0 }
    img { display: block; width: 100%; outline: 1px solid silver }
  </style>
  ${pictures.map(({ time, jpeg }) => `<figure><img src="data:image/jpeg;base64,${jpeg}">${time} ms</figure>`).join('')}`;

/** Runs inside a page: keeps the pictures of which one pixel in 200 differs from the last kept one. */
async function leaveOutSmallChanges(pictures: Picture[]): Promise<Picture[]> {
  const [width, height] = [100, 200];
  const canvas = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  const kept: Picture[] = [];
  let last = new Uint8ClampedArray();
  for (const picture of pictures) {
    const image = new Image();
    image.src = `data:image/jpeg;base64,${picture.jpeg}`;
    await image.decode();
    canvas.drawImage(image, 0, 0, width, height);
    const { data } = canvas.getImageData(0, 0, width, height);
    const changes = data.filter((value, index) => Math.abs(value - (last[index] ?? -100)) > 8).length;
    if (changes < data.length / 200) continue;
    kept.push(picture);
    last = data;
  }
  return kept;
}
