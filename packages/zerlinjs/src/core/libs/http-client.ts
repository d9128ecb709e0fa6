export interface RequestConfiguration {
  /** GET when absent. */
  method?: string;
  headers?: Record<string, string>;
  /** Sent as JSON. */
  data?: unknown;
  /** Second name of `data`. */
  body?: unknown;
}

/** Performs a request and resolves with the reply's body, JSON as the value it denotes. */
export type HttpFetch = (url: string, config?: RequestConfiguration) => Promise<unknown>;

/** Sees every request before it leaves and may send it elsewhere or otherwise. */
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

/** The SDK's only door to HTTP. */
export class ZerlinHttpClient {
  /** Milliseconds after which the default `httpFetch` gives up. */
  timeLimit = 30_000;
  httpFetch: HttpFetch = (url, config) => fetchBody(url, config, this.timeLimit);
  httpRequestInterceptor?: HttpRequestInterceptor;

  static get defaultConfig(): RequestConfiguration {
    return { method: 'GET', headers: { 'Content-Type': 'application/json' } };
  }

  setRequestInterceptor(interceptor: HttpRequestInterceptor): this {
    this.httpRequestInterceptor = interceptor;
    return this;
  }

  setHttpFetch(httpFetch: HttpFetch): this {
    this.httpFetch = httpFetch;
    return this;
  }

  async fetch(url: string, config: RequestConfiguration = ZerlinHttpClient.defaultConfig): Promise<unknown> {
    if (config.body) config.data = config.body;
    const request = this.httpRequestInterceptor ? await this.httpRequestInterceptor(url, config) : { url, config };

    let reply: Promise<unknown>;
    try {
      reply = this.httpFetch(request.url, request.config);
    } catch (error) {
      console.warn('Error on fetch', request.url, withoutCredentials(request.config));
      throw error;
    }
    return reply;
  }

  /** Calls a method of an issuer's server; `result` comes decoded when the server sent it as text. */
  async RPCCall(endpoint: string, method: string, params: object): Promise<RpcReply> {
    const reply = (await this.fetch(endpoint, this.RPCConfigurationFactory(endpoint, method, params))) as RpcReply;
    // A page of excuses with status 200 would pass for "stored", or for "there is no content".
    if (typeof reply !== 'object' || reply === null) throw new Error(`${endpoint} gave no JSON-RPC reply`);
    if (reply.error) throw new Error(JSON.stringify(reply.error));
    if (reply.result && typeof reply.result === 'string') reply.result = JSON.parse(reply.result);
    return reply;
  }

  RPCConfigurationFactory(endpoint: string, method: string, params: object): RequestConfiguration {
    return {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      data: { jsonrpc: '2.0', method, params, id: ZerlinHttpClient.createKeyFromURL(endpoint, params) },
    };
  }

  /** The same request has the same id, in every wallet. */
  static createKeyFromURL(url: unknown, config: unknown): string {
    return String(hash([url, config].map((part) => JSON.stringify(part) ?? '').join('')));
  }
}

async function fetchBody(url: string, config: RequestConfiguration = {}, timeLimit: number): Promise<unknown> {
  const reply = await fetch(url, {
    method: config.method ?? 'GET',
    headers: config.headers,
    body: config.data === undefined ? undefined : JSON.stringify(config.data),
    signal: AbortSignal.timeout(timeLimit),
  });
  if (!reply.ok) throw new Error(`${url} answered with status ${reply.status}`);

  const text = await reply.text();
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** For the log: a token or a signed proof would let its reader in. */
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
