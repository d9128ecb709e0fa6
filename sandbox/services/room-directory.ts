import type { Address } from 'viem';
import { Service } from '../server.ts';
import { describeRoom, requireRight } from './room-access.ts';
import { senderOf, type SignedParameters } from './room-request.ts';

interface JoinRequest extends SignedParameters {
  roomId: string;
}

/** The directory of the rooms: the users' profiles, the rooms that they have joined, and those it recommends. */
export class RoomDirectory extends Service {
  /** Ids of the rooms in the public lists. */
  recommended: string[] = [];
  featured: string[] = [];

  readonly #profiles = new Map<Address, object>();
  readonly #joined = new Map<Address, Set<string>>();

  constructor() {
    super();
    const entries = (ids: Iterable<string>): Promise<unknown> =>
      Promise.all([...ids].map(async (roomId) => ({ roomId, roomDetails: await describeRoom(roomId) })));

    const operations: Record<string, (sender: Address, request: SignedParameters) => unknown> = {
      'bouncer.users.getMyProfile': (sender) => ({ payload: this.#profiles.get(sender) }),
      'bouncer.users.updateMyProfile': (sender, { authorizations, nonce, signature, ...profile }) => {
        this.#profiles.set(sender, profile);
        return { payload: profile };
      },
      'boucer.rooms.getUserRooms': (sender) => entries(this.#joined.get(sender) ?? []), // callers spell it so
      'bouncer.rooms.join': async (sender, request) => {
        const { roomId } = request as JoinRequest;
        await requireRight('canJoinRoom', { roomId }, sender);
        this.#joined.set(sender, new Set(this.#joined.get(sender)).add(roomId));
        return { roomId };
      },
    };
    this.rpc('/mivex/rpc', async ({ body: { method, params } }) => {
      const operation = operations[method];
      if (!operation) throw Object.assign(new Error('Method not found'), { code: -32601 });
      return operation(await senderOf(params as SignedParameters), params as SignedParameters);
    });
    this.on('GET', '/rooms/recommended', () => entries(this.recommended));
    this.on('GET', '/rooms/featured', () => entries(this.featured));
  }
}

/** The public files about the rooms on Polygon. */
export class RoomsMetadata extends Service {
  verified: string[] = [];
  special: string[] = [];

  constructor() {
    super();
    this.on('GET', '/137/verified-rooms.json', () => this.verified);
    this.on('GET', '/137/special-rooms.json', () => this.special);
  }
}
