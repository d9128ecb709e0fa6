import type { Certificate } from '@zerlin/sandbox';
import type { Page } from 'playwright-core';
import { openByLink } from './passport.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

declare const liveTimers: Set<number>;

export async function heap({ brand, runningWallet }: Stage): Promise<() => Promise<Row[]>> {
  const certificates = await brand.mintAll(Array.from({ length: 50 }, () => ({})));

  return async () => {
    const phone = await runningWallet({}, ({ page }) => page.addInitScript(trackTimers));

    async function memoryAfter(opened: Certificate[]) {
      for (const certificate of opened) {
        await openByLink(phone, certificate);
        await phone.page.goBack();
        await phone.page.locator('app-product-detail').waitFor({ state: 'detached' });
      }
      return memoryAtRest(phone.page);
    }
    const few = await memoryAfter(certificates.slice(0, 5));
    const many = await memoryAfter(certificates.slice(5));

    const row = (what: string, key: keyof typeof few, atMost: number, unit = ''): Row => ({
      what: `${what} after 50 passports`,
      measured: many[key],
      unit,
      against: { what: 'after 5', measured: few[key] },
      atMost,
    });
    return [
      row('Heap', 'heap', 1.2, 'kB'),
      row('Timers', 'timers', 1),
      row('Subscriptions', 'subscriptions', 1),
      row('Event listeners', 'listeners', 1),
      row('DOM nodes', 'nodes', 1),
    ];
  };
}

/** The least of several samples, because a poll that is under way holds timers and subscriptions of its own. */
async function memoryAtRest(page: Page) {
  const timers = await page.evaluate(fewestTimers);
  const samples: Awaited<ReturnType<typeof sampleMemory>>[] = [];
  while (samples.length < 6) {
    await page.waitForTimeout(1000);
    samples.push(await sampleMemory(page));
  }
  return { ...leastOf(samples), timers };
}

function leastOf<Name extends string>(samples: Record<Name, number>[]): Record<Name, number> {
  const least = { ...samples[0]! };
  for (const name in least) least[name] = Math.min(...samples.map((sample) => sample[name]));
  return least;
}

async function sampleMemory(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await devTools.send('Memory.getDOMCounters');
  // RxJS keeps no list of its subscriptions, so they are found among all objects, by a field that only they have.
  const { result: prototype } = await devTools.send('Runtime.evaluate', { expression: 'Object.prototype' });
  const { objects } = await devTools.send('Runtime.queryObjects', { prototypeObjectId: prototype.objectId! });
  const { result } = await devTools.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration: `function () {
      return this.filter((each) => Object.hasOwn(each, '_finalizers') && !each.closed).length;
    }`,
  });
  await devTools.detach(); // releases the list of objects
  const subscriptions = result.value as number;
  if (!subscriptions) throw new Error('No subscription was found: has RxJS renamed `_finalizers`?');
  return { heap: usedSize / 1000, subscriptions, listeners: jsEventListeners, nodes };
}

/** Runs inside the page, for longer than a poll takes: the queries of the heap would slow that down. */
async function fewestTimers(): Promise<number> {
  let fewest = Infinity;
  for (const end = Date.now() + 10_000; Date.now() < end;) {
    fewest = Math.min(fewest, liveTimers.size);
    await new Promise(requestAnimationFrame);
  }
  return fewest;
}

/** Runs inside the page: keeps the timeouts and intervals that are still to fire in `liveTimers`. */
function trackTimers(): void {
  const { setTimeout, setInterval, clearTimeout } = window;
  const live = new Set<number>();
  const track = (id: number): number => (live.add(id), id);
  const clear = (id: number): void => (live.delete(id), clearTimeout(id)); // both kinds share their ids
  Object.assign(window, {
    liveTimers: live,
    clearTimeout: clear,
    clearInterval: clear,
    setInterval: (...timer: Parameters<Window['setInterval']>) => track(setInterval(...timer)),
    setTimeout(callback: (...values: unknown[]) => void, ms?: number, ...values: unknown[]): number {
      const id: number = setTimeout(() => (live.delete(id), callback(...values)), ms);
      return track(id);
    },
  });
}
