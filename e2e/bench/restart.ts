import { setTimeout } from 'node:timers/promises';
import type { Phone } from '@zerlin/sandbox/phone';
import { newOwner, type Owner } from '../device-content.ts';
import type { Row } from './row.ts';
import { cpuSlowdown, delay, slowDown, type Stage } from './stage.ts';

const messageCount = 500;
const timeout = 300_000;

/** An owner of much opens the app again. */
export async function restart(stage: Stage): Promise<() => Promise<Row[]>> {
  const some = await ownerOf(stage, 100);
  const many = await ownerOf(stage, 300);
  return async () => {
    const few = await restartWallet(stage, some);
    const { messages, requests, written } = await restartWallet(stage, many);
    const row = (what: string, unit: string, key: keyof typeof few, atMost?: number): Row => ({
      what: `${what} with 300 certificates`,
      measured: { messages, requests, written }[key],
      unit,
      against: { what: 'with 100', measured: few[key] },
      atMost,
    });
    return [
      row('App opened again → 500 messages', 'ms', 'messages', 2),
      row('Requests of that start', '', 'requests'),
      row('Characters written by it', '', 'written'),
    ];
  };
}

async function ownerOf({ brand }: Stage, certificateCount: number): Promise<Owner> {
  const owner = newOwner();
  const certificates = await brand.mintAll(Array.from({ length: certificateCount }, () => ({ owner: owner.address })));
  await brand.sendAll(Array.from({ length: messageCount }, (_, index) => certificates[index % certificateCount]!));
  return owner;
}

async function restartWallet({ sandbox, calm, runningWallet, url }: Stage, owner: Owner) {
  await calm();
  const phone = await runningWallet({ owner }, ({ page }) => slowDown(page, 1)); // its first start is not measured
  const countOfMessages = phone.page.getByRole('tab', { name: `${messageCount} Notif`, exact: true });
  await countOfMessages.waitFor({ timeout });
  await untilIdle(phone);

  sandbox.delayReplies(delay);
  await slowDown(phone.page, cpuSlowdown);
  const [requestsBefore, callsBefore] = [sandbox.asked().length, phone.calls.length];
  const openedAt = Date.now();
  await phone.page.goto(url, { waitUntil: 'commit' });
  await countOfMessages.waitFor({ timeout });
  const messages = Date.now() - openedAt;
  await untilIdle(phone);
  const written = phone.calls
    .slice(callsBefore)
    .filter(({ plugin, method }) => plugin === 'Preferences' && method === 'set')
    .map(({ options }) => options as { key: string; value: string })
    .reduce((total, { key, value }) => total + key.length + value.length, 0);
  return { messages, requests: sandbox.asked().length - requestsBefore, written };
}

/** Waits until the app has stored nothing for some seconds. */
async function untilIdle({ calls }: Phone): Promise<void> {
  for (let before = -1; before < calls.length; await setTimeout(4000)) before = calls.length;
}
