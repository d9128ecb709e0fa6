import { Injectable } from '@angular/core';
import { CHAIN_TYPE_DETAILED, type ChainType } from '../../../config/chain-types';

interface PendingNftRecord {
  certificateId: number;
  network: string;
}

/** Knows the certificates that an issuer has promised to this wallet and not yet transferred. */
@Injectable({ providedIn: 'root' })
export class PendingNftService {
  isPendingNft(certificateId: number | string, chainType: ChainType | undefined): boolean {
    const networks: string[] = chainType ? CHAIN_TYPE_DETAILED[chainType].map(({ name }) => name) : [];
    return this.records().some(
      (record) => networks.includes(record.network) && Number(record.certificateId) === Number(certificateId),
    );
  }

  private records(): PendingNftRecord[] {
    const stored = localStorage.getItem('pendingNfts') ?? '[]';
    try {
      const records: unknown = JSON.parse(stored);
      if (Array.isArray(records)) return records.filter(Boolean) as PendingNftRecord[];
    } catch {
      // logged below
    }
    console.warn(`Could not parse pending NFTs (value in local storage: ${stored})`);
    return [];
  }
}
