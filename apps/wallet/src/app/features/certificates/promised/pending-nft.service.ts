import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { Subject } from 'rxjs';
import * as v from 'valibot';
import { CHAIN_TYPE_DETAILED, getChainTypeFromNetwork, type ChainType } from '../../../../config/chain-types';
import { storageKeys } from '../../../../config/storage-keys';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { checksumAddress } from '../../../core/helpers/checksum-address';
import { AbsentKeyError } from '../../../core/native/absent-key';
import { StorageService } from '../../../core/platform/storage.service';
import { keyOf } from '../reading/held-certificate';
import { claimServerOf } from './claim-detour';
import type { DeferredClaimResult } from './deferred-claim';

export interface PendingNftRecord extends CertificateSummary {
  certificateId: number;
  /** Decides under which chain type the record is read. */
  network: Network;
  /** Decides under which chain type the record is removed. */
  chainType: ChainType;
  /** An ISO time. */
  addedToPendingAt: string;
  /** Who the chain named as the owner when it was first asked. */
  formerOwner?: string;
  /** What the chain has said in this run. */
  isRefuted?: boolean;
  /** It has left the list by its age. Only its ids are kept: an import would still lose the certificate. */
  isOverdue?: boolean;
}

/** The records in the native store, which no iPhone clears. */
interface Copy {
  wallet: string | null;
  records: readonly PendingNftRecord[];
}

/** Without a network, the same id on any network of the chain type counts. */
type Owned = readonly { certificateId: ZerlinTokenId; network?: Network }[];

const LOCAL_STORAGE_KEY = storageKeys.pendingNfts;
const LOCAL_STORAGE_WALLET_KEY = storageKeys.pendingNftsWallet;
/** In characters. The copy must leave room for the wallet's markers, and a brand's certificate can have any size. */
const COPY_SIZE = 1_000_000;
const PENDING_NFT_EXPIRATION = 7 * 24 * 60 * 60 * 1000;

/** Claims certificates from their issuer's server, and lists those that it has promised and not yet transferred. */
@Injectable({ providedIn: 'root' })
export class PendingNftService {
  private readonly http = inject(HttpClient);
  private readonly nativeStorage = inject(StorageService).nativeStorage;
  private readonly zerlin = inject(ZerlinService);
  /** The wallet that the records belong to. */
  private holder = localStorage.getItem(LOCAL_STORAGE_WALLET_KEY);
  /** By key, what the chain last said of each promise. */
  private readonly refuted: Record<string, boolean> = {};
  private readonly taken = new Subject<void>();
  /** Emits when a certificate has gone to somebody else, and when a promise is refuted. */
  readonly $taken = this.taken.asObservable();

  constructor() {
    this.zerlin.$address.subscribe((address) => this.onNewWallet({ address }));
  }

  /**
   * Puts the records of `wallet` back if the web storage has lost them: an iPhone clears it when it needs room. False if
   * the copy can't be read now, so that nobody knows whether something is pending.
   */
  async restore(wallet: string): Promise<boolean> {
    if (isStored()) return true;
    this.holder ??= wallet;
    try {
      const copy = await this.nativeStorage.getItem<Copy>(storageKeys.pendingNftsCopy);
      if (copy.wallet === wallet && !isStored()) localStorage.setItem(LOCAL_STORAGE_KEY, JSON.stringify(copy.records));
      return true;
    } catch (error) {
      return error instanceof AbsentKeyError;
    }
  }

  /** First removes the records of certificates that are `owned` by now. */
  getPendingNfts(chainType: ChainType | undefined, owned?: Owned, removeExpired = false): PendingNftRecord[] {
    if (!chainType) return [];
    if (owned) this.refreshPendingNfts(chainType, owned);
    if (removeExpired) this.removeExpiredPendingNfts(chainType);
    return this.getPromisedNfts(chainType).filter(({ isOverdue }) => !isOverdue);
  }

