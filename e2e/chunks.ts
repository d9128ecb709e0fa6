import type { Phone } from '@zerlin/sandbox/phone';
import type { Browser, Route } from 'playwright-core';

/** A text that only the chunk of the passport page holds. */
export const passportCode = 'deeplinkFront_Start';
/** A text that only the chunk of the legacy passport holds. */
export const legacyPassportCode = 'app-not-exist-toast';
/** A text that only the chunk of the carousel library holds. */
export const carouselCode = 'swiper-backface-hidden';
/** A text that only the chunk of the analytics client holds. */
export const analyticsCode = 'Amplitude Logger';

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

/**
 * Skips a journey that loads missing code at a second try, if the browser never asks again while the page is open.
 * Older ones don't. The app brings its code along, and the web edition offers to load the page anew.
 */
export async function needSecondTry(browser: Browser, skip: (note: string) => void): Promise<void> {
  const page = await browser.newPage();
  const url = 'http://localhost/code.js';
  const load = () => page.evaluate(`import('${url}').then(() => true, () => false)`);
  await page.route(url, (route) => route.abort());
  await load();
  const headers = { 'access-control-allow-origin': '*', 'content-type': 'text/javascript' };
  await page.route(url, (route) => route.fulfill({ headers, body: '' }));
  const asksAgain = await load();
  await page.close();
  if (!asksAgain) skip('This browser never asks again for code that did not arrive.');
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
