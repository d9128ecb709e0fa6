import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ConsolidatedCertificateRequest, ZerlinWallet } from '@zerlin/zerlinjs';
import { mapWithLimit, runInQueue, withTimeout } from '@zerlin/zerlinjs/promise';
import { BehaviorSubject, filter, firstValueFrom } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import type { TokenSummary } from '../indexing/indexing-records';
import { readTimeout } from '../reading/read-timeout';
import { OwnedCertificatesService } from './owned-certificates.service';

const forcedQuery = { issuer: { forceRefresh: true }, content: { refreshIfChanged: true } };

const parallelReads = 10;

/** Milliseconds for which the re-sync stays paused after an urgent read: a user who scrolls soon needs the next. */
const quietTime = 3000;

/** Reads the owned certificates again in the background, so that pages find fresh values in the SDK's cache. */
@Injectable({ providedIn: 'root' })
export class ZerlinBlockchainSyncService {
  private readonly owned = inject(OwnedCertificatesService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  private hasAlreadySynced = false;
  /** The queries of the passes that have not started yet, as JSON. */
  private readonly waiting = new Set<string>();
  private readonly urgentReads = new BehaviorSubject(0);

  /** Refreshes the identities, and the contents that have changed: once per run of the app, and whenever it is forced. */
  syncWithBlockchain(force = false): void {
    if (this.hasAlreadySynced && !force) return;
    this.hasAlreadySynced = true;
    this.syncAllCertificate();
  }

  /** Passes run one after the other, and one that is already waiting is not added again. `{}` is the default query. */
  syncAllCertificate(query: ConsolidatedCertificateRequest = forcedQuery): void {
    const key = JSON.stringify(query);
    if (this.waiting.has(key)) return;
    this.waiting.add(key);
    runInQueue(this, () => {
      this.waiting.delete(key);
      return this.runPass(query);
    }).catch((error: unknown) => console.warn('The certificates were not synced', error));
  }

  /** Pauses the re-sync during a read that the user is waiting for. */
  async holdBackDuring<Result>(read: Promise<Result>): Promise<Result> {
    this.urgentReads.next(this.urgentReads.value + 1);
    try {
      return await read;
    } finally {
      setTimeout(() => this.urgentReads.next(this.urgentReads.value - 1), quietTime);
    }
  }

  private async runPass(query: ConsolidatedCertificateRequest): Promise<void> {
    const address = await this.zerlin.waitForAddress();
    const tokens = await this.owned.getTokens(await firstValueFrom(this.user.$chainType.get()), address);

    // Once per network: each request for a wallet reads the secure store.
    const wallets = new Map<Network, Promise<ZerlinWallet>>();
    const readEach = (list: TokenSummary[], read: (wallet: ZerlinWallet, token: TokenSummary) => Promise<unknown>) =>
      mapWithLimit(list, parallelReads, async (token) => {
        await firstValueFrom(this.urgentReads.pipe(filter((count) => count === 0)));
        if (address !== (await this.zerlin.waitForAddress())) return; // the wallet was replaced
        if (!wallets.has(token.network)) wallets.set(token.network, this.zerlin.waitForWallet(token.network));
        const reading = wallets.get(token.network)!.then((wallet) => read(wallet, token));
        await withTimeout(readTimeout, reading).catch((error: unknown) => {
          console.warn(`Certificate ${token.tokenId} was not synced`, error);
        });
      });

    // Asking for the issuer with each certificate would read its identity again and again.
    const { issuer, ...rest } = query;
    const forcesIssuer = typeof issuer === 'object' && issuer.forceRefresh;
    if (forcesIssuer) {
      const onePerIssuer = new Map(tokens.map((token) => [`${token.network}/${token.issuer}`, token]));
      await readEach([...onePerIssuer.values()], ({ methods }, token) => methods.getIdentity(token.issuer, issuer));
    }
    await readEach(tokens, ({ methods }, { tokenId }) =>
      methods.getCertificate(tokenId, '', forcesIssuer ? rest : query),
    );
  }
}
