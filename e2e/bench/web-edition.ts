import type { Page } from 'playwright-core';
import { firstScreenLimits, openWebPassport, totalOf } from '../first-screen.ts';
import { lookName } from './look.ts';
import { readWithSdk } from './passport.ts';
import type { Row } from './row.ts';
import type { Stage } from './stage.ts';

const mobileNetwork = { bytesPerSecond: 1_600_000 / 8, latency: 150 };

/** Milliseconds in which the passport may still move after it is shown. */
const settlingTime = 5000;

/** Somebody without the app scans a product's code, on a mobile network. */
export async function webEdition(stage: Stage): Promise<() => Promise<Row[]>> {
  await stage.calm(); // the network is slow here, and not the services

  return async () => {
    const certificate = await stage.brand.mint();
    const bareWallet = await stage.bareWallet((page) => slowNetwork(page, mobileNetwork));
    const bare = await readWithSdk(bareWallet, certificate);

    const { page } = await stage.newPhone('browser');
    await slowNetwork(page, mobileNetwork);
    const { after, files } = await openWebPassport(page, stage.webLink(certificate), lookName);
    const bytes = totalOf(files);
    const expected = (bytes / mobileNetwork.bytesPerSecond) * 1000 + bare;
    const against = { what: 'its bytes, and then a cold getCertificate', measured: expected };
    const atMost = firstScreenLimits.passport / 1000;
    return [
      { what: 'Compressed bytes until the web edition shows a passport', measured: bytes / 1000, unit: 'kB', atMost },
      {
        what: 'Code scanned → passport shown, at 1.6 Mbit/s and 150 ms',
        measured: after,
        unit: 'ms',
        against,
        atMost: 1.2,
      },
      { what: 'Layout shift of that page', measured: await layoutShift(page), unit: '', atMost: 0.1 },
    ];
  };
}

export async function slowNetwork(page: Page, network: { latency: number; bytesPerSecond?: number }): Promise<void> {
  const { latency, bytesPerSecond = -1 } = network;
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Security.setIgnoreCertificateErrors', { ignore: true });
  await devTools.send('Network.enable');
  await devTools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency,
    downloadThroughput: bytesPerSecond,
    uploadThroughput: bytesPerSecond,
  });
}

/** The sum of all shifts since the page was opened, which is at least what browsers report as its layout shift. */
async function layoutShift(page: Page): Promise<number> {
  await page.waitForTimeout(settlingTime);
  return page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const sum = (entries: PerformanceEntryList): number =>
          entries.reduce((total, entry) => total + (entry as PerformanceEntry & { value: number }).value, 0);
        new PerformanceObserver((list) => resolve(sum(list.getEntries()))).observe({
          type: 'layout-shift',
          buffered: true,
        });
        setTimeout(() => resolve(0), 1000); // a page without shifts reports nothing
      }),
  );
}
