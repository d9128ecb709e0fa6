import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { authenticityTexts } from '@zerlinprivate/wallet-shared-components/display';
import { Events, LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import type { Observable } from 'rxjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { addressPattern, checksumAddress } from '../../core/helpers/checksum-address';
import { isWebAddress, parseUrl } from '../../core/helpers/parse-url';
import { singleFlight } from '../../core/helpers/single-flight';
import { passportUrl, pathOf } from '../../core/platform/app-urls';
import { openBrandLink } from '../../core/platform/brand-address';
import { BrowserService } from '../../core/platform/browser.service';
import { messageOfFailure } from '../../core/platform/failures';
import { Dialogs } from '../../core/ui/dialogs';
import { announceTransferOut } from '../certificates/news/transfers-out';
import { confirmTransfer } from '../certificates/sending/confirm-transfer';
import { IsAuthGuard, toProveOwnership } from '../unlock/is-auth.guard';
import { OwnerConsent } from '../unlock/owner-consent';
import { parseActionLink, type ActionLink } from './action-link';
import { readNamedCertificate, readReceiver } from './parties';

interface TappedLink extends ActionLink {
  certificateId: ZerlinTokenId;
  network: Network;
  /** The certificate on which the link stands. */
  tappedId: ZerlinTokenId;
}

/** Characters of an address after its host that a question shows. More could push the rest out of sight. */
const longestPath = 60;

/**
 * Runs the action links (`zerlin:…`) that brands write into certificates and messages. A brand's link may name another
 * brand's certificate, so each question says which certificate it is about.
 */
@Injectable({ providedIn: 'root' })
export class ZerlinBlockchainActionService {
  private readonly auth = inject(IsAuthGuard);
  private readonly browser = inject(BrowserService);
  private readonly consent = inject(OwnerConsent);
  private readonly dialogs = inject(Dialogs);
  private readonly events = inject(Events);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  /**
   * `network` and `tappedId` are those of the certificate on which the link stands. A link that names no certificate
   * means that one. Never rejects: the user is told of a failure.
   */
  readonly handleLink = singleFlight(async (url: string, network: Network, tappedId: ZerlinTokenId): Promise<void> => {
    try {
      const { certificateId, ...action } = parseActionLink(url, tappedId);
      if (certificateId === undefined) throw new Error('The link names no certificate');
      const link = { ...action, certificateId, network, tappedId };
      if (link.action === 'certificate/proof/createCertificateProofLink') await this.showProof(link);
      if (link.action === 'certificate/proof/createAuthURL') await this.logIn(link);
      if (link.action === 'transferFrom') await this.transfer(link);
    } catch (error) {
      console.warn('The action link failed', error);
      this.toaster.toastMessage(messageOfFailure(error));
    }
  });

  private async showProof({ certificateId, network }: TappedLink): Promise<void> {
    if (!(await this.auth.isAuth(toProveOwnership))) return;
    const passport = `${passportUrl}/${network}/${certificateId}`;
    await this.navigation.navigateForward(passport, {
      queryParams: { showProof: true },
      // On its own passport, a new entry in the history would make the back button lead to the same page.
      skipLocationChange: pathOf(this.router.url) === passport,
    });
  }

  private async logIn(link: TappedLink): Promise<void> {
    const website = parseUrl(link.parameters.get('url') ?? '');
    if (!isWebAddress(website)) throw new Error('The link names no website');
    website.username = website.password = ''; // "https://brand.com@other.com" only looks like the brand's site
    const { href: url, origin } = website;

    const { certificateId } = link;
    const question = (certificateName: string): string[] => [
      this.text('ZerlinAction.Connect', { url: url.slice(0, origin.length + longestPath) }),
      this.text('ZerlinAction.ConnectAsOwner', { certificateName }),
    ];
    const wallet = await this.askAbout(link, question, toProveOwnership);
    if (!wallet) return;
    const request = { type: 'zerlinAccessToken', url, certificateId } as const;
    await openBrandLink(this.browser, await this.loader.during(() => wallet.methods.createAuthURL(request)));
  }

  private async transfer(link: TappedLink): Promise<void> {
    const { certificateId, receiver: address = '' } = link;
    if (!addressPattern.test(address)) throw new Error('The link names no receiver');
    const receiver = checksumAddress(address);

    const question = async (certificateName: string, wallet: ZerlinWallet): Promise<string[]> => {
      const { name, authenticity } = await readReceiver(wallet, receiver);
      const warning = this.text(authenticityTexts[authenticity]);
      const identityName = authenticity === 'genuine' ? name : `${name} (${warning}: ${receiver})`;
      return [this.text('ZerlinAction.ConfirmTransfer', { certificateName, identityName })];
    };
    const purpose = 'TransferCertificate.TransferOwnership';
    const wallet = await this.askAbout(link, question, { purpose, yes: 'ZerlinAction.Transfer' });
    if (!wallet || !(await this.auth.choosePinIfNone())) return;
    const send = () => this.send(wallet, certificateId, receiver);
    if (!(await this.loader.during(send, { fromBlockchain: true }))) return;
    announceTransferOut(this.events, link);
    const callback = link.parameters.get('callback');
    if (!callback) return;
    // The transfer has succeeded all the same, and the watcher announces it.
    await openBrandLink(this.browser, callback).catch((error: unknown) => console.warn('Callback not opened', error));
  }

  /** Resolves with the wallet if it owns the certificate and the owner says yes. */
  private async askAbout(
    { certificateId, network, tappedId }: TappedLink,
    question: (certificateName: string, wallet: ZerlinWallet) => string[] | Promise<string[]>,
    { purpose, yes }: { purpose?: string; yes?: string },
  ): Promise<ZerlinWallet | undefined> {
    const isOther = String(certificateId) !== String(tappedId);
    const header = isOther ? 'ZerlinAction.OtherCertificate' : undefined;
    let wallet: ZerlinWallet | undefined;
    const ask = async (closeOn: Observable<unknown>): Promise<boolean> => {
      const sentences = await this.loader.during(async () => {
        wallet = await this.zerlin.waitForWallet(network);
        const { name, isOwner } = await readNamedCertificate(wallet, certificateId);
        return isOwner ? question(name, wallet) : undefined;
      });
      if (sentences) return this.dialogs.confirm({ header, message: sentences.join(' '), yes, closeOn });
      this.toaster.show({ message: 'CertificateInfos.actionLink.notTheOwner' });
      return false;
    };
    return (await this.consent.ask(ask, { purpose })) ? wallet : undefined;
  }

  /** Resolves with false, and tells the user, while the transfer may still go through. */
  private async send(wallet: ZerlinWallet, certificateId: ZerlinTokenId, receiver: string): Promise<boolean> {
    const { ownerOf, transferFrom } = wallet.contracts.smartAssetContract.methods;
    const transaction = transferFrom(wallet.address, receiver, certificateId);
    try {
      await confirmTransfer(wallet, certificateId, receiver, () =>
        wallet.ownChanges.send(transaction, ownerOf(certificateId), receiver),
      );
    } catch (error) {
      if (!isUnconfirmed(error)) throw error;
      this.toaster.alert({ message: 'ZerlinAction.TransferUnconfirmed' });
      return false;
    }
    return true;
  }

  private text(key: string, values?: Record<string, string>): string {
    return this.translate.instant(key, values) as string;
  }
}
