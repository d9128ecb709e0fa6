import { Injectable, computed, inject, signal } from '@angular/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { ChainClient, isRecord } from '@zerlin/zerlinjs/kit';
import { runInQueue, withTimeout } from '@zerlin/zerlinjs/promise';
import { isHex, size, type Hex } from 'viem';
import { privateKeyToAccount } from 'viem/accounts';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { getProviderOfChain } from './chain-utils';
import { gweiToWei, readPlainTransaction, type DappTransaction } from './dapp-transaction';
import { addressMismatch, sendTransaction, signTransaction, type Signer } from './signer';
import { readTypedData } from './typed-data';

/** The methods that `handleRequest` serves. */
export const supportedMethods = [
  'eth_sendTransaction',
  'eth_sign',
  'eth_signTypedData',
  'eth_signTransaction',
  'personal_sign',
  'wallet_switchEthereumChain',
] as const;

export interface CallRequest {
  method: string;
  params: readonly unknown[];
}

/** Milliseconds for each question to a node. */
const nodeTimeLimit = 15_000;
/** In ms, after which a turn of `inTurn` may no longer send a transaction. */
const sendingTimeLimit = 60_000;
/** Leaves time for a transaction to be sent and looked for, so that a time-out means that none was sent. */
const turnTimeLimit = sendingTimeLimit + 2 * nodeTimeLimit + 1_000;

/** Signs and sends with the wallet's key what dApps ask for. Its callers have asked the user. */
@Injectable({ providedIn: 'root' })
export class WalletConnectRequestHandlerService {
  private readonly zerlin = inject(ZerlinService);
  private readonly connection = signal({ account: null as string | null, chainId: -1, rpcUrl: null as string | null });
  private signer?: Signer;

  /** Account, chain and node belong to the last chain on which the wallet could send. */
  readonly account = computed(() => this.connection().account);
  readonly chainId = computed(() => this.connection().chainId);
  readonly rpcUrl = computed(() => this.connection().rpcUrl);

  /** Puts the signer on the chain, with the wallet's current key. False when it can only sign there, not send. */
  async init(chainId = 1): Promise<boolean> {
    return this.use(await this.signerOn(chainId));
  }

  /** False, and without effect, for a chain that the wallet has no node of. */
  async trySwitchChain(chainId: number): Promise<boolean> {
    if (!(await getProviderOfChain(chainId))) return false;
    return this.signer?.chainId === chainId || this.init(chainId);
  }

  /**
   * Puts the signer on the chain, then runs `carryOut`. One queue for both protocol versions: only this step, after the
   * user's consent, waits for others. One that hangs rejects after a while without having sent anything.
   */
  inTurn<T>(chainId: number, carryOut: () => Promise<T>): Promise<T> {
    return runInQueue(this, async () => {
      const signer = await this.signerOn(chainId);
      this.use(signer);
      const expiry = setTimeout(() => (signer.expired = true), sendingTimeLimit);
      return withTimeout(turnTimeLimit, carryOut()).finally(() => clearTimeout(expiry));
    });
  }

  /** Carries out a request of WalletConnect 1. `errorMsg` is a refusal; every other failure rejects. */
  async handleRequest({ method, params }: CallRequest): Promise<{ result?: string | null; errorMsg?: string }> {
    const [first, second] = params;
    const { from, chainId } = isRecord(first) ? first : {};
    switch (method) {
      case 'eth_sendTransaction':
        return this.ifOwn(from, async () => (await this.sendTransaction(first)).hash);
      case 'eth_signTransaction':
        return this.ifOwn(from, () => this.signTransaction(first));
      case 'eth_sign':
        return this.ifOwn(first, () => this.signMessage(second));
      case 'eth_signTypedData':
        return this.ifOwn(first, () => this.signTypedData(second));
      case 'personal_sign':
        return this.ifOwn(second, () => this.signPersonalMessage(first));
      case 'wallet_switchEthereumChain': {
        const switched = await this.trySwitchChain(Number(chainId));
        return switched ? { result: null } : { errorMsg: 'Unable to switch to requested chain' };
      }
      default:
        return {};
    }
  }

