import { Injectable, computed, inject, signal } from '@angular/core';
import { ChainClient, NodeError, isRecord, isSameAddress } from '@zerlin/zerlinjs/kit';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { isHex, keccak256, parseGwei, size, type Hex, type TransactionSerializable } from 'viem';
import { privateKeyToAccount, type PrivateKeyAccount } from 'viem/accounts';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { withTimeout } from '../../../core/helpers/with-timeout';
import { getProviderOfChain } from './chain-utils';
import { askForGas, readTransaction, type DappTransaction } from './dapp-transaction';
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

export const addressMismatch = 'Address requested does not match active account';

export interface CallRequest {
  method: string;
  params: readonly unknown[];
}

/** The wallet's key on one chain. */
interface Signer {
  account: PrivateKeyAccount;
  chainId: number;
  /** Null on a chain that the wallet has no node of: there it can only sign. */
  node: ChainClient | null;
}

/** For each question to the node. */
const nodeTimeLimit = 15_000;
/** More than all questions of one transaction may take. */
const turnTimeLimit = 90_000;

/** Signs and sends with the wallet's key what dApps ask for. Its callers have asked the user. */
@Injectable({ providedIn: 'root' })
export class WalletConnectRequestHandlerService {
  private readonly zerlin = inject(ZerlinService);
  private readonly connected = signal({ account: null as string | null, chainId: -1, rpcUrl: null as string | null });
  private signer?: Signer;

  /** Of the last chain on which the wallet could send. */
  readonly account = computed(() => this.connected().account);
  readonly chainId = computed(() => this.connected().chainId);
  readonly rpcUrl = computed(() => this.connected().rpcUrl);

  /** Puts the signer on the chain, with the wallet's current key. False when it can only sign there, not send. */
  async init(chainId = 1): Promise<boolean> {
    return this.use(await this.signerOn(chainId));
  }

  /** False, and without effect, for a chain that the wallet does not serve. */
  async trySwitchChain(chainId: number): Promise<boolean> {
    if (!(await getProviderOfChain(chainId))) return false;
    return this.signer?.chainId === chainId || this.init(chainId);
  }

  /**
   * Puts the signer on the chain, then runs `carryOut`. One queue for both protocol versions: only this step, after the
   * user's consent, waits for others. Rejects when it takes too long, and the next one starts.
   */
  inTurn<T>(chainId: number, carryOut: () => Promise<T>): Promise<T> {
    return runInQueue(this, async () => {
      this.use(await this.signerOn(chainId));
      return withTimeout(turnTimeLimit, carryOut());
    });
  }

  /** Carries out a request of WalletConnect 1. `errorMsg` is a refusal; every other failure rejects. */
  async handleRequest({ method, params }: CallRequest): Promise<{ result?: string | null; errorMsg?: string }> {
    const [first, second] = params;
    switch (method) {
      case 'eth_sendTransaction':
        return this.ifOwn(addressOf(first), async () => (await this.sendTransaction(first)).hash || null);
      case 'eth_signTransaction':
        return this.ifOwn(addressOf(first), () => this.signTransaction(first));
      case 'eth_sign':
        return this.ifOwn(first, () => this.signMessage(second));
      case 'eth_signTypedData':
        return this.ifOwn(first, () => this.signTypedData(second));
      case 'personal_sign':
        return this.ifOwn(second, () => this.signPersonalMessage(first));
      case 'wallet_switchEthereumChain': {
        const switched = await this.trySwitchChain(Number(isRecord(first) ? first['chainId'] : undefined));
        return switched ? { result: null } : { errorMsg: 'Unable to switch to requested chain' };
      }
      default:
        return {};
    }
  }

  /** The signature of `eth_sign`: 32 bytes are signed as they are, others as a personal message. */
  async signMessage(data: unknown): Promise<Hex> {
    if (!isBytes(data)) throw new Error('This is no hex text');
    return size(data) === 32 ? this.ready().account.sign({ hash: data }) : this.signPersonalMessage(data);
  }

  /** Hex text is signed as the bytes that it spells, any other text as UTF-8. */
  async signPersonalMessage(data: unknown): Promise<Hex> {
    if (typeof data !== 'string') throw new Error('This is no message');
    return this.ready().account.signMessage({ message: isBytes(data) ? { raw: data } : data });
  }

  /** Takes EIP-712 data as JSON text. */
  async signTypedData(json: unknown): Promise<Hex> {
    const { domain, types, message, primaryType } = JSON.parse(json as string);
    return this._signTypedData(domain, types, message, primaryType);
  }

