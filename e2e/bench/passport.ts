import type { Certificate } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import type { JSHandle } from 'playwright-core';
import { seen } from '../sight.ts';
import { look } from './look.ts';
import type { Row } from './row.ts';
import { delay, type Stage } from './stage.ts';

export async function passport(stage: Stage): Promise<() => Promise<Row[]>> {
  const { issuer } = stage.sandbox.services;
  const certificate = await stage.brand.mint();

  return async () => {
    const bare = await readWithSdk(await usedBareWallet(stage), certificate);
    const phone = await usedWallet(stage);
    issuer.forget();
    const { receivedAt, shownAt } = await openByLink(phone, certificate);
    await phone.page.waitForTimeout(3000); // a second read may follow the first picture
    const against = { what: 'a cold getCertificate', measured: bare };
    return [
      { what: 'Deep link received → passport shown', measured: shownAt - receivedAt, unit: 'ms', against, atMost: 1.3 },
      { what: 'Reads of its content', measured: issuer.asked('certificate.read').length, unit: '', atMost: 1 },
    ];
  };
}

/** A product that the user has seen before, so that the wallet holds what it has in common with those of `brand`. */
const earlierProduct = async ({ sandbox }: Stage): Promise<Certificate> =>
  (await sandbox.brand('mainnet', 'labelled')).mint();

/** A running wallet that has shown another brand's product before its last start. */
export async function usedWallet(stage: Stage): Promise<Phone> {
  const product = await earlierProduct(stage);
  await stage.calm();
  const phone = await stage.runningWallet();
  await openByLink(phone, product);
  stage.sandbox.delayReplies(delay);
  await stage.start(phone);
  return phone;
}

/** A wallet of the SDK that has read another brand's product before. */
async function usedBareWallet(stage: Stage): Promise<JSHandle<ZerlinWallet>> {
  const wallet = await stage.bareWallet();
  await readWithSdk(wallet, await earlierProduct(stage));
  return wallet;
}

/** Returns the milliseconds that the SDK takes to read what a passport shows. */
export function readWithSdk(wallet: JSHandle<ZerlinWallet>, certificate: Certificate): Promise<number> {
  return wallet.evaluate(async ({ methods }, { id, passphrase }) => {
    const start = Date.now();
    const query = { content: true, issuer: true, owner: true, isRequestable: true };
    const { content, issuer, owner, isRequestable } = await methods.getCertificate(id, passphrase, query);
    if (!(content?.isAuthentic && issuer && owner && isRequestable)) throw new Error('The SDK read only a part');
    return Date.now() - start;
  }, certificate);
}

/** Brings the app to the front by a certificate's link, and waits for the passport with its slider. */
export async function openByLink(phone: Phone, { link }: Certificate) {
  let receivedAt = NaN;
  const plugin = phone.plugins['BranchDeepLinks']!;
  const usual = plugin['getLatestReferringParams']!;
  plugin['getLatestReferringParams'] = () => {
    receivedAt = Date.now();
    plugin['getLatestReferringParams'] = usual; // or the next start would open it again
    return { referringParams: { '+clicked_branch_link': false, '+non_branch_link': link } };
  };
  await phone.send('App', 'resume');
  await phone.send('BranchDeepLinks', 'init');
  const shownAt = await seen(phone.page, look.passport, { selector: look.knob });
  if (Number.isNaN(receivedAt)) throw new Error('A passport was on the screen before the link arrived');
  return { receivedAt, shownAt };
}