  /** The signature of `eth_sign`: 32 bytes are signed as they are, others as a personal message. */
  async signMessage(data: unknown): Promise<Hex> {
    if (!isBytes(data)) throw new Error('This is no hex text');
    return size(data) === 32 ? this.current().account.sign({ hash: data }) : this.signPersonalMessage(data);
  }

  /** Hex text is signed as the bytes that it spells, any other text as UTF-8. */
  async signPersonalMessage(data: unknown): Promise<Hex> {
    if (typeof data !== 'string') throw new Error('This is no message');
    return this.current().account.signMessage({ message: isBytes(data) ? { raw: data } : data });
  }

  /** Takes EIP-712 data as JSON text. */
  async signTypedData(json: unknown): Promise<Hex> {
    if (typeof json !== 'string') throw new Error('This typed data is no text');
    const { domain, types, message, primaryType } = JSON.parse(json);
    return this._signTypedData(domain, types, message, primaryType);
  }

  /** Takes the parts of EIP-712 data as the dApp gave them. */
  async _signTypedData(domain: unknown, types: unknown, message: unknown, primaryType?: unknown): Promise<Hex> {
    const { account, chainId } = this.current();
    return account.signTypedData(readTypedData({ domain, types, message, primaryType }, chainId));
  }

  /** Reads a transaction of WalletConnect 1, in which the wallet has replaced `gasPrice` by its own, in gwei. */
  formatTransaction(given: unknown): DappTransaction {
    const transaction = readPlainTransaction(given, this.current().chainId);
    const { gasPrice } = given as { gasPrice?: unknown };
    // These dApps write a nonce of 0 for "the next one".
    return { ...transaction, gasPrice: gweiToWei(gasPrice), nonce: transaction.nonce || undefined };
  }

  async signTransaction(given: unknown): Promise<Hex> {
    return this._signTransaction(this.formatTransaction(given));
  }

  async sendTransaction(given: unknown): Promise<{ hash: Hex }> {
    return this._sendTransaction(this.formatTransaction(given));
  }

  async _signTransaction(transaction: DappTransaction): Promise<Hex> {
    return signTransaction(this.current(), transaction);
  }

  /** Resolves once the chain's node has the transaction. An error says so when nobody knows whether it has it. */
  async _sendTransaction(transaction: DappTransaction): Promise<{ hash: Hex }> {
    return { hash: await sendTransaction(this.current(), transaction) };
  }

  private async ifOwn(address: unknown, carryOut: () => Promise<string>) {
    if (typeof address !== 'string') throw new Error('The request names no account');
    if (!isSameAddress(address, this.current().account.address)) return { errorMsg: addressMismatch };
    return { result: await carryOut() };
  }

  private current(): Signer {
    if (!this.signer) throw new Error('The signer is on no chain yet');
    return this.signer;
  }

  private use(signer: Signer): boolean {
    this.signer = signer;
    const { account, chainId, node } = signer;
    if (node) this.connection.set({ account: account.address, chainId, rpcUrl: node.url });
    return Boolean(node);
  }

  private async signerOn(chainId: number): Promise<Signer> {
    const { mnemnonic, privateKey } = await this.zerlin.waitForWallet(undefined, walletTimeout);
    if (!mnemnonic) throw new Error('The wallet has no recovery phrase');
    const url = await getProviderOfChain(chainId);
    const node = url ? new ChainClient(url, { timeLimit: nodeTimeLimit }) : undefined;
    return { account: privateKeyToAccount(privateKey as Hex), chainId, node };
  }
}

/** Hex text of whole bytes. viem takes an odd number of digits too, and signs others than it was given. */
const isBytes = (data: unknown): data is Hex => isHex(data) && data.length % 2 === 0;
