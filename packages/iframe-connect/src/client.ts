import { EventEmitter } from 'eventemitter3';
import {
  connectTo,
  type Ask,
  type ClientRequests,
  type HandshakeReply,
  type Handlers,
  type HostRequests,
  type RpcCall,
  type StoredValue,
  type TransactionRecord,
} from './protocol.ts';

export interface IframeConnectClientOptions {
  /** The window that lends its wallet. By default it is the parent of this page. */
  targetWindow?: Window;
  /** The only origin that is trusted to be the host. By default any is. */
  targetDomain?: string | null;
  debug?: boolean;
}

export const IframeConnectClientEvent = {
  OnHandshakeSuccess: 'OnHandshakeSuccess',
  OnHandshakeFail: 'OnHandshakeFail',
} as const;

/** What each event tells. */
export interface IframeConnectClientEvent {
  OnHandshakeSuccess: [account: string, chainId: number, providerUrl: string | null];
  /** With the reply that names no account, or with the error. */
  OnHandshakeFail: [reason: unknown];
}

interface TimeLimit {
  /** In milliseconds. */
  timeoutMs?: number;
}

/**
 * Runs in a framed web app, and uses the wallet of the page around it. Construct it as soon as the page loads, or the
 * handshake is missed, and only once: two cut each other off. React calls components and effects twice, so do it
 * outside of them.
 *
 *     const wallet = new IframeConnectClient();
 *     wallet.on('OnHandshakeSuccess', async (account) => {
 *       const reply = await wallet.sign({ dataToSign: `I am ${account}` });
 *       console.log((reply as { signature: string }).signature);
 *     });
 *
 * The wallet's frame opens no dialog of the browser: `alert` and `prompt` do nothing, and `confirm` says "no" at once. Show
 * your own.
 */
export class IframeConnectClient extends EventEmitter<IframeConnectClientEvent> {
  handshaked = false;
  account: string | null = null;
  chainId: number | null = null;
  providerUrl: string | null = null;

  private readonly debug: boolean;
  private readonly askHost: Ask<HostRequests>;

  constructor({ targetWindow = window.parent, targetDomain = null, debug = false }: IframeConnectClientOptions = {}) {
    super();
    this.debug = debug;
    this.log('Registering listeners');
    const handlers: Handlers<ClientRequests> = {
      HandshakeReq: async (data) => {
        delete handlers.HandshakeReq; // a second one gets an error
        this.log('Event<HandshakeReq>', data);
        this.handshaked = true;
        void this.acknowledge();
        return undefined;
      },
    };
    this.askHost = connectTo(targetWindow, targetDomain, handlers);
  }

  /** Resolves with the node's whole JSON-RPC response, which may hold an error. */
  rpc({ method, params, timeoutMs = 10_000 }: RpcCall & TimeLimit): Promise<unknown> {
    return this.ask('rpc', 'RpcCallReq', { method, params }, timeoutMs);
  }

  sign({ dataToSign, timeoutMs = 3000 }: { dataToSign: string } & TimeLimit): Promise<unknown> {
    return this.ask('sign', 'SignReq', dataToSign, timeoutMs);
  }

  /** Completes and signs a transaction, but does not send it. */
  signTx({ tx, timeoutMs = 3000 }: { tx: TransactionRecord } & TimeLimit): Promise<unknown> {
    return this.ask('signTx', 'SignTxReq', tx, timeoutMs);
  }

  switch({ chainId, timeoutMs = 3000 }: { chainId: number } & TimeLimit): Promise<unknown> {
    return this.ask('switch', 'SwitchChainReq', { chainId }, timeoutMs);
  }

  load({ key, timeoutMs = 3000 }: { key: string } & TimeLimit): Promise<StoredValue | null> {
    return this.ask('load', 'StorageReadReq', { key }, timeoutMs);
  }

  persist({ key, value, timeoutMs = 3000 }: { key: string; value: string } & TimeLimit) {
    return this.ask('persist', 'StorageWriteReq', { key, value }, timeoutMs);
  }

  private async acknowledge(): Promise<void> {
    let reply: HandshakeReply | null;
    try {
      reply = await this.askHost('HandshakeAck', null);
    } catch (error) {
      this.emit('OnHandshakeFail', error);
      return;
    }
    if (!reply?.account) {
      this.emit('OnHandshakeFail', reply);
      return;
    }
    const { account, chainId, providerUrl } = reply;
    Object.assign(this, { account, chainId, providerUrl });
    this.emit('OnHandshakeSuccess', account, chainId, providerUrl);
  }

  private async ask<Name extends keyof HostRequests>(
    call: string,
    name: Name,
    data: HostRequests[Name]['data'],
    timeoutMs: number,
  ): Promise<HostRequests[Name]['reply'] | null> {
    const reply = await this.askHost(name, data, timeoutMs);
    this.log(`Callback<${call}>`, reply);
    return reply;
  }

  private log(line: string, ...data: unknown[]): void {
    if (this.debug) console.info(`[IframeConnectClient] ${line}`, ...data);
  }
}
