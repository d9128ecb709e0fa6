import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { environment } from '../data/environment.ts';
import type { NFTROOM } from '../models/index.ts';
import { ContractService } from './contract-service.ts';
import { EnvironmentService } from './environment-service.ts';
import { FetchRoomService } from './fetch-room-service.ts';
import { HttpService } from './http-service.ts';

const lounge = { strategies: [[]], endpoint: '', notificationEndpoint: '' };
const owner = `0x${'a'.repeat(40)}` as const;

let sandbox: Sandbox;
let nodeUrl: string;
beforeAll(async () => {
  sandbox = await startSandbox();
  ({ nodeUrl } = await sandbox.chain('polygon'));
});
afterAll(() => sandbox.stop());

function newService(): FetchRoomService {
  const chosen = new EnvironmentService();
  chosen.setEnv({ ...environment.prod, defaultProvider: nodeUrl });
  return new FetchRoomService(new HttpService(), new ContractService(chosen));
}

const openRoom = (description: unknown) => sandbox.services.roomDescriptions.open('polygon', owner, description);
const readings = () => sandbox.services.roomDescriptions.asked().length;

describe('The description of a room', () => {
  beforeEach(() => {
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
  });
  afterEach(async () => {
    vi.useRealTimers();
    vi.restoreAllMocks();
    await sandbox.calm();
  });

  it('is read from the URI of its token, once in 30 seconds', async () => {
    const rooms = newService();
    const id = await openRoom(lounge);
    vi.useFakeTimers({ toFake: ['Date'] });

    expect(await Promise.all([rooms.fetchRoom(id), rooms.fetchRoom(Number(id))])).toEqual([lounge, lounge]);
    expect(readings()).toBe(1);
    vi.advanceTimersByTime(30_000);
    await rooms.fetchRoom(id);
    expect(readings()).toBe(2);
  });

  it('is read once, however the id is written', async () => {
    const rooms = newService();
    const id = await openRoom(lounge);
    const written = [id, Number(id), `0${id}`, `00${id}`, ` ${id}`, `0x0${Number(id).toString(16)}`];
    for (const roomId of written) expect(await rooms.fetchRoom(roomId)).toEqual(lounge);
    expect(readings()).toBe(1);
  });

  it('is nothing for a text that is too long for an id, also if an app has added one under it', async () => {
    const rooms = newService();
    const [id, other] = ['1'.repeat(1_000_000), '2'.repeat(1_000_000)] as const;
    const read = vi.spyOn(globalThis, 'BigInt');
    rooms.addToCache(id, lounge);
    expect([await rooms.fetchRoom(id), await rooms.fetchRoom(other), await rooms.rawFetchRoom(id)]).toEqual(
      Array(3).fill(undefined),
    );
    expect(read).not.toHaveBeenCalled(); // a server would answer nobody meanwhile
  });

  it('is nothing while it can’t be had, and is asked for again', async () => {
    const rooms = newService();
    const id = await openRoom(lounge);
    sandbox.services.roomDescriptions.fail('/:network/:id', 500, 1);

    expect(await rooms.fetchRoom(id)).toBeUndefined();
    expect(await rooms.fetchRoom(id)).toEqual(lounge);
    expect(await rooms.fetchRoom(999)).toBeUndefined();
    expect(await rooms.fetchRoom(await openRoom('a text'))).toBeUndefined();
  });

  it('is nothing if it would freeze its reader', async () => {
    const id = await openRoom({ ...lounge, sections: Array.from({ length: 40_000 }, (_, id) => ({ id: String(id) })) });
    expect(await newService().fetchRoom(id)).toBeUndefined();
    expect(console.error).toHaveBeenCalledWith('fetchRoom error', expect.stringContaining('too many values'));
  });

  it('that came from elsewhere needs no chain, and does not expire', async () => {
    const rooms = newService();
    vi.useFakeTimers({ toFake: ['Date'] });
    rooms.addToCache(999, lounge);

    vi.advanceTimersByTime(3_600_000);
    expect(await rooms.fetchRoom('999')).toBe(lounge);
  });

  it('that came from elsewhere stays when an earlier reading of the room fails', async () => {
    const rooms = newService();
    vi.spyOn(rooms, 'rawFetchRoom').mockImplementation(async () => {
      await Promise.resolve();
      rooms.addToCache('7', lounge);
      throw new Error('offline');
    });

    expect(await rooms.fetchRoom('7')).toBeUndefined();
    expect(await rooms.fetchRoom('7')).toBe(lounge);
  });

  it('is there also when the cache of the caller fails to keep it', async () => {
    const full = () => Promise.reject(new Error('The disk is full'));
    const rooms = await newService().setCacheMethods({ get: () => undefined, set: full });

    rooms.addToCache('7', lounge);
    expect(await rooms.fetchRoom('7')).toBe(lounge);
    expect(await rooms.fetchRoom(await openRoom(lounge))).toEqual(lounge);
  });

  it('goes to the cache of the caller, which is asked first from then on', async () => {
    const kept = new Map<unknown, NFTROOM>();
    const rooms = await newService().setCacheMethods({
      get: async (roomId) => kept.get(roomId),
      set: ({ roomId, content }) => kept.set(roomId, content),
    });
    const id = await openRoom(lounge);

    await rooms.fetchRoom(id);
    const changed = { ...lounge, endpoint: 'changed' };
    kept.set(id, changed);
    expect(await rooms.fetchRoom(id)).toBe(changed);
  });
});
