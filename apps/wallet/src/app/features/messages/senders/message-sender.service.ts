import { Injectable, inject, signal } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { brandAuthenticityOf, brandName, doubtOf, type Doubt } from '@zerlinprivate/wallet-shared-components/display';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { messageOfFailure } from '../../../core/platform/failures';

export interface MessageSender {
  name: string;
  /** Set unless the sender is known to be genuine: anybody can take any name. */
  doubt?: Doubt;
  address: string;
  isAllowed: boolean;
  /** The transaction that changes `isAllowed` is pending. */
  modifying: boolean;
}

/** Whether the issuer of a certificate may write to its owner. Each dialog provides its own instance. */
@Injectable()
export class MessageSenderService {
  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  readonly sender = signal<MessageSender | undefined>(undefined);
  readonly hasFailed = signal(false);

  async load(certificateId: string, network: Network): Promise<void> {
    this.hasFailed.set(false);
    try {
      this.sender.set(await this.read(certificateId, network));
    } catch (error) {
      console.warn('The sender was not read', error);
      this.hasFailed.set(true);
    }
  }

  /**
   * Allows the sender or blocks it. `toggle` has already moved, and is moved back if the transaction fails. Resolves once
   * the chain has answered, or the user has waited long enough for that.
   */
  change(certificateId: string, network: Network, toggle: { checked: boolean }): Promise<void> {
    return untilConfirmed(this.send(certificateId, network, toggle)).catch(() => undefined);
  }

  private async send(certificateId: string, network: Network, toggle: { checked: boolean }): Promise<void> {
    const sender = this.sender();
    if (!sender || sender.modifying) return;
    const isAllowed = !sender.isAllowed;

    this.sender.set({ ...sender, modifying: true });
    try {
      const { methods } = await this.zerlin.waitForWallet(network);
      await methods.setMessageAuthorizationFor(certificateId, sender.address, isAllowed);
      this.sender.set({ ...sender, isAllowed });
    } catch (error) {
      console.error('Error while changing message authorization', error);
      this.sender.set(sender);
      toggle.checked = sender.isAllowed;
      this.toaster.toastMessage(isUnconfirmed(error) ? 'DeclareMissing.unconfirmed' : messageOfFailure(error));
    }
  }

  private async read(certificateId: string, network: Network): Promise<MessageSender> {
    const { methods } = await this.zerlin.waitForWallet(network);
    const query = { messageSenders: true, issuer: true };
    const { issuer, messageSenders } = await methods.getCertificate(certificateId, '', query);
    // `getCertificate` does not reject for a part that it could not read, but leaves it out.
    if (!issuer || !messageSenders) throw new Error('The certificate was read only in part');
    const { address } = issuer.identity;
    const name = brandName(issuer.identity) || address;
    const doubt = doubtOf(brandAuthenticityOf(issuer.identity));
    return { name, doubt, address, isAllowed: messageSenders[address] ?? false, modifying: false };
  }
}
