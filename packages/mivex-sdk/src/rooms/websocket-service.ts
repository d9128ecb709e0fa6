import type { Socket } from 'socket.io-client';
import { sha256, toBytes } from 'viem';
import { required, requiredDefined } from '../helpers/required.ts';
import type { RoomId } from '../models/index.ts';
import type { FetchRoomService } from '../network/fetch-room-service.ts';
import type { MessageService } from './message-service.ts';
import type { PayloadService } from './payload-service.ts';
import { descriptionOf, type Section } from './room-description.ts';

/** Receives the messages of the joined sections, over one socket for each notification server. */
export class WebsocketService {
  /** By the hash of the server's address. */
  readonly websockets = new Map<string, Socket>();
  readonly #joined = new Map<Socket, Map<string, Section>>();
  readonly #rooms: FetchRoomService;
  readonly #payload: PayloadService;
  readonly #messages: MessageService;

  constructor(rooms: FetchRoomService, payload: PayloadService, messages: MessageService) {
    this.#rooms = rooms;
    this.#payload = payload;
    this.#messages = messages;
  }

  /** Resolves once the request to join is emitted: the server does not answer it. */
  async joinSection({ roomId, sectionId }: Section): Promise<void> {
    await this.connectToWebSocket(roomId);
    await this.subscribeToRoom(roomId, sectionId);
  }

  async connectToWebSocket(roomId: RoomId): Promise<void> {
    const { notificationEndpoint } = await descriptionOf(roomId, this.#rooms);
    required(!!notificationEndpoint, 'there is no notification endpoint');
    const { io } = await import('socket.io-client');
    const hash = this.hashString(notificationEndpoint);
    if (this.websockets.has(hash)) return;
    this.websockets.set(hash, io(notificationEndpoint));
    this.setWsListeners(hash);
  }

  /** For a room that is connected. The client delivers the request as soon as the connection is up. */
  async subscribeToRoom(roomId: RoomId, sectionId: string): Promise<void> {
    const { notificationEndpoint } = await descriptionOf(roomId, this.#rooms);
    const socket = this.websockets.get(this.hashString(notificationEndpoint));
    requiredDefined(socket, 'there is no connection to this room');
    await this.#emitJoin(socket, { sectionId, roomId });
    this.#joined.get(socket)!.set(`${roomId}/${sectionId}`, { sectionId, roomId });
  }

  setWsListeners(hash: string): void {
    const socket = this.websockets.get(hash)!;
    const joined = new Map<string, Section>();
    this.#joined.set(socket, joined);
    socket.on('connect', () => console.info('ws is connected'));
    socket.on('message', (message: unknown) => this.#messages.emitMessage(message));
    socket.on('disconnect', () => {
      // The server has forgotten these. A join while offline is still in the client's buffer.
      const forgotten = [...joined.values()];
      socket.once('connect', () => {
        for (const section of forgotten) {
          this.#emitJoin(socket, section).catch((error: unknown) => console.error('Not joined again', error));
        }
      });
    });
  }

  hashString(text: string): string {
    return sha256(toBytes(text)).slice(2);
  }

  async #emitJoin(socket: Socket, { sectionId, roomId }: Section): Promise<void> {
    socket.emit('joinRoom', await this.#payload.hydratePayloadParameters({ sectionId, roomId }));
  }
}
