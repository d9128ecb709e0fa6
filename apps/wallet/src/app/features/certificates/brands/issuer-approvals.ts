import { Injectable, Injector, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { Network } from '@zerlin/deployment';
import type { IdentitySummary } from '@zerlin/zerlinjs';
import { firstValueFrom } from 'rxjs';
import { storageKeys } from '../../../../config/storage-keys';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { NativeStorageObservableCache } from '../../../core/platform/observable-cache-storage';
import { StorageService } from '../../../core/platform/storage.service';
import { isOnlyPromised, type HeldCertificate } from '../reading/held-certificate';

interface HeldBrand {
  identity?: IdentitySummary;
  /** Undefined while not known. */
  isApproved?: boolean;
}

/** By network and issuer, such as `mainnet/0xab…`. */
type Answers = Readonly<Record<string, boolean>>;

/** Anybody can make issuers, but the approved ones are few. Of the others, only so many are remembered. */
const rememberedRefusals = 1000;

/** Milliseconds for which an answer is not asked for again. */
const lifetime = 600_000;

/**
 * Tells the lists which issuers the chain has approved. Anybody can send a certificate to any wallet, so the lists load
 * no pictures of the others. `ApprovalReader` asks the chain.
 */
@Injectable({ providedIn: 'root' })
export class IssuerApprovals {
  private readonly injector = inject(Injector);
  private readonly zerlin = inject(ZerlinService);

  /** The chain's last answers, which the phone keeps. */
  private readonly answers = new NativeStorageObservableCache<Answers>(
    inject(StorageService).nativeStorage,
    storageKeys.issuerApprovals,
    {},
  );
  readonly $answers = this.answers.get();
  private readonly known = toSignal(this.$answers);
  /** The keys that are being asked about, or were a short time ago. */
  private readonly asked = new Set<string>();

  /**
   * Undefined as long as the chain has never answered. The answer is a signal: reading it has the chain asked, once the
   * wallet is open.
   */
  isApproved(network: Network, issuer?: string): boolean | undefined {
    if (!issuer) return undefined;
    const key = keyOfIssuer(network, issuer);
    if (!this.asked.has(key)) {
      this.asked.add(key);
      firstValueFrom(this.zerlin.$address) // unlike a wait for the wallet, this does not load the SDK
        .then(() => import('./approval-reader'))
        .then(({ ApprovalReader }) => this.injector.get(ApprovalReader).ask(key))
        .catch(() => this.asked.delete(key));
    }
    return this.known()?.[key];
  }

  /**
   * A brand as its tile and its list show it: approved, if any network says so on which the wallet owns something of it.
   * Undefined if nothing but shared links names the brand.
   */
  brandOf(certificates: readonly HeldCertificate[]): HeldBrand | undefined {
    const answers = certificates
      .filter((certificate) => !isOnlyPromised(certificate))
      .map(({ network, issuer }) => ({
        identity: issuer?.identity,
        isApproved: this.isApproved(network, issuer?.identity.address),
      }));
    const answered = (answer?: boolean) => answers.find(({ isApproved }) => isApproved === answer);
    return answered(true) ?? answered(undefined) ?? answered(false);
  }

  /** For a certificate that the user has just got: the lists then show its brand's pictures at once. */
  remember(network: Network, { address, isApproved, isApprovalUnchecked }: IdentitySummary): void {
    if (isApprovalUnchecked) return;
    this.keep({ [keyOfIssuer(network, address)]: isApproved }).catch((error: unknown) =>
      console.warn('The approval was not stored', error),
    );
  }

  /** Stores the chain's answers. After a while, they are asked for again. */
  async keep(answers: Answers): Promise<void> {
    for (const key of Object.keys(answers)) setTimeout(() => this.asked.delete(key), lifetime);
    await this.answers.update((known) => limit({ ...known, ...answers }));
  }
}

function limit(answers: Answers): Answers {
  const all = Object.entries(answers);
  const refusals = all.filter(([, isApproved]) => !isApproved).slice(-rememberedRefusals);
  return Object.fromEntries([...all.filter(([, isApproved]) => isApproved), ...refusals]);
}

export const keyOfIssuer = (network: Network, issuer: string): string => `${network}/${issuer.toLowerCase()}`;
