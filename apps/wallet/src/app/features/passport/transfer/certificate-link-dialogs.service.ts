import { Injectable } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import type { Observable } from 'rxjs';

export interface OwnCertificate {
  certificate: CertificateSummary;
  network: Network;
  /** Closes the dialog when it emits. */
  closeOn?: Observable<unknown>;
}

/** Opens the dialogs in which an owner gives out a link to their certificate. Each call resolves when it is closed. */
@Injectable({ providedIn: 'root' })
export class CertificateLinkDialogs {
  /** Each opening sends a transaction and makes the last proof invalid, so ask for the PIN first. */
  async showProofModal(_certificate: OwnCertificate): Promise<void> {
    // Not built yet.
  }

  /** Each opening sends a transaction and makes the last code invalid, so ask for the PIN first. */
  async showTransferModal(_certificate: OwnCertificate): Promise<void> {
    // Not built yet.
  }
}
