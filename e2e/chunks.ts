import type { Phone } from '@zerlin/sandbox/phone';
import type { Route } from 'playwright-core';

/** A text that only the chunk of the passport page holds. */
export const passportCode = 'deeplinkFront_Start';
/** A text that only the chunk of the legacy passport holds. */
export const legacyPassportCode = 'app-not-exist-toast';
/** A text that only the chunk of the carousel library holds. */
export const carouselCode = 'swiper-backface-hidden';

/** Fails each download of a chunk whose code holds `text`, until `heal` is called. */
export async function cutOffCode(phone: Phone, text: string) {
  let isCutOff = true;
  const network = { failures: 0, heal: () => void (isCutOff = false) };
  await interceptCode(phone, text, (route) => {
    if (!isCutOff) return route.continue();
    network.failures++;
    return route.abort();
  });
  return network;
}

/** Holds back a chunk whose code holds `text`, until the returned function is called. */
export async function holdCode(phone: Phone, text: string): Promise<() => void> {
  let release!: () => void;
  const released = new Promise<void>((resolve) => (release = resolve));
  await interceptCode(phone, text, (route) => released.then(() => route.continue()));
  return release;
}

async function interceptCode({ page }: Phone, text: string, answer: (route: Route) => Promise<void>): Promise<void> {
  await page.route('**/chunk-*.js', async (route) => {
    const url = new URL(route.request().url());
    url.hostname = 'localhost'; // only the browser resolves the names under it
    const code = await fetch(url).then((reply) => reply.text());
    await (code.includes(text) ? answer(route) : route.continue());
  });
}
