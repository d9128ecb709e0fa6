import { TestBed } from '@angular/core/testing';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { FakeServer, failure } from '../../../../test/fake-server';
import { address, otherAddress } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { ZerlinService } from '../../core/account/zerlin.service';
import { BadgeClaimService } from './badge-claim.service';

const event = { id: 5 };
const accepted = { queue_uid: 'q1' };

let server: FakeServer;

beforeEach(() => {
  vi.useFakeTimers();
  server = new FakeServer();
  TestBed.configureTestingModule({ providers: [server.provider, new FakeDialogs().provider, provideZerlin()] });
});
afterEach(() => vi.useRealTimers());

/** A number is the status of an error reply. */
interface Replies {
  claim: unknown;
  /** The queue's replies, in turn. The last one is repeated. */
  queue?: unknown[];
  /** The record of the claim link, once the claim was sent. */
  link?: unknown;
  held?: unknown;
}

/** Claims a badge, and gives the outcome and the seconds that it took. */
async function claim({ claim, queue = [], link = { event }, held = 404 }: Replies) {
  const replies = [...queue];
  const replyTo = (url: string, method: string): unknown => {
    if (method === 'POST') return claim;
    if (url.includes('queue-message')) return replies.length > 1 ? replies.shift() : replies[0];
    return url.includes('/scan/') ? held : link;
  };
  server.reply = (url, { method }) => {
    const reply = replyTo(url, method);
    return typeof reply === 'number' ? failure(reply) : reply;
  };
  const start = Date.now();
  const claiming = TestBed.inject(BadgeClaimService).claim({ qr_hash: 'h', secret: 's' });
  const outcome = claiming.then(
    (result) => [result, Math.round((Date.now() - start) / 1000)],
    () => ['rejected', Math.round((Date.now() - start) / 1000)],
  );
  await vi.advanceTimersByTimeAsync(300_000);
  return outcome;
}

const silence = new Promise(() => undefined);
const mine = { event, claimed: true, beneficiary: address.toLowerCase() };
const held = { tokenId: 7 };
const finished = [{ status: 'FINISH' }];
const broken = [{ status: 'FINISH_WITH_ERROR' }];

it.each<[string, Replies, [string, number]]>([
  [
    'that the queue hands over',
    { claim: accepted, queue: [{ status: 'PENDING' }, { status: 'FINISH' }], link: mine, held },
    ['claimed', 3],
  ],
  [
    'whose queue fails and hangs',
    { claim: accepted, queue: [500, silence, {}, { status: 'finish' }], held },
    ['claimed', 9],
  ],
  ['that stays in the queue', { claim: accepted, queue: [{ status: 'PENDING' }] }, ['unconfirmed', 98]],
  ['that arrived while nobody asked', { claim: accepted, queue: [500], link: mine, held }, ['claimed', 90]],
  ['that is not there when the queue ends', { claim: accepted, queue: finished, link: mine }, ['unconfirmed', 8]],
  ['whose records are out of reach', { claim: accepted, queue: finished, link: silence }, ['unconfirmed', 10]],
  ['whose queue ends with an error', { claim: accepted, queue: broken }, ['failed', 0]],
  ['whose queue has failed, though its link is used', { claim: accepted, queue: broken, link: mine }, ['failed', 0]],
  ['that arrived although the queue reports an error', { claim: accepted, queue: broken, held }, ['claimed', 0]],
  ['that is answered with an error text', { claim: { message: 'No badges left' } }, ['failed', 8]],
  ['whose reply got lost', { claim: 0, link: mine, held }, ['claimed', 0]],
  ['whose reply got lost on its way to the queue', { claim: 0, link: mine }, ['unconfirmed', 8]],
  ['whose claim did not reach the service', { claim: 0 }, ['failed', 8]],
  [
    'that somebody else was faster to claim',
    { claim: 400, link: { ...mine, beneficiary: otherAddress } },
    ['taken', 0],
  ],
  ['that was refused', { claim: 400 }, ['failed', 0]],
  ['whose service answers nothing of use', { claim: 500, link: silence }, ['unconfirmed', 10]],
  ['that nobody answers for', { claim: 0, link: 0 }, ['unanswered', 6]],
])('a badge %s', async (_, replies, expected) => {
  expect(await claim(replies)).toEqual(expected);
});

it('asks no more once the claim has ended', async () => {
  await claim({ claim: accepted, queue: finished });
  expect(server.urls.filter((url) => url.includes('queue-message'))).toHaveLength(1);
});

it('can be tried again if the wallet did not open, as nothing was sent', async () => {
  TestBed.overrideProvider(ZerlinService, { useValue: { waitForAddress: () => withTimeout(30_000, silence) } });
  expect(await claim({ claim: accepted })).toEqual(['rejected', 30]);
});
