import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  createServer,
  type Server as HttpServer,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type ServerResponse,
} from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { buffer, text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { setTimeout } from 'node:timers/promises';
import { URLPattern } from 'node:url';
import type { Connection } from './services/socket-service.ts';

export interface ServiceRequest {
  /** The name to pass to `fail` and `asked`: the route's pattern (`/nft/:id`), or the JSON-RPC method. */
  name: string;
  method: string;
  path: string;
  /** The route's path parameters. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** Parsed, if it is JSON or a form with files. */
  body: unknown;
  /** The socket that it came over, if any. */
  connection?: Connection;
}

/** A request handler. Returns a `Response`, or a value to send as JSON; if it throws, an error reply is sent. */
export type Handler = (request: ServiceRequest) => unknown;

export type Fault =
  | number // replies with this HTTP status
  | Error // the service's normal error reply, with this message
  | 'silent' // never replies
  | 'cut off' // closes the connection halfway through the reply
  | 'no JSON'
  | { late: number | Promise<unknown> } // delays the reply by milliseconds, or until the promise resolves
  | Handler; // replaces the route's handler

interface Route {
  method: string;
  path: string;
  pattern: URLPattern;
  handler: Handler;
  isRpc: boolean;
  isFile?: boolean;
}

/**
 * A fake outside service: its routes, a log of its requests, and injected faults.
 *
 *     const faucet = new Service().on('GET', '/faucet/:network/:address', ({ params }) => pay(params.address));
 *     const node = new Service().rpc('/', ({ body }) => forward(body));   // returns the `result`
 *     const server = await startServer();
 *     server.add('/sandbox/faucet', faucet);                      // answers at server.url + '/sandbox/faucet/…'
 *
 *     faucet.fail('/faucet/:network/:address', 500);              // until faucet.heal()
 *     node.fail('eth_sendRawTransaction', new Error('nonce too low'), 1);   // the next one only
 *     node.asked('eth_call').length
 */
export class Service {
  readonly #routes: Route[] = [];
  readonly #faults = new Map<string, { fault: Fault; times: number }>();
  #log: ServiceRequest[] = [];

  /** Adds a route. The path may have parameters (`:id`) and end in `/*`. The first match wins. */
  on(method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE', path: string, handler: Handler): this {
    this.#routes.push({ method, path, pattern: new URLPattern({ pathname: path }), handler, isRpc: false });
    return this;
  }

  /**
   * Adds a route to a file, as plain web servers and storage hosts send it: browsers keep it for weeks, and a request
   * that needs permission first (CORS preflight) is refused.
   */
  file(path: string, handler: Handler): this {
    this.on('GET', path, handler);
    this.#routes.at(-1)!.isFile = true;
    return this;
  }

  hasFile(pathname: string): boolean {
    return this.#routes.some(({ isFile, pattern }) => isFile && pattern.test({ pathname }));
  }

  /** Adds a JSON-RPC 2.0 endpoint. A thrown error is sent with its `message`, `code` and `data`. */
  rpc(path: string, handler: (request: ServiceRequest & { body: RpcCall }) => unknown): this {
    this.#routes.push({
      method: 'POST',
      path,
      pattern: new URLPattern({ pathname: path }),
      handler: handler as Handler,
      isRpc: true,
    });
    return this;
  }

  /** Injects a fault into one route or JSON-RPC method (`'*'` for all), for `times` requests or until `heal`. */
  fail(name: string, fault: Fault, times = Infinity): void {
    this.#faults.set(name, { fault, times });
  }

  heal(name?: string): void {
    if (name) this.#faults.delete(name);
    else this.#faults.clear();
  }

  /** The requests received so far, oldest first. */
  asked(name?: string): readonly ServiceRequest[] {
    return name ? this.#log.filter((each) => each.name === name) : this.#log;
  }

  /** Clears the request log. */
  forget(): void {
    this.#log = [];
  }

  /** Resets the service: clears its faults and its request log. */
  calm(): void {
    this.heal();
    this.forget();
  }

  async handle(request: Omit<ServiceRequest, 'name' | 'params'>): Promise<Response> {
    const { path: pathname } = request;
    const method = request.method === 'HEAD' ? 'GET' : request.method;
    const route = this.#routes.find((route) => route.method === method && route.pattern.test({ pathname }));
    const call = request.body as Partial<RpcCall> | undefined;
    const matched: ServiceRequest = {
      ...request,
      name: route?.isRpc ? String(call?.method) : (route?.path ?? request.path),
      params: decodeParams(route?.pattern.exec({ pathname })?.pathname.groups),
    };
    this.#log.push(matched);

    const fault = this.#takeFault(matched.name);
    if (fault === 'silent') return new Promise(() => undefined);
    if (fault === 'no JSON') return new Response('<html><body>Please come back later</body></html>');
    if (typeof fault === 'number') return Response.json({ error: 'This fails on demand' }, { status: fault });
    if (!route) return Response.json({ error: 'Not found' }, { status: 404 });
    if (typeof fault === 'object' && 'late' in fault) {
      await (typeof fault.late === 'number' ? setTimeout(fault.late, undefined, { ref: false }) : fault.late);
    }
    const throwing = (error: Error) => () => {
      throw error;
    };
    const handler = fault instanceof Error ? throwing(fault) : typeof fault === 'function' ? fault : route.handler;
    const reply = await (route.isRpc ? respondRpc : respondPlain)(handler, matched);
    const response = route.isFile && reply.ok ? await asFile(reply, request.headers) : reply;
    return fault === 'cut off' ? cutOff(response) : response;
  }

  #takeFault(name: string): Fault | undefined {
    const key = this.#faults.has(name) ? name : '*';
    const injected = this.#faults.get(key);
    if (injected && --injected.times <= 0) this.#faults.delete(key);
    return injected?.fault;
  }
}

