import type { Certificate } from '@zerlin/sandbox';
import type { Phone } from '@zerlin/sandbox/phone';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import type { JSHandle } from 'playwright-core';
import { seen } from '../sight.ts';
import { look } from './look.ts';
import { bestOfThree, type Row } from './row.ts';
import type { Stage } from './stage.ts';

export async function passport(stage: Stage): Promise<Row[]> {
  const { issuer } = stage.sandbox.services;
  const certificate = await stage.brand.mint();
  let contentReads = 0;

  const { bare, sinceLink } = await bestOfThree(async () => {
    const bare = await readWithSdk(await stage.bareWallet(), certificate);
    const phone = await stage.runningWallet();
    issuer.forget();
    const { receivedAt, shownAt } = await openByLink(phone, certificate);
    await phone.page.waitForTimeout(3000); // a second read may follow the first picture
    contentReads = Math.max(contentReads, issuer.asked('certificate.read').length);
    return { bare, sinceLink: shownAt - receivedAt };
  });

  const against = { what: 'a cold getCertificate', measured: bare };
  return [
    { what: 'Deep link received → passport shown', measured: sinceLink, unit: 'ms', against, atMost: 1.3 },
    { what: 'Reads of its content', measured: contentReads, unit: '', atMost: 1 },
  ];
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
  phone.plugins['BranchDeepLinks']!['getLatestReferringParams'] = () => {
    receivedAt = Date.now();
    return { referringParams: { '+clicked_branch_link': false, '+non_branch_link': link } };
  };
  await phone.send('App', 'resume');
  await phone.send('BranchDeepLinks', 'init');
  const shownAt = await seen(phone.page, look.passport, { selector: look.knob });
  if (Number.isNaN(receivedAt)) throw new Error('A passport was on the screen before the link arrived');
  return { receivedAt, shownAt };
}
