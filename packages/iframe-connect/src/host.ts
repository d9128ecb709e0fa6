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

/** No other key of the embedding page may begin with it. */
const storagePrefix = 'iframe-connect:';

/** In characters, of all values with their keys. The embedding page needs the rest: browsers keep about five million. */
const mostStored = 1_000_000;

export interface IframeConnectHostOptions {
  chain: {
    /** The node's address. */
    url?: string | null;
    getChainId(): Promise<number>;
    getGasPrice(): Promise<unknown>;
    getTransactionCount(address: string): Promise<number>;
    /** Passes a JSON-RPC request on to the node, and resolves with the whole response. */
    request(call: RpcCall & { jsonrpc: '2.0'; id: number }): Promise<unknown>;
  };
  signer: {
    address: string;
    sign(text: string): Promise<unknown>;
    signTransaction(transaction: TransactionRecord): Promise<unknown>;
    /** Rejects while the signer is locked. Asked before a transaction is completed, which takes time. */
    checkUnlocked?(): Promise<void>;
  };
  switcher?: (chainId: number) => Promise<unknown>;
  /** Prices a transaction that has no price, in wei. By default the node does. */
  gasPricer?: () => Promise<unknown>;
  gasLimit?: string;
  targetWindow: Window;
  /** The only origin that is served. By default any page in the target window is. */
  targetDomain?: string | null;
  debug?: boolean;
}

/**
 * Lends a wallet to the web app in a frame, which runs `IframeConnectClient`. It asks the user nothing: what the web app
 * wants signed is signed.
 */
export class IframeConnectHost extends EventEmitter {
  readonly account: string;
  /** Whether the web app has answered. Until then it gets null for each request. */
  handshaked = false;

  private readonly options: IframeConnectHostOptions;
  private readonly handlers: Handlers<HostRequests>;
  private readonly askClient: Ask<ClientRequests>;
  private acknowledge!: (isDone: true) => void;
  /** Resolves at the web app's answer, however late it comes. */
  readonly acknowledged = new Promise<true>((resolve) => (this.acknowledge = resolve));

  constructor(options: IframeConnectHostOptions) {
    super();
    if (!options.signer.address) throw new Error('Unable to get account from signer');
    this.account = options.signer.address;
    this.options = options;
    this.handlers = this.registerListeners();
    this.askClient = connectTo(options.targetWindow, options.targetDomain ?? null, this.handlers);
  }

  /** Asks the web app to answer. Rejects with false if it has not within `timeout` ms; a later answer still counts. */
  init(timeout = 750): Promise<true> {
    this.askClient('HandshakeReq', null).catch(() => undefined); // only the web app's own answer counts
    return new Promise((resolve, reject) => {
      const limit = setTimeout(() => reject(false), timeout);
      void this.acknowledged.then(resolve).finally(() => clearTimeout(limit));
    });
  }

  private registerListeners(): Handlers<HostRequests> {
    this.log('Registering listeners');
    return {
      HandshakeAck: () => this.onHandshakeAck(),
      RpcCallReq: this.afterHandshake('RpcCallReq', (call) => this.onRpcCallReq(call)),
      SignReq: this.afterHandshake('SignReq', (text) => this.options.signer.sign(text)),
      SignTxReq: this.afterHandshake('SignTxReq', (transaction) => this.onSignTxReq(transaction)),
      SwitchChainReq: this.afterHandshake('SwitchChainReq', ({ chainId }) => this.onSwitchChainReq(chainId)),
      StorageReadReq: this.afterHandshake('StorageReadReq', ({ key }) => this.onStorageReadReq(key)),
      StorageWriteReq: this.afterHandshake('StorageWriteReq', ({ key, value }) => this.onStorageWriteReq(key, value)),
    };
  }

  private afterHandshake<Data, Reply>(name: string, answer: (data: Data) => Promise<Reply>) {
    return async (data: Data): Promise<Reply | null> => {
      if (!this.handshaked) return null;
      this.log(`Event<${name}>`, data);
      return answer(data);
    };
  }

  private async onHandshakeAck(): Promise<HandshakeReply> {
    this.log('Event<HandshakeAck>', null);
    delete this.handlers.HandshakeAck; // a second one gets an error
    this.handshaked = true;
    this.acknowledge(true);
    const { chain } = this.options;
    return { account: this.account, chainId: await chain.getChainId(), providerUrl: chain.url || null };
  }

  private async onRpcCallReq({ method, params }: RpcCall): Promise<unknown> {
    return this.options.chain.request({ method, params, jsonrpc: '2.0', id: Date.now() });
  }

  private async onSignTxReq(transaction: TransactionRecord): Promise<unknown> {
    const { chain, signer, gasPricer, gasLimit = '500000' } = this.options;
    await signer.checkUnlocked?.();
    const { from } = transaction;
    if (!isMissing(from) && String(from).toLowerCase() !== this.account.toLowerCase()) {
      throw new Error(`Invalid sender '${from}'`);
    }
    const fill = async (member: keyof TransactionRecord, read: () => unknown): Promise<void> => {
      if (isMissing(transaction[member])) transaction[member] = await read();
    };
    await fill('from', () => this.account);
    await fill('chainId', () => chain.getChainId());
    await fill('gasPrice', () => (gasPricer ? gasPricer() : chain.getGasPrice()));
    await fill('gasLimit', () => gasLimit);
    await fill('nonce', () => chain.getTransactionCount(this.account));
    return signer.signTransaction(transaction);
  }

  private async onSwitchChainReq(chainId: number): Promise<unknown> {
    return this.options.switcher ? this.options.switcher(chainId) : { success: false, chainId };
  }

  private async onStorageReadReq(key: string): Promise<StoredValue> {
    const value = localStorage.getItem(storagePrefix + key);
    return value ? { success: true, value } : { success: false };
  }

  /** Fails when the web app's share of the storage is full. */
  private async onStorageWriteReq(key: string, value: string): Promise<{ success: true }> {
    const name = storagePrefix + key;
    const others = Object.entries(localStorage).filter(([each]) => each.startsWith(storagePrefix) && each !== name);
    if ([...others, name, value].join('').length > mostStored) throw new Error('This exceeds the quota of the web app');
    localStorage.setItem(name, value);
    return { success: true };
  }

  private log(line: string, ...data: unknown[]): void {
    if (this.options.debug) console.info(`[IframeConnectHost] ${line}`, ...data);
  }
}

/** The text "0" is a value. */
const isMissing = (value: unknown): boolean => value == null || value === 0 || value === '';
