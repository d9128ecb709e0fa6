import { Injectable, inject } from '@angular/core';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { environment } from '../../../environments/environment';
import { singleFlight } from '../../core/helpers/single-flight';
import { BrowserService } from '../../core/platform/browser.service';
import { messageOfFailure } from '../../core/platform/failures';
import { tellNotOpened } from '../../core/ui/tell-if-not-opened';
import { tokenIdOf } from '../certificates/reading/token-id-of';
import { burnAddress } from '../certificates/sending/burn-address';
import { confirmTransfer } from '../certificates/sending/confirm-transfer';
import { throwUnlessDone } from '../certificates/sending/throw-unless-done';
import { MissingStolenService } from './missing-stolen.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportService } from './passport.service';

/** What an owner does with a passport's certificate, without the screens. Each action tells the user if it fails. */
@Injectable()
export class OwnerActionsService {
  private readonly browser = inject(BrowserService);
  private readonly details = inject(PassportDetailsService);
  private readonly loader = inject(LoaderService);
  private readonly missingStolen = inject(MissingStolenService);
  private readonly passport = inject(PassportService);
  private readonly toaster = inject(ToasterService);

  /** Lets the reseller write to the owner, then opens its page. */
  async resell(): Promise<void> {
    try {
      const page = await this.loader.during(() => untilConfirmed(this.prepareResale()));
      await this.browser.openBrowser(page);
    } catch (error) {
      console.warn('The resale was not opened', error);
      tellNotOpened(this.toaster, error);
    }
  }

  /** Resolves with whether the chain has confirmed that the certificate is destroyed. */
  readonly deletePassport = async (): Promise<boolean> => {
    const destroy = () =>
      this.passport.withWallet((wallet, target) => {
        const id = tokenIdOf(target.certificateId);
        return confirmTransfer(wallet, id, burnAddress, () => wallet.methods.destroyCertificate(id));
      });
    try {
      await this.loader.during(destroy, { fromBlockchain: true });
      return true;
    } catch (error) {
      console.warn('The certificate was not destroyed', error);
      if (isUnconfirmed(error)) this.toaster.alert({ message: 'DeletePassport.unconfirmed' });
      else this.toaster.toastMessage(messageOfFailure(error));
      return false;
    }
  };

  /** Resolves with whether the chain has the new status. Then it also opens the brand's page for it. */
  readonly onToggleMissing = async (isMissing: boolean): Promise<boolean> => {
    if (isMissing === this.details.lostStatus()?.isMissing) return true;
    const { certificateId, network } = this.passport.target!;
    const id = tokenIdOf(certificateId);
    try {
      await this.loader.during(() => this.changeMissingStatus(isMissing), { fromBlockchain: true });
    } catch (error) {
      console.warn('The missing status was not changed', error);
      if (isUnconfirmed(error)) this.toaster.alert({ message: 'DeclareMissing.unconfirmed' });
      else this.toaster.toastMessage(messageOfFailure(error));
      return false;
    }
    try {
      await this.loader.during(() => this.missingStolen.openLostOrStollenIfNeeded(id, isMissing, network), {
        fromBlockchain: true,
      });
    } catch (error) {
      console.warn('The page of the brand did not open', error);
      this.toaster.toastMessage('DeclareMissing.brandPageFailed');
    }
    return true;
  };

  // After a timeout these may still succeed, so another try waits for the running one and sends no second transaction.

  /** Resolves with the page's URL, which has a token that proves the ownership. */
  private readonly prepareResale = singleFlight(() =>
    this.passport.withWallet(async ({ contracts, methods }, target) => {
      const certificateId = tokenIdOf(target.certificateId);
      if (!contracts.userActionContract) throw new Error('This network has no contract for the resale');
      const { addAddressToWhitelist } = contracts.userActionContract.methods;
      await addAddressToWhitelist(certificateId, environment.orvelleAddress).send();
      return methods.createAuthURL({ url: environment.resellOrvelle, certificateId, type: 'zerlinAccessToken' });
    }),
  );

  private readonly sendMissingStatus = singleFlight(
    (isMissing: boolean) =>
      this.passport.withWallet(async (_wallet, { certificateId, network }) => {
        await this.missingStolen.onToggleMissingStatus(isMissing, tokenIdOf(certificateId), network);
        this.details.setMissing(isMissing);
      }),
    String,
  );

  private async changeMissingStatus(isMissing: boolean): Promise<void> {
    try {
      await untilConfirmed(this.sendMissingStatus(isMissing));
    } catch (error) {
      await throwUnlessDone(error, async () => {
        const status = await this.details.readLostStatus();
        return status && status.isMissing === isMissing;
      });
    }
  }
}
