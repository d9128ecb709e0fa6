import type { IncomingMessage, Server as HttpServer } from 'node:http';
import type { Duplex } from 'node:stream';
import { clearInterval, setInterval } from 'node:timers'; // a test's page has others
import { WebSocketServer, type WebSocket } from 'ws';
import { Service } from '../server.ts';

/** A client's socket. */
export class Connection {
  readonly query: URLSearchParams;
  readonly #socket: WebSocket;

  constructor(socket: WebSocket, query: URLSearchParams) {
    this.#socket = socket;
    this.query = query;
  }

  /** A text is sent as it is. To a closed connection this sends nothing. */
  send(message: unknown): void {
    if (this.#socket.readyState !== this.#socket.OPEN) return;
    this.#socket.send(typeof message === 'string' ? message : JSON.stringify(message));
  }

  ping(): void {
    this.#socket.ping();
  }

  /** Ends it without a farewell, as a weak network does. */
  cut(): void {
    this.#socket.terminate();
  }
}

/**
 * A service that is spoken to over WebSockets. To connect is a request named `/`, and each message is one of its own:
 * they are logged and can be made to fail as those of other services. A status as a fault ends the connection.
 */
export abstract class SocketService extends Service {
  readonly #sockets = new WebSocketServer({ noServer: true });
  readonly #connections = new Set<Connection>();

  constructor(http: HttpServer, path: string) {
    super();
    this.on('GET', '/', () => 'Connect to this address by a WebSocket');
    http.on('upgrade', (request, socket, head) => {
      const url = new URL(request.url!, `ws://${request.headers.host}`);
      if (url.pathname === path) void this.#accept(request, socket, head, url);
    });
    // Clients give up a connection on which they hear nothing for 35 seconds.
    const pinging = setInterval(() => this.#connections.forEach((each) => each.ping()), 20_000);
    http.once('close', () => clearInterval(pinging));
  }

  /** The number of open connections. */
  get connected(): number {
    return this.#connections.size;
  }

  /** Ends all connections and refuses new ones, until `heal`. */
  goDown(): void {
    this.fail('/', 503);
    this.dropConnections();
  }

  dropConnections(): void {
    for (const connection of this.#connections) connection.cut();
  }

  /** Says which route handles a message, and whether the sender waits for its reply. */
  protected abstract read(message: object): { path: string; expectsReply: boolean };

  /** Why the client that asks for this address gets no service. */
  protected refusal?(address: URL): Promise<string | undefined>;

  protected abstract left(connection: Connection): void;

  async #accept(request: IncomingMessage, socket: Duplex, head: Buffer, address: URL): Promise<void> {
    const { headers } = request;
    const query = address.searchParams;
    socket.on('error', () => socket.destroy());
    const { ok, status } = await this.handle({ method: 'GET', path: '/', query, headers, body: undefined });
    if (!ok) {
      socket.end(`HTTP/1.1 ${status} Refused\r\nConnection: close\r\n\r\n`);
      return;
    }
    const refusal = await this.refusal?.(address);
    this.#sockets.handleUpgrade(request, socket, head, (opened) => {
      if (refusal) {
        opened.close(3000, refusal);
        return;
      }
      const connection = new Connection(opened, query);
      this.#connections.add(connection);
      opened.on('message', (data) => {
        // Nonsense, or a reply that breaks off.
        this.#receive(connection, headers, String(data)).catch(() => connection.cut());
      });
      opened.on('close', () => {
        this.#connections.delete(connection);
        this.left(connection);
      });
    });
  }

  async #receive(connection: Connection, headers: IncomingMessage['headers'], data: string): Promise<void> {
    const body = JSON.parse(data) as object;
    const { path, expectsReply } = this.read(body);
    const response = await this.handle({ method: 'POST', path, query: connection.query, headers, body, connection });
    if (!response.ok) connection.cut();
    else if (expectsReply) connection.send(await response.text());
  }
}
