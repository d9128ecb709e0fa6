import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import type { LookName } from './looks.ts';
import { orFail, watchFor, type Sight } from './sight.ts';

/**
 * Budgets in gzipped bytes. If you raise one, give the reason here. `loading` has room for an update of Angular or Ionic,
 * since the app's files lie on the phone.
 */
export const firstScreenLimits = { loading: 300_000, read: 440_000, passport: 500_000 };

const tabBar: Sight = { selector: 'ion-tab-button', text: 'Settings' };
const collection = {
  loading: [tabBar, { selector: 'app-product [role="progressbar"]' }],
  read: [tabBar, { selector: 'app-product ion-content', text: 'nothing in your wallet' }],
};

/** The sample watch in the web edition: its picture, its name, its mark if it is on the first screen, and the way to get it. */
const wayToGetIt: Sight = { selector: 'lib-call-to-action ion-button', text: 'Get ownership' };
const passports: Record<LookName, Sight[]> = {
  legacy: [
    { selector: 'lib-media-viewer img' },
    { selector: 'lib-product-heading h1', text: 'Meridian 36' },
    { selector: 'lib-product-heading button:not(.invalid)', text: 'Authentic' },
    wayToGetIt,
  ],
  redesigned: [
    { selector: 'app-media-carousel img' },
    { selector: 'app-product-detail-new h1', text: 'Meridian 36' },
    wayToGetIt,
  ],
};

export interface Download {
  url: string;
  /** Its size when gzipped. */
  bytes: number;
}

interface Arrival {
  /** Milliseconds since the page was asked for. */
  after: number;
  /** What the page had asked for by then. */
  files: Download[];
}

/**
 * Starts a new wallet, whose collection shows that it is loading, and then what it has read. The table of texts does not
 * count: in the app it lies on the phone, and is read in no time.
 */
export async function openCollection(page: Page, url: string): Promise<Record<keyof typeof collection, Arrival>> {
  const { loading, read } = await open(page, url, collection);
  return { loading: without('/i18n/', loading), read: without('/i18n/', read) };
}

/** Opens a sample watch by its link in the web edition. The brand's own pictures do not count. */
export async function openWebPassport(page: Page, url: string, look: LookName = 'legacy'): Promise<Arrival> {
  return without('/sandbox/media/', (await open(page, url, { passport: passports[look] })).passport);
}

const without = (part: string, { after, files }: Arrival): Arrival => ({
  after,
  files: files.filter(({ url }) => !url.includes(part)),
});

export const totalOf = (files: readonly Download[]): number => files.reduce((total, { bytes }) => total + bytes, 0);

declare const shownAt: Record<string, Promise<number>>;

/** Opens a page and returns when the user saw the sights of each stage, and what had been downloaded for them. */
async function open<Stage extends string>(
  page: Page,
  url: string,
  stages: Record<Stage, Sight[]>,
): Promise<Record<Stage, Arrival>> {
  const sizes = new Map<string, Promise<number>>();
  page.on('response', (response) => {
    const size = response.body().then((body) => gzipSync(body).length);
    sizes.set(
      response.url(),
      size.catch(() => 0),
    );
  });
  const watchers = Object.entries(stages).map(([name, sights]) => `${name}: (${watchFor})(${JSON.stringify(sights)})`);
  await page.addInitScript(`window.shownAt = { ${watchers.join()} }`);
  await page.goto(url);

  async function arrivalOf(stage: Stage): Promise<Arrival> {
    const seeing = page.evaluate(async (stage) => {
      const after = (await shownAt[stage]!) - performance.timeOrigin;
      const resources = performance.getEntriesByType('resource');
      return { after, urls: resources.filter(({ startTime }) => startTime <= after).map(({ name }) => name) };
    }, stage as string);
    const { after, urls } = await orFail(stages[stage], seeing);
    const files = [url, ...urls].map(async (url) => ({ url, bytes: (await sizes.get(url)) ?? 0 }));
    return { after, files: await Promise.all(files) };
  }
  const arrivals: [Stage, Arrival][] = [];
  for (const stage in stages) arrivals.push([stage, await arrivalOf(stage)]);
  return Object.fromEntries(arrivals) as Record<Stage, Arrival>;
}