export interface RpcCall {
  id: unknown;
  method: string;
  params: unknown;
}

const decodeParams = (parts: Record<string, string | undefined> = {}): Record<string, string> =>
  Object.fromEntries(Object.entries(parts).map(([name, part = '']) => [name, decodeURIComponent(part)]));

// A bigint is sent as a decimal string.
const json = (value: unknown, status = 200): Response =>
  new Response(
    JSON.stringify(value, (_, member) => (typeof member === 'bigint' ? String(member) : member)),
    {
      status,
      headers: { 'content-type': 'application/json' },
    },
  );

async function respondPlain(handler: Handler, request: ServiceRequest): Promise<Response> {
  try {
    const value = await handler(request);
    return value instanceof Response ? value : json(value ?? null);
  } catch (error) {
    return json({ error: (error as Error).message }, 500);
  }
}

async function respondRpc(handler: Handler, request: ServiceRequest): Promise<Response> {
  const { id = null } = (request.body ?? {}) as Partial<RpcCall>;
  try {
    const result = (await handler(request)) ?? null;
    return result instanceof Response ? result : json({ jsonrpc: '2.0', id, result });
  } catch (error) {
    const { code = -32000, message, data } = error as Error & { code?: number; data?: unknown };
    return json({ jsonrpc: '2.0', id, error: { code, message, data } });
  }
}

const aYearAgo = new Date(Date.now() - 365 * 24 * 60 * 60 * 1000).toUTCString();

/** Says how old the file is, but not how long it may be kept. An unchanged one is not sent again. */
async function asFile(reply: Response, asked: IncomingHttpHeaders): Promise<Response> {
  const body = new Uint8Array(await reply.arrayBuffer());
  const etag = `"${createHash('sha1').update(body).digest('hex')}"`;
  const headers = { ...Object.fromEntries(reply.headers), etag, 'last-modified': aYearAgo };
  return asked['if-none-match'] === etag
    ? new Response(null, { status: 304, headers })
    : new Response(body, { headers });
}

async function cutOff(response: Response): Promise<Response> {
  const whole = new Uint8Array(await response.arrayBuffer());
  let sent = false;
  const half = new ReadableStream({
    pull(stream) {
      if (sent) stream.error(new Error('Cut off on demand'));
      else stream.enqueue(whole.slice(0, whole.length / 2));
      sent = true;
    },
  });
  return new Response(half, { status: response.status, headers: response.headers });
}

export interface Server {
  url: string;
  /** Mounts a service at a path; its routes are relative to that path. */
  add(path: string, service: Service): void;
  /** For a socket server to attach itself to. */
  http: HttpServer;
  stop(): Promise<void>;
}

/** Listens on this machine only; without a port, on a free one. */
export async function startServer(port = 0): Promise<Server> {
  const services = new Map<string, Service>();
  const server = createServer((request, reply) => {
    // Rejects only when the connection has closed, so no error reply can be sent.
    dispatch(services, request, reply).catch(() => reply.destroy());
  });
  const connections = new Set<Socket>(); // `closeAllConnections` leaves websockets open
  server.on('connection', (connection) => {
    connections.add(connection);
    connection.once('close', () => connections.delete(connection));
  });
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    add: (path, service) => void services.set(path.replace(/\/$/, ''), service),
    http: server,
    stop: () =>
      new Promise((stopped) => {
        server.close(() => stopped());
        for (const connection of connections) connection.destroy();
      }),
  };
}

async function dispatch(
  services: Map<string, Service>,
  request: IncomingMessage,
  reply: ServerResponse,
): Promise<void> {
  const { method = 'GET', headers } = request;
  const url = new URL(request.url!, 'http://localhost');
  const isUnder = (path: string): boolean => `${url.pathname}/`.startsWith(`${path}/`);
  const mount = [...services.keys()].filter(isUnder).sort((a, b) => b.length - a.length)[0];
  const service = mount === undefined ? undefined : services.get(mount);
  const path = url.pathname.slice(mount?.length) || '/';
  if (method === 'OPTIONS' && service?.hasFile(path)) {
    reply.writeHead(405).end();
    return;
  }
  reply.setHeader('access-control-allow-origin', '*');
  if (method === 'OPTIONS') {
    reply
      .setHeader('access-control-allow-methods', headers['access-control-request-method'] ?? '*')
      .setHeader('access-control-allow-headers', headers['access-control-request-headers'] ?? '*')
      .writeHead(204)
      .end();
    return;
  }
  if (!service) {
    reply.writeHead(404).end();
    return;
  }
  const response = await service.handle({
    method,
    path,
    query: url.searchParams,
    headers,
    body: await readBody(request),
  });
  reply.writeHead(response.status, Object.fromEntries(response.headers));
  await pipeline((response.body ?? []) as AsyncIterable<Uint8Array>, reply);
}

async function readBody(request: IncomingMessage): Promise<unknown> {
  const type = request.headers['content-type'];
  if (!type?.startsWith('multipart/form-data')) return parseIfJson(await text(request));
  return new Response(await buffer(request), { headers: { 'content-type': type } }).formData();
}

function parseIfJson(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    return body;
  }
}
