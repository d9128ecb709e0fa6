import { parseDocument, readDocument, TooLargeError } from './bounded-document.ts';
import { isRecord } from './helpers.ts';
import { UnreachableError } from './unreachable-error.ts';

export interface RequestConfiguration {
  /** GET when absent. */
  method?: string;
  headers?: Record<string, string>;
  /** Sent as JSON. */
  data?: unknown;
  /** Alias of `data`. */
  body?: unknown;
}

export interface ReadOptions {
  /** For a server that anybody can name: fails for a reply that would take long to read. */
  isBounded?: boolean;
  /** In milliseconds. */
  timeLimit?: number;
  /** By default the browser asks the server each time, also for a file that it has kept. */
  cache?: RequestCache;
}

/** Performs a request and resolves with the reply's body, parsed if it is JSON. */
export type HttpFetch = (url: string, config?: RequestConfiguration, options?: ReadOptions) => Promise<unknown>;

/** Gives the `Date` header of a server's answer, whatever its status, or nothing where that is hidden. */
export type DateReader = (url: string) => Promise<string | null | undefined>;

/** Runs before every request and may change its URL or configuration. */
export type HttpRequestInterceptor = (
  url: string,
  config?: RequestConfiguration,
) => InterceptedRequest | Promise<InterceptedRequest>;

export interface InterceptedRequest {
  url: string;
  config?: RequestConfiguration;
}

export interface RpcReply {
  jsonrpc: string;
  id: string;
  result?: unknown;
  error?: unknown;
}

/** The server has answered a JSON-RPC call, with an error. */
export class RpcRefusalError extends Error {}

class StatusError extends Error {
  readonly status: number;

  constructor(url: string, status: number) {
    super(`${url} answered with status ${status}`);
    this.status = status;
  }
}

/** A server that is busy, or waited too long for the request, may give the document later. */
const passingStatuses = new Set([408, 425, 429]);

/** Whether the server has answered that it gives no such document, or gave one that is too large to be read. */
export const isRefusedRead = (error: unknown): boolean =>
  error instanceof RpcRefusalError ||
  error instanceof TooLargeError ||
  (error instanceof StatusError && error.status >= 400 && error.status < 500 && !passingStatuses.has(error.status));

/** The SDK's HTTP client, for everything but requests to the node. */
export class ZerlinHttpClient {
  /** Timeout of the default `httpFetch`, in milliseconds. */
  timeLimit = 30_000;
  httpFetch: HttpFetch = (url, config, options) => fetchBody(url, config, { timeLimit: this.timeLimit, ...options });
  httpRequestInterceptor?: HttpRequestInterceptor;
  /** Absent with a `httpFetch` of the host app, which gives no headers. */
  dateReader?: DateReader = fetchDate;

  static get defaultConfig(): RequestConfiguration {
    return { method: 'GET', headers: { 'Content-Type': 'application/json' } };
  }

  setRequestInterceptor(interceptor: HttpRequestInterceptor): this {
    this.httpRequestInterceptor = interceptor;
    return this;
  }

  setHttpFetch(httpFetch: HttpFetch): this {
    this.httpFetch = httpFetch;
    this.dateReader = undefined;
    return this;
  }

  async readDate(url: string): Promise<string | null | undefined> {
    const request = this.httpRequestInterceptor ? await this.httpRequestInterceptor(url) : { url };
    return this.dateReader?.(request.url);
  }

  async fetch(
    url: string,
    config: RequestConfiguration = ZerlinHttpClient.defaultConfig,
    options?: ReadOptions,
  ): Promise<unknown> {
    if (config.body) config.data = config.body;
    const request = this.httpRequestInterceptor ? await this.httpRequestInterceptor(url, config) : { url, config };

    let reply: Promise<unknown>;
    try {
      reply = this.httpFetch(request.url, request.config, options);
    } catch (error) {
      console.warn('Error on fetch', request.url, withoutCredentials(request.config));
      throw error;
    }
    return reply;
  }

  /**
   * Takes a file that the browser has kept, maybe for weeks, or that the page has preloaded. In its place the browser can
   * have kept an error page or a redirect, some of them for ever: then the server is asked.
   */
  async fetchKept(url: string, isWanted: (reply: unknown) => boolean): Promise<unknown> {
    const kept = await this.fetch(url, undefined, { cache: 'default' }).catch((error: Error) => {
      // A silent server would be waited for twice. Until version 123, Chrome calls a timeout an AbortError.
      if (/^(Timeout|Abort)Error$/.test(String((error.cause as Error | undefined)?.name))) throw error;
    });
    // Asked whether it has changed, a server can say no for a kept page that is newer than the file.
    return isWanted(kept) ? kept : this.fetch(url, undefined, { cache: 'reload' });
  }

