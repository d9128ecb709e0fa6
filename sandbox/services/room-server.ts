/*
 * Keeps the messages, profiles and members of each section in memory. A JSON-RPC call finds its
 * entry in the operations table, then its sender is recovered from the signature and checked for
 * the right that the entry needs, and then the entry runs on the section. A written message also
 * goes to the sockets that have joined the same section. Sockets pass the same two checks when
 * they join, and can do so once addresses has started their server.
 */
import type { Server as HttpServer } from 'node:http';
import type { Namespace, Socket } from 'socket.io';
import type { Address } from 'viem';
import { Service } from '../server.ts';
import { requireRight, type Right } from './room-access.ts';
import { senderOf, type SignedParameters } from './room-request.ts';

interface SectionRequest extends SignedParameters {
  roomId: string;
  sectionId: string;
  content?: unknown;
  profile?: unknown;
  dry?: boolean;
}

interface Section {
  messages: unknown[];
  profiles: Map<Address, unknown>;
  members: Set<Address>;
}

interface Operation {
  needs: Right;
  run(section: Section, request: SectionRequest, sender: Address): unknown;
}

const operations: Record<string, Operation> = {
  'room.message.read': { needs: 'canReadSection', run: ({ messages }) => messages },
  'room.message.write': {
    needs: 'canWriteSection',
    run({ messages }, { roomId, sectionId, content }, from) {
      const message = { roomId, sectionId, content, from, date: Date.now() };
      messages.push(message);
      return message;
    },
  },
  'room.section.updateProfile': {
    needs: 'canReadSection',
    // A dry call passes the same checks and gets the same answer, but stores nothing.
    run({ profiles }, { profile, dry }, sender) {
      if (!dry) profiles.set(sender, profile);
      return profile;
    },
  },
  'room.section.join': {
    needs: 'canReadSection',
    run({ members }, { dry }, sender) {
      if (!dry) members.add(sender);
      return true;
    },
  },
  'room.section.getUsers': {
    needs: 'canReadSection',
    // A member who has not stored a profile is listed with profile undefined, and a sender with a
    // profile who has not joined is not listed.
    run: ({ members, profiles }) => [...members].map((address) => ({ address, profile: profiles.get(address) })),
  },
};

/** Serves the sections of all rooms: a JSON-RPC endpoint, and a socket.io server that sends each new message. */
export class RoomServer extends Service {
  /** The accepted requests of sockets to hear a section, oldest first. */
  readonly joins: SectionRequest[] = [];

  readonly #sections = new Map<string, Section>();
  readonly #http: HttpServer;
  readonly #url: string;
  #sockets?: Promise<Namespace>;

  constructor(http: HttpServer, url: string) {
    super();
    this.#http = http;
    this.#url = url;
    this.rpc('/', async ({ body: { method, params } }) => {
      const operation = operations[method];
      if (!operation) throw Object.assign(new Error('Method not found'), { code: -32601 });
      const request = params as SectionRequest;
      // Both checks come before the section is looked up, so a refused request neither creates a
      // section nor changes one.
      const sender = await senderOf(request);
      await requireRight(operation.needs, request, sender);
      const result = await operation.run(this.#section(request), request, sender);
      if (method === 'room.message.write') await this.#deliver(request, result);
      return result;
    });
  }

  /** Starts the socket server at its first call. Returns the addresses, for the description of a room. */
  async addresses(): Promise<{ endpoint: string; notificationEndpoint: string }> {
    // The promise is stored before the server is ready, so calls that overlap share one server.
    await (this.#sockets ??= this.#startSockets());
    return { endpoint: this.#url, notificationEndpoint: this.#url };
  }

  /** Breaks the connection of every socket, as a weak network does. */
  async dropConnections(): Promise<void> {
    // Closes the transport below socket.io, so clients see a lost connection and try to reconnect,
    // which they would not do by themselves after a disconnect by the server. Needs an earlier
    // call of addresses.
    for (const socket of (await this.#sockets)!.sockets.values()) socket.conn.close();
  }

  #section(request: SectionRequest): Section {
    const key = keyOf(request);
    const section = this.#sections.get(key) ?? { messages: [], profiles: new Map(), members: new Set() };
    // Stores a new section at its first use. Later requests get the same object, so what
    // operations change in it lasts.
    this.#sections.set(key, section);
    return section;
  }

  async #startSockets(): Promise<Namespace> {
    // Loaded when first needed. With destroyUpgrade off, socket.io leaves alone the WebSocket
    // upgrades on this HTTP server that are meant for other handlers.
    const { Server } = await import('socket.io');
    // The client takes the path of the address for a namespace.
    const sockets = new Server(this.#http, { serveClient: false, destroyUpgrade: false }).of(
      new URL(this.#url).pathname,
    );
    return sockets.on('connection', (socket) => {
      // A refusal is not answered either.
      socket.on('joinRoom', (request: SectionRequest) => this.#join(socket, request).catch(() => undefined));
    });
  }

  async #join(socket: Socket, request: SectionRequest): Promise<void> {
    const sender = await senderOf(request);
    await requireRight('canReadSection', request, sender);
    // Set before joining, because #deliver reads the address of every socket it finds in the room.
    socket.data = { address: sender };
    await socket.join(keyOf(request));
    this.joins.push(request);
  }

  /** Sends a message to the members who may still read it. */
  async #deliver(request: SectionRequest, message: unknown): Promise<void> {
    // Before the socket server has started there is nobody to send to, and the list is empty.
    const sockets = (await (await this.#sockets)?.in(keyOf(request)).fetchSockets()) ?? [];
    const sending = sockets.map(async (socket) => {
      // Checked again for each message, so a socket whose wallet has lost the right since joining
      // is passed over. The rejection stops this one sending, and allSettled lets the others
      // finish.
      await requireRight('canReadSection', request, (socket.data as { address: Address }).address);
      socket.emit('message', message);
    });
    await Promise.allSettled(sending);
  }
}

/**
 * Names both the stored section and the socket.io room, so the two match: room 1 and section 2
 * give 1/2.
 */
const keyOf = ({ roomId, sectionId }: SectionRequest): string => `${roomId}/${sectionId}`;
