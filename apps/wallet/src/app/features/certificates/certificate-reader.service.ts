import { Injectable, inject } from '@angular/core';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { ChinaService } from '../../core/platform/china.service';
import { takeEarlyRead } from './early-read';
import { HandOver } from './hand-over';
import { readCertificate, type CertificateToRead } from './read-certificate';

/**
 * Reads what a passport shows: content, issuer, owner, and whether the passphrase claims the certificate. As in the
 * SDK, a part that could not be read is absent.
 */
@Injectable({ providedIn: 'root' })
export class CertificateReader {
  private readonly china = inject(ChinaService);
  private readonly zerlin = inject(ZerlinService);
  private readonly handOver = new HandOver<CertificateSummary>();

  /** For the check of a link. The passport that opens next gets the same result, without a second read. */
  async readAhead(wanted: CertificateToRead): Promise<CertificateSummary> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const certificate = await readCertificate(wallet, wanted);
    this.handOver.keep(keyOf(wallet, wanted), certificate);
    return certificate;
  }

  async read(wanted: CertificateToRead): Promise<CertificateSummary> {
    const early = await this.takeEarlyRead(wanted);
    if (early) return early;
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    return this.handOver.take(keyOf(wallet, wanted)) ?? readCertificate(wallet, wanted);
  }

  /** It does without the proxy. In China, where it would only time out, nothing waits for it. */
  private takeEarlyRead(wanted: CertificateToRead): Promise<CertificateSummary | undefined> | undefined {
    const early = takeEarlyRead(wanted);
    const isChina = early && this.china.isChina().catch(() => false);
    return isChina && Promise.race([early, isChina.then((isChina) => (isChina ? undefined : early))]);
  }
}

const keyOf = ({ address }: ZerlinWallet, { network, certificateId, passphrase }: CertificateToRead): string =>
  [address, network, certificateId, passphrase].join();
