import type { Server as HttpServer } from 'node:http';
import { SocketService, type Connection } from './socket-service.ts';

interface Message {
  topic: string;
  type: 'pub' | 'sub' | 'ack';
  payload: string;
  /** Whether the reader's phone is not to be woken. */
  silent: boolean;
}

/**
 * A bridge of WalletConnect 1. Passes sealed messages on by their topic; those without a reader wait for one.
 *
 *     bridge.fail('/pub', 'silent', 1);   // loses the next message
 */
export class Bridge extends SocketService {
  readonly #readers = new Map<string, Set<Connection>>();
  readonly #waiting = new Map<string, Message[]>();

  constructor(http: HttpServer, path: string) {
    super(http, path);
    this.on('POST', '/sub', ({ connection, body }) => {
      const { topic } = body as Message;
      this.#readers.set(topic, this.#readersOf(topic).add(connection!));
      for (const message of this.#waiting.get(topic) ?? []) connection!.send(message);
      this.#waiting.delete(topic);
    });
    this.on('POST', '/pub', ({ body }) => {
      const message = body as Message;
      const readers = this.#readersOf(message.topic);
      for (const reader of readers) reader.send(message);
      if (!readers.size) this.#waiting.set(message.topic, [...(this.#waiting.get(message.topic) ?? []), message]);
    });
    this.on('POST', '/ack', () => undefined);
  }

  protected override left(connection: Connection): void {
    for (const readers of this.#readers.values()) readers.delete(connection);
  }

  protected override read({ type }: Message) {
    return { path: `/${type}`, expectsReply: false };
  }

  #readersOf(topic: string): Set<Connection> {
    return this.#readers.get(topic) ?? new Set();
  }
}