  /** Also those that have left the list by their age. */
  getPromisedNfts(chainType: ChainType): PendingNftRecord[] {
    const networks = this.getNetworks(chainType) ?? [];
    const records = readRecords().filter(({ network }) => networks.includes(network));
    return records.map((record) => ({ ...record, isRefuted: this.refuted[keyOf(record)] }));
  }

  getNetworks(chainType: ChainType | undefined): Network[] | undefined {
    return chainType && CHAIN_TYPE_DETAILED[chainType]?.map(({ name }) => name);
  }

  /** Without `network`, the same id on any network of the chain type counts. */
  getPendingNft(chainType: ChainType | undefined, certificateId: number, network?: Network): PendingNftRecord | null {
    const records = this.getPendingNfts(chainType).filter((record) => !network || record.network === network);
    return records.find((record) => Number(record.certificateId) === certificateId) ?? null;
  }

  isPendingNft(certificateId: ZerlinTokenId, chainType: ChainType | undefined, network?: Network): boolean {
    return !!this.getPendingNft(chainType, Number(certificateId), network);
  }

  /** By checksummed issuer address. Removes the records that are owned by now or have expired. */
  getPendingNftsGroupedByBrand(chainType: ChainType, owned?: Owned): Record<string, PendingNftRecord[]> {
    const groups = new Map<string, PendingNftRecord[]>();
    for (const record of this.getPendingNfts(chainType, owned, true)) {
      const issuer = checksumAddress(String(record.issuer?.identity?.address ?? ''));
      groups.set(issuer, [...(groups.get(issuer) ?? []), record]);
    }
    return Object.fromEntries(groups);
  }

  /** One brand's pending certificates, then `owned`. Removes the records that are owned by now or have expired. */
  mergeCertificatesWithPendingOfBrand(
    chainType: ChainType,
    owned: readonly CertificateSummary[] | undefined,
    identityAddress: string,
  ): CertificateSummary[] {
    const pending = this.getPendingNftsGroupedByBrand(chainType, owned)[checksumAddress(identityAddress)] ?? [];
    return [...pending.map(({ network, addedToPendingAt, ...certificate }) => certificate), ...(owned ?? [])];
  }

  /** `chainType` must be that of the certificate's network, or the record is never removed. */
  addPendingNft(chainType: ChainType, nft: CertificateSummary & { network: Network }): void {
    const certificateId = Number(nft.certificateId);
    const known = this.getPendingNft(chainType, certificateId, nft.network);
    // A shared link can have promised any certificate, which must not keep out the claim of the real one.
    if (known && (known.content?.isAuthentic || !nft.content?.isAuthentic)) return;
    this.refreshPendingNfts(chainType, [nft]);
    this.writeRecords([
      ...readRecords(),
      { ...nft, certificateId, chainType, addedToPendingAt: new Date().toISOString() },
    ]);
  }

  removePendingNft(chainType: ChainType, certificateId: number): void {
    this.refreshPendingNfts(chainType, [{ certificateId }]);
  }

  refreshPendingNfts(chainType: ChainType, owned: Owned): void {
    this.removeRecords(chainType, (record) =>
      owned.some(
        ({ certificateId, network = record.network }) =>
          Number(certificateId) === Number(record.certificateId) && network === record.network,
      ),
    );
  }

  removeExpiredPendingNfts(chainType: ChainType): void {
    const hasExpired = (record: PendingNftRecord): boolean =>
      record.chainType === chainType &&
      !record.isOverdue &&
      Date.now() - Date.parse(record.addedToPendingAt) > PENDING_NFT_EXPIRATION;
    const records = readRecords();
    if (records.some(hasExpired)) this.writeRecords(records.map((each) => (hasExpired(each) ? overdue(each) : each)));
  }

  /** Asks the chain who owns the pending certificates, and removes those that have a new owner. */
  async checkOwners(chainType: ChainType, records = this.getPendingNfts(chainType)): Promise<void> {
    if (!records.length) return;
    const { checkOwner } = await import('./check-owner'); // the first screen does without it
    const checks = records.map((record) => checkOwner(this, this.zerlin, record));
    await Promise.all(checks.map((check) => check.catch((error: unknown) => console.warn('Not checked', error))));
  }

