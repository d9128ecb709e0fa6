import { requiredDefined } from '../helpers/required.ts';
import { toRoomId } from '../helpers/room-id.ts';
import { TimedCache } from '../helpers/timed-cache.ts';
import type { NFTROOM, RoomId } from '../models/index.ts';
import type { ContractService } from './contract-service.ts';
import type { HttpService } from './http-service.ts';

type Room = NFTROOM | undefined;

/** A cache that the caller keeps. */
export interface RoomCache {
  get(roomId: RoomId): Room | null | Promise<Room | null>;
  set(entry: { roomId: RoomId; content: NFTROOM }): unknown;
}

/** Milliseconds. */
const lifetime = 30_000;

/** Reads the descriptions of rooms. */
export class FetchRoomService {
  readonly #http: HttpService;
  readonly #contract: ContractService;
  readonly #rooms = new TimedCache<Promise<Room>>();
  #callersCache?: RoomCache;

  constructor(http: HttpService, contract: ContractService) {
    this.#http = http;
    this.#contract = contract;
  }

  /** Nothing when the description can't be had. */
  async fetchRoom(id: RoomId): Promise<Room> {
    const roomId = toRoomId(id);
    if (roomId === undefined) return undefined;
    const kept = await this.#callersCache?.get(roomId);
    if (kept) return kept;

    const key = String(roomId);
    const known = this.#rooms.get(key);
    if (known) return known;
    const reading = this.#read(roomId);
    this.#rooms.set(key, reading, lifetime);
    const room = await reading;
    const staysHere = room && !this.#callersCache;
    // `addToCache` may have replaced it meanwhile.
    if (!staysHere && this.#rooms.get(key) === reading) this.#rooms.delete(key);
    return room;
  }

  /** The content behind the URI of the room's token, whatever it is. */
  async rawFetchRoom(id: RoomId): Promise<unknown> {
    const roomId = toRoomId(id);
    if (roomId === undefined) return undefined;
    let uri: unknown;
    try {
      uri = await this.#contract.erc721Contract().methods['tokenURI']!(roomId).call();
    } catch (error) {
      console.error('error fetchingRoom', error);
      return undefined;
    }
    return this.#http.fetch(uri as string, undefined, { isBounded: true }); // anybody can open a room
  }

  /** Keeps a description that came from elsewhere. It does not expire. */
  addToCache(id: RoomId, content: NFTROOM): void {
    const roomId = toRoomId(id);
    if (roomId === undefined) return;
    this.#rooms.set(String(roomId), Promise.resolve(content));
    void this.#handToCaller(roomId, content);
  }

  async setCacheMethods(cache: RoomCache): Promise<this> {
    requiredDefined(cache.get, 'get must be defined');
    requiredDefined(cache.set, 'set must be defined');
    this.#callersCache = cache;
    return this;
  }

  async #read(roomId: RoomId): Promise<Room> {
    try {
      const content = await this.rawFetchRoom(roomId);
      if (typeof content !== 'object' || content === null) throw new Error(`This nft ${roomId} is not a json.`);
      await this.#handToCaller(roomId, content as NFTROOM);
      return content as NFTROOM;
    } catch (error) {
      console.error('fetchRoom error', String(error));
      return undefined;
    }
  }

  /** Never rejects: a room that the caller's cache does not keep is read again. */
  async #handToCaller(roomId: RoomId, content: NFTROOM): Promise<void> {
    try {
      await this.#callersCache?.set({ roomId, content });
    } catch (error) {
      console.error('The cache did not keep a room', error);
    }
  }
}
