import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { withTimeout } from '../../core/helpers/with-timeout';

export interface CertificateToRead {
  network: Network;
  certificateId: number | string;
  passphrase?: string;
}

const readTimeout = 30_000;

/** Milliseconds for which the passport may still show what the link check read. The owner can change at any time. */
const handOverTime = 5000;

/**
 * Reads what a passport shows: content, issuer, owner, and whether the passphrase claims the certificate. As in the
 * SDK, a part that could not be read is absent.
 */
@Injectable({ providedIn: 'root' })
export class CertificateReader {
  private readonly zerlin = inject(ZerlinService);
  private handOver?: { wallet: ZerlinWallet; key: string; until: number; certificate: CertificateSummary };

  /** For the check of a link. The passport that opens next gets the same result, without a second read. */
  async readAhead(wanted: CertificateToRead): Promise<CertificateSummary> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const certificate = await readFrom(wallet, wanted);
    this.handOver = { wallet, key: keyOf(wanted), until: Date.now() + handOverTime, certificate };
    return certificate;
  }

  async read(wanted: CertificateToRead): Promise<CertificateSummary> {
    const { handOver } = this;
    this.handOver = undefined;
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const isCurrent = handOver?.wallet === wallet && handOver.key === keyOf(wanted) && Date.now() < handOver.until;
    return isCurrent ? handOver.certificate : readFrom(wallet, wanted);
  }
}

const keyOf = ({ certificateId, passphrase }: CertificateToRead): string => `${certificateId},${passphrase ?? ''}`;

function readFrom(wallet: ZerlinWallet, { certificateId, passphrase }: CertificateToRead): Promise<CertificateSummary> {
  const query = { content: true, issuer: true, owner: true, isRequestable: true };
  return withTimeout(readTimeout, wallet.methods.getCertificate(certificateId, passphrase, query));
}
