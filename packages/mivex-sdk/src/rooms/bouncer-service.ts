import { deployment } from '@zerlin/deployment';
import { isRecord } from '@zerlin/zerlinjs/kit';
import { JSONRPCMethods } from '../data/json-rpc-methods.ts';
import { requiredDefined, requiredType } from '../helpers/required.ts';
import type { RecommendedOrFeaturedRoom, RoomId, UserProfile } from '../models/index.ts';
import type { EnvironmentService } from '../network/environment-service.ts';
import type { FetchRoomService } from '../network/fetch-room-service.ts';
import type { HttpService } from '../network/http-service.ts';
import type { RPCJSONService } from './rpc-json-service.ts';

const { users, rooms } = JSONRPCMethods.bouncer;

/** Client of the directory server: the user's profile and rooms, and the public lists of rooms. */
export class BouncerService {
  /** By method. They stay until cleared, failures too. */
  readonly #answers = new Map<string, Promise<unknown>>();
  readonly #rpc: RPCJSONService;
  readonly #http: HttpService;
  readonly #environment: EnvironmentService;
  readonly #rooms: FetchRoomService;

  constructor(rpc: RPCJSONService, http: HttpService, environment: EnvironmentService, rooms: FetchRoomService) {
    this.#rpc = rpc;
    this.#http = http;
    this.#environment = environment;
    this.#rooms = rooms;
  }

  /** Empty for a user without a profile. */
  async getMyProfile(): Promise<UserProfile> {
    const answer = (await this.#callOnce(users.getMyProfile)) as { payload?: UserProfile } | undefined;
    return answer?.payload || {};
  }

  async updateMyProfile(profile: UserProfile): Promise<unknown> {
    return this.#change(users.getMyProfile, () => this.#call(users.updateMyProfile, profile));
  }

  async getUserRooms(): Promise<RecommendedOrFeaturedRoom[]> {
    return this.#remember(await this.#callOnce(rooms.getUserRooms));
  }

  async joinRoom({ roomId }: { roomId: RoomId }): Promise<unknown> {
    return this.#change(rooms.getUserRooms, () => {
      requiredDefined(roomId, 'roomId is required');
      return this.#call(rooms.join, { roomId });
    });
  }

  /** The directory has one list for all chains. */
  async getRecommendedRooms(_chainId?: string | number): Promise<RecommendedOrFeaturedRoom[]> {
    const { bouncerURL } = this.#environment.environment;
    return this.#remember(await this.#http.fetchWithCache(`${bouncerURL}/rooms/recommended`));
  }

  /** The directory has one list for all chains. */
  async getFeaturedRooms(_chainId?: string | number): Promise<RecommendedOrFeaturedRoom[]> {
    const { bouncerURL } = this.#environment.environment;
    return this.#remember(await this.#http.fetchWithCache(`${bouncerURL}/rooms/featured`));
  }

  async getVerifiedRoomsId(): Promise<unknown> {
    return this.#fetchMetadata('verified-rooms.json');
  }

  async getSpecialRoomsId(): Promise<unknown> {
    return this.#fetchMetadata('special-rooms.json');
  }

  #call(method: string, params: object): Promise<unknown> {
    return this.#rpc.signedRPCCall(this.#environment.environment.bouncerRPCURL, method, params);
  }

  #callOnce(method: string): Promise<unknown> {
    const answer = this.#answers.get(method) ?? this.#call(method, {});
    this.#answers.set(method, answer);
    return answer;
  }

  /** Clears the answer that the change makes outdated, also if it was asked for during the change. */
  async #change(outdated: string, change: () => Promise<unknown>): Promise<unknown> {
    this.#answers.delete(outdated);
    try {
      return await change();
    } finally {
      this.#answers.delete(outdated);
    }
  }

  #fetchMetadata(file: string): Promise<unknown> {
    const { chainId } = this.#environment.environment;
    return this.#http.fetchWithCache(`${deployment.rooms.metadata}/${chainId}/${file}`);
  }

  /** Keeps the descriptions, so that these rooms need no read of the chain. */
  #remember(list: unknown): RecommendedOrFeaturedRoom[] {
    requiredType(list, 'array', 'The directory gave no list of rooms');
    const entries = list as RecommendedOrFeaturedRoom[];
    for (const { roomId, roomDetails } of entries) {
      if (isRecord(roomDetails)) this.#rooms.addToCache(roomId, roomDetails);
    }
    return entries;
  }
}
