import { Injectable, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { HandOver } from '@zerlin/zerlinjs/promise';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { ChinaService } from '../../../core/platform/china.service';
import { takeEarlyRead } from './early-read';
import { readCertificate, type CertificateToRead } from './read-certificate';

/** Reads certificates for their passports, mostly before these open. */
@Injectable({ providedIn: 'root' })
export class CertificateReader {
  private readonly china = inject(ChinaService);
  private readonly zerlin = inject(ZerlinService);
  private readonly forCheck = new HandOver<Promise<CertificateSummary>>();
  private readonly forPassport = new HandOver<CertificateSummary>();
  private readonly address = toSignal(this.zerlin.$address);

  /** Begins the read for a link that has just arrived. If its check follows soon, it takes this read over. */
  async begin(wanted: CertificateToRead): Promise<void> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const reading = readCertificate(wallet, wanted);
    this.forCheck.keep(keyOf(wallet.address, wanted), reading);
    // A phone that is still waking up may have no network yet, so the check asks again.
    const isComplete = await reading
      .then(({ content, issuer, owner }) => content && issuer && owner)
      .catch(() => false);
    if (!isComplete) this.forCheck.forget(reading);
  }

  /** For the check of a link, or a tap on a product. The passport that opens next gets the result by `takeReadAhead`. */
  async readAhead(wanted: CertificateToRead): Promise<CertificateSummary> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const key = keyOf(wallet.address, wanted);
    const certificate = await (this.forCheck.take(key) ?? readCertificate(wallet, wanted));
    this.forPassport.keep(key, certificate);
    return certificate;
  }

  /** What `readAhead` has just read. It is there at once, so that the passport opens complete. */
  takeReadAhead(wanted: CertificateToRead): CertificateSummary | undefined {
    return this.forPassport.take(keyOf(this.address(), wanted));
  }

  async read(wanted: CertificateToRead): Promise<CertificateSummary> {
    const early = await this.takeEarlyRead(wanted);
    return early ?? readCertificate(await this.zerlin.waitForWallet(wanted.network), wanted);
  }

  /** It does without the proxy. In China, where it would only time out, nothing waits for it. */
  private takeEarlyRead(wanted: CertificateToRead): Promise<CertificateSummary | undefined> | undefined {
    const early = takeEarlyRead(wanted);
    const isChina = early && this.china.isChina().catch(() => false);
    return isChina && Promise.race([early, isChina.then((isChina) => (isChina ? undefined : early))]);
  }
}

const keyOf = (address = '', { network, certificateId, passphrase }: CertificateToRead): string =>
  [address, network, certificateId, passphrase].join();
