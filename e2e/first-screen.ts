import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { orFail, watchFor, type Sight } from './sight.ts';

/** Budgets in gzipped bytes. If you raise one, give the reason here. */
export const firstScreenLimits = { loading: 300_000, read: 450_000 };

const tabBar: Sight = { selector: 'ion-tab-button', text: 'Settings' };
const stages: Record<keyof typeof firstScreenLimits, Sight[]> = {
  loading: [tabBar, { selector: 'app-product [role="progressbar"]' }],
  read: [tabBar, { selector: 'app-product h2', text: 'nothing in your wallet' }],
};

declare const shownAt: Record<keyof typeof stages, Promise<number>>;

/**
 * Starts a new wallet, and returns the gzipped size of each file that it had received when the collection showed that
 * it is loading, and when it showed what it has read.
 */
export async function filesOfFirstScreen(page: Page, url: string) {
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

  async function filesUntil(stage: keyof typeof stages): Promise<{ url: string; bytes: number }[]> {
    const received = page.evaluate(async (stage) => {
      const shown = (await shownAt[stage]) - performance.timeOrigin;
      const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      return resources.filter(({ responseEnd }) => responseEnd <= shown).map(({ name }) => name);
    }, stage);
    const urls = [url, ...(await orFail(stages[stage], received))];
    return Promise.all(urls.map(async (url) => ({ url, bytes: (await sizes.get(url)) ?? 0 })));
  }
  return { loading: await filesUntil('loading'), read: await filesUntil('read') };
}

export const totalOf = (files: readonly { bytes: number }[]): number =>
  files.reduce((total, { bytes }) => total + bytes, 0);