  /** Takes the parts of EIP-712 data as the dApp gave them. */
  async _signTypedData(domain: unknown, types: unknown, message: unknown, primaryType?: unknown): Promise<Hex> {
    const { account, chainId } = this.ready();
    return account.signTypedData(readTypedData({ domain, types, message, primaryType }, chainId));
  }

  /** Reads a transaction of WalletConnect 1, whose `gasPrice` the wallet has set, in gwei. */
  formatTransaction(given: unknown): DappTransaction {
    if (!isRecord(given)) throw new Error('This is no transaction');
    const { gasPrice, maxFeePerGas, maxPriorityFeePerGas, ...rest } = given;
    const { nonce, ...transaction } = readTransaction(rest, this.ready().chainId);
    // These dApps write 0 for "the next one".
    return { ...transaction, nonce: nonce || undefined, gasPrice: parseGwei(Number(gasPrice).toFixed(9)) };
  }

  signTransaction = async (given: unknown): Promise<Hex> => this._signTransaction(this.formatTransaction(given));

  sendTransaction = async (given: unknown): Promise<{ hash: Hex }> =>
    this._sendTransaction(this.formatTransaction(given));

  /** What the transaction lacks is completed by the chain's node. */
  async _signTransaction(transaction: DappTransaction): Promise<Hex> {
    const signer = this.ready();
    return signer.account.signTransaction(await complete(signer, transaction));
  }

  async _sendTransaction(transaction: DappTransaction): Promise<{ hash: Hex }> {
    const signer = this.ready();
    const node = nodeOf(signer);
    const signed = await signer.account.signTransaction(await complete(signer, transaction));
    return { hash: await broadcast(node, signed) };
  }

  private async ifOwn(address: unknown, carryOut: () => Promise<string | null>) {
    if (typeof address !== 'string') throw new Error('This request names no account');
    if (!isSameAddress(address, this.ready().account.address)) return { errorMsg: addressMismatch };
    return { result: await carryOut() };
  }

  private ready(): Signer {
    if (!this.signer) throw new Error('The signer is on no chain yet');
    return this.signer;
  }

  private use(signer: Signer): boolean {
    this.signer = signer;
    if (!signer.node) return false;
    this.connected.set({ account: signer.account.address, chainId: signer.chainId, rpcUrl: signer.node.url });
    return true;
  }

  private async signerOn(chainId: number): Promise<Signer> {
    const { mnemnonic, privateKey } = await this.zerlin.waitForWallet(undefined, walletTimeout);
    if (!mnemnonic) throw new Error('This wallet has no recovery phrase');
    const url = await getProviderOfChain(chainId);
    const node = url ? new ChainClient(url, { timeLimit: nodeTimeLimit }) : null;
    return { account: privateKeyToAccount(privateKey as Hex), chainId, node };
  }
}

const addressOf = (transaction: unknown): unknown => (isRecord(transaction) ? transaction['from'] : undefined);

/** Hex text of whole bytes. viem also takes an odd number of digits, and signs others than it was given. */
const isBytes = (data: unknown): data is Hex => isHex(data) && data.length % 2 === 0;

function nodeOf({ node, chainId }: Signer): ChainClient {
  if (!node) throw new Error(`There is no node of chain ${chainId}`);
  return node;
}

async function complete(signer: Signer, transaction: DappTransaction): Promise<TransactionSerializable> {
  const { account, chainId } = signer;
  const { from = account.address, to, data, value, gasPrice, maxFeePerGas, maxPriorityFeePerGas } = transaction;
  if (!isSameAddress(from, account.address)) throw new Error(addressMismatch);
  if ((transaction.chainId ?? chainId) !== chainId) throw new Error('This transaction is for another chain');

  const nonce = transaction.nonce ?? (await nodeOf(signer).getTransactionCount(from, 'pending'));
  const gas = transaction.gas ?? (await askForGas(nodeOf(signer), { ...transaction, from }));
  const call = { to, data, value, chainId, nonce, gas };
  if (maxFeePerGas === undefined) {
    return { ...call, type: 'legacy', gasPrice: gasPrice ?? BigInt(await nodeOf(signer).getGasPrice()) };
  }
  return { ...call, type: 'eip1559', maxFeePerGas, maxPriorityFeePerGas: maxPriorityFeePerGas ?? maxFeePerGas };
}

/** Sends once. Without an answer of the node nobody knows whether it has the transaction, so this asks. */
async function broadcast(node: ChainClient, signed: Hex): Promise<Hex> {
  try {
    return (await node.sendRawTransaction(signed)) as Hex;
  } catch (error) {
    if (error instanceof NodeError) throw error;
    const hash = keccak256(signed);
    if (await node.getTransaction(hash).catch(() => null)) return hash;
    throw new Error(`The node has not answered. Transaction ${hash} may have been sent: look before sending it again`);
  }
}