  /** Reads what an issuer, and so anybody, has published. */
  readonly fetchDocument = (url: string): Promise<unknown> => this.fetch(url, undefined, { isBounded: true });

  /** Calls a JSON-RPC method of an issuer's server; a string `result` is parsed as JSON. */
  async RPCCall(endpoint: string, method: string, params: object): Promise<RpcReply> {
    const request = this.RPCConfigurationFactory(endpoint, method, params);
    const reply = (await this.fetch(endpoint, request, { isBounded: true })) as RpcReply;
    // Otherwise an error page with status 200 would count as "stored" or as "no content". So would a server's greeting:
    // a redirect, such as one from http to https, turns the call into a GET.
    if (!isRpcReply(reply)) throw new Error(`${endpoint} gave no JSON-RPC reply`);
    if (reply.error) throw new RpcRefusalError(JSON.stringify(reply.error));
    if (reply.result && typeof reply.result === 'string') reply.result = parseDocument(reply.result);
    return reply;
  }

  RPCConfigurationFactory(endpoint: string, method: string, params: object): RequestConfiguration {
    return {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      data: { jsonrpc: '2.0', method, params, id: ZerlinHttpClient.createKeyFromURL(endpoint, params) },
    };
  }

  /** The JSON-RPC id: a hash of URL and parameters, so it is the same in every wallet. */
  static createKeyFromURL(url: unknown, config: unknown): string {
    return String(hash([url, config].map((part) => JSON.stringify(part) ?? '').join('')));
  }
}

const membersOfRpc = ['jsonrpc', 'id', 'result', 'error'];

/** Some servers leave out the version, the id or an empty result, or all of them. A greeting has other members. */
export const isRpcReply = (reply: unknown): boolean =>
  isRecord(reply) && (!Object.keys(reply).length || membersOfRpc.some((name) => name in reply));

/** Resolves with the reply's body, parsed if it is JSON. */
export async function fetchBody(
  url: string,
  config: RequestConfiguration = {},
  { isBounded = false, timeLimit = 30_000, cache = 'no-cache' }: ReadOptions = {},
): Promise<unknown> {
  const headers = new Headers(config.headers);
  // A browser would ask the server for permission first (CORS preflight), which static hosts refuse.
  if (config.data === undefined) headers.delete('Content-Type');
  const request = fetch(url, {
    method: config.method ?? 'GET',
    headers,
    body: config.data === undefined ? undefined : JSON.stringify(config.data),
    signal: AbortSignal.timeout(timeLimit),
    cache, // as a header it would need permission, too
  });
  const reply = await request.catch(throwUnreachable);
  if (!reply.ok) throw new StatusError(url, reply.status);

  const text = await (isBounded ? readDocument(reply) : reply.text()).catch(throwUnreachable);
  try {
    return isBounded ? parseDocument(text) : JSON.parse(text);
  } catch (error) {
    if (error instanceof TooLargeError) throw error;
    return text;
  }
}

/** For a request that has failed or timed out, also while its reply was on the way. */
function throwUnreachable(error: Error): never {
  throw error instanceof TooLargeError ? error : new UnreachableError(error.message, { cause: error });
}

/** A browser hides the header of another origin unless that server exposes it. */
const fetchDate: DateReader = async (url) => (await fetch(url, { cache: 'no-store' })).headers.get('date');

/** Blanks access tokens and signed proofs, so that the request can be logged. */
function withoutCredentials(config: RequestConfiguration = {}): unknown {
  const secret = /^(authorization|authentification)$/i;
  return JSON.parse(JSON.stringify(config, (name, value: unknown) => (secret.test(name) ? '' : value)));
}

function hash(text: string): number {
  if (!text) return 1;
  let sum = 0;
  for (let position = text.length - 1; position >= 0; position--) {
    const unit = text.charCodeAt(position);
    sum = ((sum << 6) & 0xfffffff) + unit + (unit << 14);
    const high = sum & 0xfe00000;
    if (high) sum ^= high >> 21;
  }
  return sum;
}
