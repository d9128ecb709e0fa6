import { ErrorHandler, Injectable, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import type { DiagnosisRecord } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { isTestNetwork } from '../../../../config/chain-types';
import { showChainOf } from '../../../core/account/show-chain-of';
import { UserService } from '../../../core/account/user.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { messageOfFailure } from '../../../core/platform/failures';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackupCheckService } from '../../backup/backup-check.service';
import { ConfirmedTransfersService } from '../../certificates/owned/confirmed-transfers.service';
import { authRedirectOf } from '../../certificates/promised/claim-detour';
import type { DeferredClaimResult } from '../../certificates/promised/deferred-claim';
import {
  PendingCertificateReader,
  type SharedSource,
} from '../../certificates/promised/pending-certificate-reader.service';
import { PendingNftService } from '../../certificates/promised/pending-nft.service';
import { readParties } from '../../certificates/reading/read-parties';
import { recheckTimeout } from '../../certificates/reading/read-timeout';
import { tokenIdOf } from '../../certificates/reading/token-id-of';
import { HandleLinkService } from '../../incoming-links/handle-link.service';
import { PassportDetailsService } from '../passport-details.service';
import type { PassportTarget } from '../passport-route';
import { PassportService } from '../passport.service';
import { ClaimSteps } from './claim-steps.service';
import { ClaimWarning, warnIfUnclear, warnOfLoss } from './claim-warning';

/** Shows the layout's congratulation, and resolves when it is closed. */
export type Congratulate = (claim: { isPending: boolean }) => Promise<unknown>;

/** Shows that `work` is under way, until it has ended. */
export type ShowProgress = <T>(work: () => Promise<T>) => Promise<T>;

/** Who owns the certificate after a claim that seems to have failed. */
type OwnerNow = 'this wallet' | 'rival' | 'owner with a newer code' | 'unchanged' | 'unknown';

/** Claims a passport's certificate: on the chain, from a server of its issuer, or from that of a brand's shared link. */
@Injectable()
export class ClaimService {
  private readonly backupCheck = inject(BackupCheckService);
  private readonly details = inject(PassportDetailsService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly links = inject(HandleLinkService);
  private readonly loader = inject(LoaderService);
  private readonly passport = inject(PassportService);
  private readonly pending = inject(PendingNftService);
  private readonly pendingReader = inject(PendingCertificateReader);
  private readonly steps = inject(ClaimSteps);
  private readonly toaster = inject(ToasterService);
  private readonly transfers = inject(ConfirmedTransfersService);
  private readonly translate = inject(TranslateService);
  private readonly user = inject(UserService);

  private readonly isOnScreen = toSignal(this.passport.$isOnScreen);
  private readonly claiming = signal(false);
  /** True from the slide until the last dialog that follows it is closed. */
  readonly isClaiming = this.claiming.asReadonly();

  /** The analytics event for a slide that asks a server, and not the chain. The redesigned look replaces it. */
  pendingSlide = 'onSwipeComplete';

  /** By default the loader shows the progress. */
  readonly claim = singleFlight(
    (congratulate: Congratulate, showProgress: ShowProgress = this.showLoader): Promise<void> => {
      this.claiming.set(true);
      return this.claimAndCongratulate(congratulate, showProgress).finally(() => this.claiming.set(false));
    },
  );

  /** Asks the chain what the claim must know, while the user is still sliding. */
  prepare(): void {
    if (this.asksServer) return;
    this.details.prepareLossNotice();
    const preparing = this.passport.withWallet(({ passphrases }, { certificateId, passphrase = '' }) =>
      passphrases.prepareOwnershipRequest(tokenIdOf(certificateId), passphrase),
    );
    preparing.catch(() => undefined); // the claim asks itself
  }

  private readonly showLoader: ShowProgress = (work) => this.loader.during(work, { fromBlockchain: true });

  private async claimAndCongratulate(congratulate: Congratulate, showProgress: ShowProgress): Promise<void> {
    this.eventLogger.logEvent(this.asksServer ? this.pendingSlide : 'onSwipeComplete', this.params);
    await this.steps.lead(
      () => this.offerImportAndClaim(showProgress),
      () => congratulate({ isPending: !!this.sharedSource || this.passport.isClaimed() }),
    );
  }

  private async offerImportAndClaim(showProgress: ShowProgress): Promise<boolean> {
    const importing = await this.backupCheck.offerImportBeforeClaim();
    if (importing === 'failed') return false;
    const source = this.sharedSource;
    if (source) return showProgress(() => this.claimFromSharedLink(source));
    // The old wallet may own the certificate already.
    if (importing === 'imported' && (await showProgress(() => this.recheckOwner())) === 'this wallet') return false;
    return showProgress(() => this.claimCertificate());
  }

  /** The certificate's content tells how it is claimed: by another link, from a server, or else on the chain. */
  private async claimCertificate(): Promise<boolean> {
    try {
      await warnIfUnclear(this.passport);
      const redirect = authRedirectOf(this.passport.certificate()!);
      if (redirect !== undefined) {
        // Nobody waits for the link: it shows its own progress, and tells the user if it does not open.
        this.links.openCertificate(redirect).catch(() => undefined);
        return false;
      }
      return this.hasClaimServer ? await this.claimFromIssuer() : await this.claimOnChain();
    } catch (error) {
      if (!(error instanceof ClaimWarning)) throw error;
      this.alert(error.message);
      return false;
    }
  }

  /** A slide after a timeout waits for the transaction that is under way, and sends no second one. */
  private readonly requestOwnership = singleFlight(() =>
    this.passport.withWallet(async ({ methods, address }, target) => {
      const { certificateId, passphrase = '' } = target;
      const notice = this.details.newLossNotice(); // beside the SDK's own questions
      await this.transfers.duringClaim(target, () =>
        methods.requestCertificateOwnership(tokenIdOf(certificateId), passphrase, () => warnOfLoss(notice)),
      );
      await this.showAsOwned(address);
    }),
  );

  private async claimOnChain(): Promise<boolean> {
    try {
      await untilConfirmed(this.requestOwnership());
    } catch (error) {
      if (error instanceof ClaimWarning) throw error;
      // The SDK's error does not tell a rival's claim from an outage, or from a receipt that got lost.
      const owner = await this.recheckOwner();
      if (owner !== 'this wallet') {
        this.tellFailure(error, owner);
        void this.passport.fetchCertificate();
        return false;
      }
    }
    this.eventLogger.logEvent('onSwipeComplete_success', this.params);
    return true;
  }

  /** Asks the chain itself: without an answer of its node, a certificate read gets the owner from the indexing API. */
  private recheckOwner(): Promise<OwnerNow> {
    const answer = this.passport.withWallet(async (wallet, { certificateId, passphrase = '' }) => {
      const { owner, isOwn, isReservedForWallet } = await readParties(wallet, certificateId);
      if (!owner) throw new Error('The node does not know the certificate');
      if (isOwn && !isReservedForWallet) {
        await this.showAsOwned(owner);
        return 'this wallet';
      }
      const formerOwner = this.passport.certificate()?.owner?.address;
      if (formerOwner && !isSameAddress(formerOwner, owner)) return 'rival';
      if (!passphrase) return 'unchanged'; // a shared link has none
      const hasNewerCode = await wallet.passphrases.isPassphraseReplaced(certificateId, passphrase, 'request');
      return hasNewerCode ? 'owner with a newer code' : 'unchanged';
    });
    return withTimeout(recheckTimeout, answer).catch(() => 'unknown');
  }

  private async showAsOwned(address: string): Promise<void> {
    this.passport.markAsOwned(address);
    await this.moveLists();
  }

  /** The collection shows the claim, and the watcher sees the transfer, only on the chain type of the certificate. */
  private moveLists(): Promise<void> {
    return showChainOf(this.passport.target!.network, this.user);
  }

  /** Over another page the alert names the product, unless a forger may have written the name. */
  private alert(message: string): void {
    const display = this.passport.certificateDisplay();
    const isNamed = !this.isOnScreen() && display?.isCertificateValid;
    this.toaster.alert({ message, ...(isNamed && { header: display.name }) });
  }

  private tellFailure(error: unknown, owner: OwnerNow): void {
    this.eventLogger.logEvent('onSwipeComplete_error', this.params);
    let message = owner === 'unknown' ? 'Generic.checkConnection' : messageOfFailure(error);
    if (isUnconfirmed(error)) message = 'CertificateInfos.claimUnconfirmed';
    if (owner === 'rival') message = 'CertificateInfos.claimTaken';
    if (owner === 'owner with a newer code') message = 'CertificateInfos.codeReplaced';
    this.alert(message);
    this.errorHandler.handleError(new Error(`The claim failed: ${reasonOf(error)}`, { cause: this.params }));
  }

  /** The certificate names a server of its issuer, which wants the passphrase. */
  private async claimFromIssuer(): Promise<boolean> {
    await warnOfLoss(this.details.newLossNotice());
    const reply = await this.askIssuer().catch(() => undefined);
    if (reply?.success) await this.moveLists();
    const failure = await this.failureOf(reply);
    this.tellOutcome(this.passport.target!, failure, { type: 'deferredClaim' });
    return !failure;
  }

  private async askIssuer(): Promise<DeferredClaimResult> {
    const ask = () =>
      this.passport.withWallet(({ address }, { passphrase = '' }) =>
        this.pending.deferredClaim(this.passport.certificate()!, passphrase, address),
      );
    const result = await ask().catch(async (error: unknown) => {
      // If only the reply got lost, the claim is under way now, or has gone through: the server confirms the one, and
      // refuses the other.
      const { success } = await withTimeout(recheckTimeout, ask());
      if (!success) throw error;
      return { success };
    });
    if (result.success) this.passport.markAsPending();
    return result;
  }

  /** The certificate on the page is not checked: the link's server can hand out another one. */
  private async claimFromSharedLink(source: SharedSource): Promise<boolean> {
    const { endpoint } = source;
    const target = this.passport.target!; // the reply can bring another one
    const reply = await this.askSharedLink(source).catch(() => undefined);
    // A forger's server can name a test network, whose lists hide the real products.
    const hidesProducts = !isTestNetwork(target.network) && isTestNetwork(this.passport.target!.network);
    if (reply?.success && !hidesProducts) await this.moveLists();
    const label = endpoint.searchParams.get('label') ?? undefined;
    const kind = { type: 'pendingOne2ManyClaim', endpoint: endpoint.origin, label };
    this.tellOutcome(target, await this.failureOf(reply), kind);
    // Anybody's link can name what this wallet has long owned. The page of the real certificate then tells who owns it.
    return !!reply?.success;
  }

  private async askSharedLink(source: SharedSource): Promise<DeferredClaimResult> {
    const promised = await this.pendingReader.requestTransfer(source);
    if (promised) this.passport.markAsPending(promised);
    return { success: !!promised };
  }

  /** What to tell the user of a server's reply, or of its silence. Undefined if the claim has succeeded. */
  private async failureOf(reply?: DeferredClaimResult): Promise<string | undefined> {
    if (reply?.success) return undefined;
    // The certificate may be here already: a server also refuses a claim that has gone through.
    const owner = await this.recheckOwner();
    if (owner === 'this wallet') return undefined;
    // In the wallet's own alert, a forger's code could ask for the recovery phrase.
    const details = this.passport.certificateDisplay()?.isCertificateValid && reply?.nmpError;
    if (details) return this.translate.instant('Error.GenericMessageWithDetails', { details }) as string;
    if (owner === 'rival') return 'CertificateInfos.claimTaken';
    if (reply) return 'Error.GenericMessage';
    // The issuer may still have accepted the claim. If the chain is silent too, the phone is offline.
    return owner === 'unknown' ? 'Generic.checkConnection' : 'CertificateInfos.claimUnconfirmed';
  }

  private tellOutcome(target: PassportTarget, failure: string | undefined, kind: Record<string, unknown>): void {
    // A refusal says nothing about an earlier try that has got no answer.
    if (!failure || failure === 'CertificateInfos.claimUnconfirmed') this.transfers.setAwaited(target, !!failure);
    if (failure) this.alert(failure);
    const { certificateId } = target;
    this.eventLogger.logEvent(`onPendingSwipeComplete_${failure ? 'error' : 'success'}`, { certificateId, ...kind });
  }

  private get params() {
    const { certificateId, method } = this.passport.target ?? {};
    return { certificateId, method };
  }

  private get asksServer(): boolean {
    return !!this.sharedSource || this.hasClaimServer;
  }

  /** The certificate is claimed from a server of its issuer, and not on the chain. */
  private get hasClaimServer(): boolean {
    return this.pending.supportsDeferredClaim(this.passport.certificate()!);
  }

  /** Set if the passport was opened by a brand's shared link. */
  private get sharedSource(): SharedSource | undefined {
    const { pendingSource } = this.passport;
    return pendingSource && 'endpoint' in pendingSource ? pendingSource : undefined;
  }
}

/** The SDK rejects with a list of diagnoses. Their raw values quote requests, so only the codes are reported. */
function reasonOf(error: unknown): string {
  return Array.isArray(error) ? (error as DiagnosisRecord[]).map(({ code }) => code).join() : String(error);
}
