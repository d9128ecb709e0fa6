import { Injectable, inject } from '@angular/core';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { environment } from '../../../environments/environment';
import { withTimeout } from '../../core/helpers/with-timeout';
import { BrowserService } from '../../core/platform/browser.service';
import { confirmationTimeout } from '../certificates/confirmation-timeout';
import { MissingStolenService } from '../certificates/missing-stolen.service';
import { tokenIdOf } from '../certificates/token-id-of';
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

  /** Opens a web page with a token that proves the ownership. The caller checks whose page it is. */
  openWithAccessToken(url: string): Promise<void> {
    return this.openPage(url);
  }

  /** Lets the reseller write to the owner, then opens its page. */
  resell(): Promise<void> {
    return this.openPage(environment.resellOrvelle, async ({ contracts }, certificateId) => {
      if (!contracts.userActionContract) throw new Error('This network has no contract for the resale');
      await contracts.userActionContract.methods
        .addAddressToWhitelist(certificateId, environment.orvelleAddress)
        .send();
    });
  }

  /** Resolves with whether the chain has confirmed the new status. Then it also opens the brand's page for it. */
  readonly onToggleMissing = async (isMissing: boolean): Promise<boolean> => {
    if (isMissing === this.details.lostStatus()?.isMissing) return true;
    const { certificateId, network } = this.passport.target!;
    const id = tokenIdOf(certificateId);
    try {
      await this.loader.during(
        () => withTimeout(confirmationTimeout, this.missingStolen.onToggleMissingStatus(isMissing, id, network)),
        { fromBlockchain: true },
      );
    } catch (error) {
      console.warn('The missing status was not changed', error);
      this.toaster.toastMessage('Error.GenericMessage');
      return false;
    }
    this.details.setMissing(isMissing);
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

  private async openPage(
    url: string,
    prepare?: (wallet: ZerlinWallet, certificateId: number | string) => Promise<unknown>,
  ): Promise<void> {
    const addToken = (): Promise<string> =>
      this.passport.withWallet(async (wallet, target) => {
        const certificateId = tokenIdOf(target.certificateId);
        await prepare?.(wallet, certificateId);
        return wallet.methods.createAuthURL({ url, certificateId, type: 'zerlinAccessToken' });
      });
    try {
      await this.browser.openBrowser(await this.loader.during(() => withTimeout(confirmationTimeout, addToken())));
    } catch (error) {
      console.warn('The page was not opened', error);
      this.toaster.toastMessage('Oh noo');
    }
  }
}
