import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { TransactionReceipt, ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { Subject, firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { getChainTypeFromNetwork, type ChainType } from '../../../../config/chain-types';
import { storageKeys } from '../../../../config/storage-keys';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { NativeStorageObservableCache } from '../../../core/platform/observable-cache-storage';
import { StorageService } from '../../../core/platform/storage.service';
import { KnownNetwork, certificateKeyOf, type ContractEventLog, type TokenSummary } from '../indexing/indexing-records';
import { keyOf } from '../reading/held-certificate';
import { readParties } from '../reading/read-parties';
import { recheckTimeout } from '../reading/read-timeout';

const ConfirmedTransfer = v.object({
  /** The address of the wallet that got the certificate, or gave it away. */
  wallet: v.string(),
  network: KnownNetwork,
  tokenId: v.string(),
  /** Only for a certificate that has come. */
  issuer: v.optional(v.string()),
  /** Where the transfer is on the chain. */
  block: v.optional(v.number()),
  /** When the indexing API first knew of it, by the server's clock. */
  knownSince: v.optional(v.number()),
});
export type ConfirmedTransfer = v.InferOutput<typeof ConfirmedTransfer>;

/** Milliseconds for which a transfer is remembered once the indexing API knows of it. */
const lifetime = 3_600_000;

interface ClaimedCertificate {
  network: Network;
  certificateId: ZerlinTokenId;
}

/**
 * The certificates that came to this phone's wallets or left them by a transaction of their own, from its confirmation
 * by the chain until an hour after the indexing API first knows of it: of several machines that answer for the API, one
 * can be behind another.
 */
@Injectable({ providedIn: 'root' })
export class ConfirmedTransfersService {
  private readonly zerlin = inject(ZerlinService);
  private readonly transfers = new NativeStorageObservableCache<ConfirmedTransfer[]>(
    inject(StorageService).nativeStorage,
    storageKeys.confirmedTransfers,
    [],
    v.array(ConfirmedTransfer),
  );
  private readonly recorded = new Subject<void>();

  /** Emits when a certificate has come or left. */
  readonly $recorded = this.recorded.asObservable();
  /** The certificates that claims of this run may still bring, by network and id. */
  private readonly awaited = new Set<string>();
  /** The certificates of this run's claims whose arrival has not been announced, by network and id. */
  private readonly claimed = new Set<string>();

  constructor() {
    this.zerlin.$mined.subscribe(({ wallet, receipt }) => {
      this.record(wallet, receipt).catch((error: unknown) => console.warn('A transfer was not recorded', error));
    });
  }

  get hasUnconfirmedClaim(): boolean {
    return this.awaited.size > 0;
  }

  /** Runs the claim of a certificate, which the chain may still confirm after an `UnconfirmedError`. */
  async duringClaim<T>(certificate: ClaimedCertificate, claim: () => Promise<T>): Promise<T> {
    const mayComeAnyway = this.awaited.has(keyOf(certificate)); // by an earlier try
    this.claimed.add(keyOf(certificate));
    this.setAwaited(certificate, true);
    try {
      const result = await claim();
      this.setAwaited(certificate, false);
      return result;
    } catch (error) {
      if (!isUnconfirmed(error)) this.setAwaited(certificate, mayComeAnyway);
      throw error;
    }
  }

  /** Whether a claim may still bring the certificate, although nobody has confirmed it. */
  setAwaited(certificate: ClaimedCertificate, isAwaited: boolean): void {
    if (isAwaited) this.awaited.add(keyOf(certificate));
    else this.awaited.delete(keyOf(certificate));
  }

  /** Whether the user has claimed what has come. True once for each claim. */
  takeClaim(transfer: ContractEventLog): boolean {
    const key = certificateKeyOf(transfer);
    this.awaited.delete(key);
    return this.claimed.delete(key);
  }

  /** What is remembered of one wallet. Those that have come have an `issuer`. */
  async listOf(chainType: ChainType, wallet: string): Promise<ConfirmedTransfer[]> {
    return (await firstValueFrom(this.transfers.get())).filter(
      (transfer) => transfer.wallet === wallet && getChainTypeFromNetwork(transfer.network) === chainType,
    );
  }

  /** What the indexing API may not know yet of one wallet. All else is forgotten. */
  async latestOf(chainType: ChainType, wallet: string): Promise<ConfirmedTransfer[]> {
    const all = await this.listOf(chainType, wallet);
    const latest = all.filter((transfer) => !isOver(transfer));
    if (latest.length < all.length) {
      void this.transfers.update((transfers) => transfers.filter((transfer) => !isOver(transfer)));
    }
    return latest;
  }

  /**
   * Corrects the indexing API's list of owned certificates by the transfers from `latestOf`. Where the two contradict
   * each other the chain is asked, and without its answer the transfers hold.
   */
  async correct(listed: TokenSummary[], known: ConfirmedTransfer[]): Promise<TokenSummary[]> {
    const checked = new Map(
      await Promise.all(known.map(async (transfer) => [transfer, await this.check(transfer, listed)] as const)),
    );
    const updated = (transfers: ConfirmedTransfer[]): ConfirmedTransfer[] =>
      transfers.map((transfer) => checked.get(transfer) ?? transfer);
    if (known.some((transfer) => checked.get(transfer) !== transfer)) void this.transfers.update(updated);
    return afterTransfers(listed, updated(known));
  }

  private async record(wallet: ZerlinWallet, receipt: TransactionReceipt): Promise<void> {
    const { transfersInReceipt } = await import('./transfers-in-receipt');
    for (const transfer of await transfersInReceipt(wallet, receipt)) {
      const isOther = (other: ConfirmedTransfer): boolean =>
        other.wallet !== transfer.wallet || !isSame(other, transfer);
      await this.transfers.update((all) => [...all.filter(isOther), transfer]);
      this.recorded.next();
    }
  }

  /** What is to be remembered from now on: the transfer, or a later one back. */
  private async check(transfer: ConfirmedTransfer, listed: readonly TokenSummary[]): Promise<ConfirmedTransfer> {
    const token = listed.find((each) => isSame(each, transfer));
    const isKnown = !!token === hasCome(transfer);
    const hasChanged = isKnown ? transfer.knownSince === undefined : await this.isUndone(transfer);
    if (!hasChanged) return transfer;
    // The list is right. Another machine may not know that yet.
    return { ...transfer, issuer: token?.issuer, knownSince: serverClock.now() };
  }

  /** Whether the certificate has gone again, or come back. False if no node that knows of the transfer can be asked. */
  private isUndone(transfer: ConfirmedTransfer): Promise<boolean> {
    const { wallet, network, tokenId, block } = transfer;
    const ask = async () => readParties(await this.zerlin.waitForWallet(network), tokenId, block);
    return withTimeout(recheckTimeout, ask()).then(
      ({ owner }) => isSameAddress(owner, wallet) !== hasCome(transfer),
      () => false,
    );
  }
}

/** The list without the certificates that have left, and with those that have come. */
export function afterTransfers(listed: readonly TokenSummary[], transfers: ConfirmedTransfer[]): TokenSummary[] {
  const left = transfers.filter((transfer) => !hasCome(transfer));
  const missing = transfers.filter((transfer) => !listed.some((token) => isSame(token, transfer)));
  const arrived = missing.flatMap(({ network, tokenId, issuer }) => (issuer ? [{ network, tokenId, issuer }] : []));
  return [...untouchedBy(left, listed), ...arrived];
}

export const untouchedBy = (transfers: ConfirmedTransfer[], listed: readonly TokenSummary[]): TokenSummary[] =>
  listed.filter((token) => !transfers.some((transfer) => isSame(token, transfer)));

/** Whether the transfer may be forgotten. Not before the server's time is known: the device's clock can be days off. */
const isOver = ({ knownSince }: ConfirmedTransfer): boolean =>
  knownSince !== undefined && serverClock.isKnown && Math.abs(serverClock.now() - knownSince) >= lifetime;

const hasCome = ({ issuer }: ConfirmedTransfer): boolean => issuer !== undefined;

/** An id may be a number in one place and a text in the other. */
const isSame = (token: Pick<TokenSummary, 'network' | 'tokenId'>, other: ConfirmedTransfer): boolean =>
  token.network === other.network && String(token.tokenId) === other.tokenId;
