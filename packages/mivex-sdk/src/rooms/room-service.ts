/*
 * Carries out what a user does in a room. Messages, profiles and the joining of sections go
 * through `#call`, which finds the server's endpoint in the room's description and leaves the
 * signed request to `RPCJSONService`. Questions about rights go to `RightService` instead, after
 * `#asUser` has added the wallet. To hear new messages takes both a section joined by
 * `joinNotificationserver` and a callback given to `newMessageListener`.
 */
import { JSONRPCMethods } from '../data/json-rpc-methods.ts';
import { requiredDefined } from '../helpers/required.ts';
import type { NFTROOM, RoomId, StrategiesReturn, UserProfile } from '../models/index.ts';
import type { FetchRoomService } from '../network/fetch-room-service.ts';
import type { FullRoomStrategies, RightService } from '../rights/right-service.ts';
import type { ProxyWalletService } from '../wallet/proxy-wallet-service.ts';
import type { MessageService } from './message-service.ts';
import { descriptionOf, type Room, type Section } from './room-description.ts';
import type { RPCJSONService } from './rpc-json-service.ts';
import type { WebsocketService } from './websocket-service.ts';

interface Profile extends Section {
  profile: UserProfile;
  /** Passed on to the room's server. */
  dry?: unknown;
}

const { message, section } = JSONRPCMethods.room;

/** What a user does in a room, by the proxy wallet. */
export class RoomService {
  readonly #wallets: ProxyWalletService;
  readonly #rooms: FetchRoomService;
  readonly #rights: RightService;
  readonly #rpc: RPCJSONService;
  readonly #websockets: WebsocketService;
  readonly #messages: MessageService;

  constructor(
    wallets: ProxyWalletService,
    rooms: FetchRoomService,
    rights: RightService,
    rpc: RPCJSONService,
    websockets: WebsocketService,
    messages: MessageService,
  ) {
    this.#wallets = wallets;
    this.#rooms = rooms;
    this.#rights = rights;
    this.#rpc = rpc;
    this.#websockets = websockets;
    this.#messages = messages;
  }

  /**
   * May answer with undefined, where the methods that call the room's server throw.
   */
  getNFTRoom(roomId: RoomId): Promise<NFTROOM | undefined> {
    return this.#rooms.fetchRoom(roomId);
  }

  /**
   * Builds a new record from the two ids, so other members of the caller's request are neither
   * signed nor sent.
   */
  async getMessages({ roomId, sectionId }: Section): Promise<unknown> {
    requireSection({ roomId, sectionId });
    return this.#call(message.read, { sectionId, roomId });
  }

  async sendMessage({ roomId, sectionId, messageContent }: Section & { messageContent: unknown }): Promise<unknown> {
    requireSection({ roomId, sectionId });
    requiredDefined(messageContent, 'messageContent is required');
    return this.#call(message.write, { content: messageContent, sectionId, roomId });
  }

  async updateProfile({ roomId, sectionId, profile, dry }: Profile): Promise<unknown> {
    requireSection({ roomId, sectionId });
    requiredDefined(profile, 'profile is required');
    // Without `dry` the member is undefined, and JSON leaves it out.
    return this.#call(section.updateProfile, { sectionId, profile, roomId, dry });
  }

  async joinSection({ roomId, sectionId, profile, dry }: Profile): Promise<unknown> {
    // Also checks the parameters for the call below. If the update fails, the section is not
    // joined; if joining fails, the update has already been sent.
    await this.updateProfile({ roomId, sectionId, profile, dry });
    return this.#call(section.join, { sectionId, profile, roomId, dry });
  }

  async getSectionUsers({ roomId, sectionId }: Section): Promise<unknown> {
    requireSection({ roomId, sectionId });
    return this.#call(section.users, { sectionId, roomId });
  }

  /** From then on the server sends the section's new messages. */
  async joinNotificationserver({ roomId, sectionId }: Section): Promise<void> {
    requireSection({ roomId, sectionId });
    return this.#websockets.joinSection({ roomId, sectionId });
  }

  /** Hears the new messages of every section that was joined. */
  newMessageListener(callback: (message: unknown) => void): void {
    // Callbacks are only ever added, so one that is given twice hears each message twice.
    this.#messages.messageEvent(callback);
  }

  async canJoin(request: Room): Promise<StrategiesReturn> {
    return this.#rights.canJoinRoom(this.#asUser(request));
  }

  async canReadSection(request: Section): Promise<StrategiesReturn> {
    return this.#rights.canReadSection(this.#asUser(request));
  }

  async canWriteSection(request: Section): Promise<StrategiesReturn> {
    return this.#rights.canWriteSection(this.#asUser(request));
  }

  async fullRoomStrategies(request: Room): Promise<FullRoomStrategies> {
    return this.#rights.fullRoomStrategies(this.#asUser(request));
  }

  /** Rights depend on the first wallet that authorized the proxy wallet. */
  #asUser<Request extends Room>(request: Request): Request & { address?: string } {
    // The address comes after the spread and so replaces one that the request brought along. It is
    // undefined as long as no wallet has authorized the proxy, and then only rules open to
    // everybody are met.
    return { ...request, address: this.#wallets.authorizedAddresses[0] };
  }

  /** The order of the members is signed. */
  async #call<Params extends Room>(method: string, params: Params): Promise<unknown> {
    // Throws before anything is sent if the room has no readable description.
    const { endpoint } = await descriptionOf(params.roomId, this.#rooms);
    return this.#rpc.signedRPCCall(endpoint, method, params);
  }
}

/**
 * Tests the room first, so a request without either id is told about `roomId`. Inside the async
 * methods the error becomes a rejected promise.
 */
function requireSection({ roomId, sectionId }: Section): void {
  requiredDefined(roomId, 'roomId is required');
  requiredDefined(sectionId, 'sectionId is required');
}
