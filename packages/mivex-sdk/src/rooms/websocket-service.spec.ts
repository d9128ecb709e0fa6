import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { generatePrivateKey } from 'viem/accounts';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createContainer } from '../container.ts';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());
beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());

it('One connection carries the messages of all joined sections, also of one that is joined while it is down', async () => {
  const { roomServer } = sandbox.services;
  const { utils } = await import('../index.ts');
  const { wallets, fetchRoom, room, websockets } = createContainer();
  wallets.privateKey = generatePrivateKey();
  await wallets.addWalletFromPrivateKey(generatePrivateKey());
  const sections = ['hall', 'bar', 'garden'].map((id) => ({ id }));
  const description = { strategies: [[]], sections, ...(await roomServer.addresses()) };
  for (const rooms of [fetchRoom, utils.fetchRoomService]) rooms.addToCache('1', description);

  const join = (sectionId: string) => room.joinNotificationserver({ roomId: '1', sectionId });
  const joined = (since = 0) =>
    roomServer.joins
      .map(({ sectionId }) => sectionId)
      .slice(since)
      .sort();
  const first = vi.fn();
  const second = vi.fn();
  room.newMessageListener(first);
  room.newMessageListener(second);

  await Promise.all([join('hall'), join('bar')]);
  await expect.poll(() => joined()).toEqual(['bar', 'hall']);
  expect(websockets.websockets.size).toBe(1);
  const [socket] = websockets.websockets.values();

  const lost = new Promise((resolve) => socket!.once('disconnect', resolve));
  await roomServer.dropConnections();
  await lost;
  await join('garden');
  expect(websockets.websockets.values().next().value).toBe(socket);
  await expect.poll(() => joined(2), { timeout: 10_000 }).toEqual(['bar', 'garden', 'hall']);

  for (const { id } of sections) await room.sendMessage({ roomId: '1', sectionId: id, messageContent: id });
  await expect.poll(() => first.mock.calls.map(([{ content }]) => content)).toEqual(['hall', 'bar', 'garden']);
  expect(second.mock.calls).toEqual(first.mock.calls);
  socket!.close();
});
