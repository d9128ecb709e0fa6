import type { Page } from 'playwright-core';
import { openWebPassport } from '../first-screen.ts';
import { slideToClaim } from './claim.ts';
import { lookName } from './look.ts';
import { openByLink, usedWallet } from './passport.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';
import { slowNetwork } from './web-edition.ts';

/** Milliseconds of each request. The work between two must take less, or an unrelated request could fit in between. */
const latency = 2000;

interface Wait {
  url: string;
  sentAt: number;
  answeredAt: number;
}

/**
 * How often the user waits for the network on each road: the most requests to services of which each starts after the
 * one before has been answered. What was asked before the road begins doesn't count.
 */
export async function waits(stage: Stage): Promise<() => Promise<Row[]>> {
  return async () => {
    const phone = await usedWallet(stage);
    stage.sandbox.delayReplies(latency);
    const { receivedAt, shownAt } = await openByLink(phone, await stage.brand.mint());
    const passport = await requestsBetween(phone.page, receivedAt, shownAt);
    await phone.page.waitForTimeout(3 * latency); // what the passport still reads is no part of the claim
    const { slidAt, congratulatedAt } = await slideToClaim(phone.page);
    const claim = await requestsBetween(phone.page, slidAt, congratulatedAt);

    await stage.calm();
    const { page } = await stage.newPhone('browser');
    await slowNetwork(page, { latency });
    const link = stage.webLink(await stage.brand.mint());
    const scannedAt = Date.now();
    const { after } = await openWebPassport(page, link, lookName);
    const web = await requestsBetween(page, scannedAt, scannedAt + after);

    return [
      rowOf('link → passport', toServices(passport), 5),
      rowOf('slide → congratulation', toServices(claim), 2),
      rowOf('code scanned → passport in the web edition', toServices(web), 6),
      rowOf('the same with the page’s files and the brand’s pictures', web),
    ];
  };
}

function rowOf(road: string, requests: Wait[], atMost?: number): Row {
  const parts = longestRow(requests).map(({ url }) => new URL(url).pathname);
  return { what: `Waits in a row, ${road}`, measured: parts.length, unit: '', atMost, parts };
}

/**
 * Leaves out the app's own files, which are local on a phone, but here may wait for one of the browser's connections.
 * Nor does anybody wait for pictures, for analytics, or for the regular look at what the wallet has received.
 */
const toServices = (requests: Wait[]): Wait[] =>
  requests.filter(({ url }) => /\/sandbox\/(?!media\/|analytics\/|indexing\/multichain\/\w+\/contract\/)/.test(url));

/** The page's requests in this time that went over the network, as their duration tells. */
async function requestsBetween(page: Page, start: number, end: number): Promise<Wait[]> {
  const requests = await page.evaluate(() =>
    ['navigation', 'resource'].flatMap((type) =>
      (performance.getEntriesByType(type) as PerformanceResourceTiming[]).map((entry) => ({
        url: entry.name,
        sentAt: performance.timeOrigin + entry.startTime,
        answeredAt: performance.timeOrigin + entry.responseEnd,
      })),
    ),
  );
  return requests.filter(
    ({ sentAt, answeredAt }) => sentAt >= start && answeredAt <= end && answeredAt - sentAt > latency * 0.9,
  );
}

/** The longest row of requests of which each was sent after the answer to the one before. It is found from its end. */
export function longestRow(requests: readonly Wait[]): Wait[] {
  const row: Wait[] = [];
  for (const request of requests.toSorted((a, b) => b.sentAt - a.sentAt)) {
    if (!row[0] || request.answeredAt <= row[0].sentAt) row.unshift(request);
  }
  return row;
}
