import { CallOptions, connect, PenpalError, WindowMessenger, type Methods } from 'penpal';

/** What the web app asks of the host. A request's name is also its name on the wire, so it can't be changed. */
export interface HostRequests {
  HandshakeAck: { data: null; reply: HandshakeReply };
  RpcCallReq: { data: RpcCall; reply: unknown };
  SignReq: { data: string; reply: unknown };
  SignTxReq: { data: TransactionRecord; reply: unknown };
  SwitchChainReq: { data: { chainId: number }; reply: unknown };
  StorageReadReq: { data: { key: string }; reply: StoredValue };
  StorageWriteReq: { data: { key: string; value: string }; reply: { success: true } };
}

/** What the host asks of the web app. */
export interface ClientRequests {
  HandshakeReq: { data: null; reply: undefined };
}

export const IframeConnectEvent = {
  HandshakeReq: 'HandshakeReq',
  HandshakeAck: 'HandshakeAck',
  RpcCallReq: 'RpcCallReq',
  SignReq: 'SignReq',
  SignTxReq: 'SignTxReq',
  SwitchChainReq: 'SwitchChainReq',
  StorageReadReq: 'StorageReadReq',
  StorageWriteReq: 'StorageWriteReq',
} as const satisfies { [Name in keyof HostRequests | keyof ClientRequests]: Name };

export type IframeConnectEvent = keyof typeof IframeConnectEvent;

export interface HandshakeReply {
  account: string;
  chainId: number;
  /** The address of the host's node, if it has one. */
  providerUrl: string | null;
}

export interface RpcCall {
  method: string;
  params?: unknown;
}

type Quantity = number | string | null;

/** The host fills in those of these members that are missing. The others reach the signer as they are. */
export interface TransactionRecord {
  from?: string | null;
  chainId?: Quantity;
  gasPrice?: Quantity;
  gasLimit?: Quantity;
  nonce?: Quantity;
  [other: string]: unknown;
}

export type StoredValue = { success: true; value: string } | { success: false };

type Requests<Names extends string> = Record<Names, { data: unknown; reply: unknown }>;

/** Null is the host's reply before the handshake. */
export type Handlers<All extends Requests<keyof All & string>> = {
  [Name in keyof All]?: (data: All[Name]['data']) => Promise<All[Name]['reply'] | null>;
};

/** Sends a request once the other side runs. A time limit in ms covers that wait, too. */
export type Ask<All extends Requests<keyof All & string>> = <Name extends keyof All & string>(
  name: Name,
  data: All[Name]['data'],
  timeLimit?: number,
) => Promise<All[Name]['reply'] | null>;

/**
 * Connects to a page in another window, and again after that is reloaded. With an `origin`, a page of any other is
 * neither heard nor answered.
 */
export function connectTo<All extends Requests<keyof All & string>>(
  remoteWindow: Window,
  origin: string | null,
  handlers: Methods,
): Ask<All> {
  const messenger = new WindowMessenger({ remoteWindow, allowedOrigins: [origin ?? '*'] });
  const listen = (event: MessageEvent): void => {
    // A removed frame would stay in memory, with all of its web app.
    if (remoteWindow.closed) {
      window.removeEventListener('message', listen);
      connection.destroy();
      return;
    }
    // Penpal doesn't answer a page of another origin either, but lets it switch the connection to an older protocol.
    if (event.source === remoteWindow && origin && event.origin !== origin) event.stopImmediatePropagation();
  };
  window.addEventListener('message', listen);
  const connection = connect<Record<string, (data: unknown) => unknown>>({ messenger, methods: handlers });
  const connected = connection.promise;
  connected.catch(() => undefined); // each request reports it

  return async (name, data, timeLimit) => {
    const start = performance.now();
    const remote = await (timeLimit === undefined ? connected : within(timeLimit, connected, name));
    const timeout = timeLimit && Math.max(0, timeLimit - (performance.now() - start));
    return (await remote[name]!(data, new CallOptions({ timeout }))) as never;
  };
}

function within<Value>(timeLimit: number, answer: Promise<Value>, request: string): Promise<Value> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(
      () => reject(new PenpalError('METHOD_CALL_TIMEOUT', `Nobody was there to answer ${request} in ${timeLimit} ms`)),
      timeLimit,
    );
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
