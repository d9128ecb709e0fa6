import { Injectable } from '@angular/core';
import type { CertificateSummary, SendResult, ZerlinWallet } from '@zerlin/zerlinjs';
import { confirmTransfer } from '../../../certificates/confirm-transfer';
import { transferCertificate } from '../../../certificates/wallet-methods';

/** Transfers certificates to typed addresses. */
@Injectable({ providedIn: 'root' })
export class AddressTransferService {
  private readonly running = new Map<string, Promise<SendResult>>();

  /**
   * Resolves and rejects like `confirmTransfer`. After a timeout the transaction can still succeed, so another try waits
   * for it again and sends no second one.
   */
  transfer(wallet: ZerlinWallet, certificate: CertificateSummary, recipient: string): Promise<SendResult | undefined> {
    const { certificateId } = certificate;
    const key = [wallet.configuration.networkName, certificateId, recipient].join();
    const transfer = this.running.get(key) ?? transferCertificate(wallet, certificate, recipient)();
    this.running.set(key, transfer);
    const forget = () => this.running.delete(key);
    transfer.then(forget, forget);
    return confirmTransfer(transfer, wallet, certificateId, recipient);
  }
}