  /** Replaces the record, or removes it without `other`: its certificate has then gone to somebody else. */
  replace(record: PendingNftRecord, other?: PendingNftRecord): void {
    this.writeRecords(readRecords().flatMap((each) => (keyOf(each) === keyOf(record) ? (other ?? []) : each)));
    if (!other) this.taken.next();
  }

  /** Says whether the chain has only a reserved id for the promise. That is not stored: each check asks anew. */
  refute(record: PendingNftRecord, isRefuted: boolean): void {
    this.refuted[keyOf(record)] = isRefuted;
    this.taken.next();
  }

  getNmpUrlFromDeferredClaimable(certificate: CertificateSummary): string | null {
    return claimServerOf(certificate) ?? null;
  }

  supportsDeferredClaim(certificate: CertificateSummary): boolean {
    return Boolean(this.getNmpUrlFromDeferredClaimable(certificate));
  }

  /** Asks the issuer to transfer the certificate to `address`. After a success the caller adds the pending record. */
  async deferredClaim(
    certificate: CertificateSummary,
    passphrase: string,
    address: string,
  ): Promise<DeferredClaimResult> {
    const server = this.getNmpUrlFromDeferredClaimable(certificate);
    if (!server) throw new Error('Certificate does not support deferred claim mechanism');
    const { requestTransfer } = await import('./deferred-claim');
    return requestTransfer(this.http, server, { tokenId: Number(certificate.certificateId), passphrase, address });
  }

  private onNewWallet({ address }: { address: string }): void {
    const isOther = !!this.holder && this.holder !== address;
    this.holder = address;
    // The copy is written again in case the app was closed before.
    if (isOther || isStored()) this.writeRecords(isOther ? [] : readRecords());
    else void this.restore(address);
    localStorage.setItem(LOCAL_STORAGE_WALLET_KEY, address);
  }

  private removeRecords(chainType: ChainType, isOver: (record: PendingNftRecord) => boolean): void {
    const records = readRecords();
    const kept = records.filter((record) => record.chainType !== chainType || !isOver(record));
    if (kept.length < records.length) this.writeRecords(kept);
  }

  private writeRecords(records: readonly PendingNftRecord[]): void {
    const copy: Copy = { wallet: this.holder, records: withinSize(records) };
    const copying = runInQueue(this, () => this.nativeStorage.setItem(storageKeys.pendingNftsCopy, copy));
    copying.catch((error: unknown) => console.warn('Could not copy the pending NFTs', error));
    try {
      localStorage.setItem(LOCAL_STORAGE_KEY, JSON.stringify(records));
    } catch (error) {
      // A full storage must not make a claim that the issuer has accepted look failed.
      console.warn('Could not store the pending NFTs', error);
    }
  }
}

const overdue = ({ certificateId, network, chainType, addedToPendingAt, formerOwner }: PendingNftRecord) => ({
  ...{ certificateId, network, chainType, addedToPendingAt, formerOwner },
  isOverdue: true,
});

/** Leaves out the records that would make the copy too large. */
function withinSize(records: readonly PendingNftRecord[]): PendingNftRecord[] {
  let room = COPY_SIZE;
  return records.filter((record) => {
    const { length } = JSON.stringify(record);
    if (length > room) return false;
    room -= length;
    return true;
  });
}

const isStored = (): boolean => localStorage.getItem(LOCAL_STORAGE_KEY) !== null;

/** The records of all chain types. */
function readRecords(): PendingNftRecord[] {
  const stored = localStorage.getItem(LOCAL_STORAGE_KEY) ?? '[]';
  const records = v.safeParse(v.pipe(v.string(), v.parseJson(), v.array(v.unknown())), stored);
  if (!records.success) {
    console.warn(`Could not parse pending NFTs (value in local storage: ${stored})`);
    return [];
  }
  const hasKnownNetwork = (record: unknown): record is PendingNftRecord =>
    getChainTypeFromNetwork((record as Partial<PendingNftRecord> | null)?.network) !== null;
  return records.output.filter(hasKnownNetwork);
}
