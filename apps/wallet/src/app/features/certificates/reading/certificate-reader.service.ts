import { Injectable, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { HandOver } from '@zerlin/zerlinjs/promise';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { ChinaService } from '../../../core/platform/china.service';
import { takeEarlyRead } from './early-read';
import { firstRead, type FirstRead } from './first-read';
import { withKnownParts } from './known-parts';
import { readCertificate, type CertificateToRead } from './read-certificate';

/** Reads certificates for their passports, mostly before these open. */
@Injectable({ providedIn: 'root' })
export class CertificateReader {
  private readonly china = inject(ChinaService);
  private readonly zerlin = inject(ZerlinService);
  private readonly forCheck = new HandOver<Promise<FirstRead>>();
  private readonly forPassport = new HandOver<CertificateSummary>();
  private readonly address = toSignal(this.zerlin.$address);

  /** Begins the read for a link that has just arrived. If its check follows soon, it takes this read over. */
  async begin(wanted: CertificateToRead): Promise<void> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const reading = firstRead(readCertificate(wallet, wanted));
    this.forCheck.keep(keyOf(wallet.address, wanted), reading);
    await reading.catch(() => this.forCheck.forget(reading));
  }

  /** For the check of a link, or a tap on a product. The passport that opens next gets the result by `takeReadAhead`. */
  async readAhead(wanted: CertificateToRead): Promise<CertificateSummary> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const key = keyOf(wallet.address, wanted);
    const first = await (this.forCheck.take(key) ?? firstRead(readCertificate(wallet, wanted)));
    const certificate = await this.complete(first, wanted);
    this.forPassport.keep(key, certificate);
    return certificate;
  }

  /** What `readAhead` has just read. It is there at once, so that the passport opens complete. */
  takeReadAhead(wanted: CertificateToRead): CertificateSummary | undefined {
    return this.forPassport.take(keyOf(this.address(), wanted));
  }

  /** A page that `isShown` keeps what can't be read this time, so it does without a second try. */
  async read(wanted: CertificateToRead, isShown = false): Promise<CertificateSummary> {
    const early = await this.takeEarlyRead(wanted);
    if (early) return this.complete(early, wanted);
    const reading = readCertificate(await this.zerlin.waitForWallet(wanted.network), wanted);
    return isShown ? reading : this.complete(await firstRead(reading), wanted);
  }

  /**
   * Repeats a read that lacks a part, as a phone that changes from Wi-Fi to mobile data loses the requests that are under
   * way. Whoever has waited for a silent server needn't do so twice.
   */
  private async complete(
    { certificate, isComplete, isLate }: FirstRead,
    wanted: CertificateToRead,
  ): Promise<CertificateSummary> {
    if (isComplete || isLate) return certificate;
    try {
      const wallet = await this.zerlin.waitForWallet(wanted.network, walletTimeout);
      return withKnownParts(certificate, await readCertificate(wallet, wanted));
    } catch {
      return certificate;
    }
  }

  /** It does without the proxy. In China nothing waits for it therefore, and it counts only if it lacks no part. */
  private takeEarlyRead(wanted: CertificateToRead): Promise<FirstRead | undefined> | undefined {
    const early = takeEarlyRead(wanted);
    if (!early) return undefined;
    const final = early.then((read) => (read?.isComplete === false ? new Promise<never>(() => undefined) : read));
    const isChina = this.china.isChina().catch(() => false);
    return Promise.race([final, isChina.then((isChina) => (isChina ? undefined : early))]);
  }
}

const keyOf = (address = '', { network, certificateId, passphrase }: CertificateToRead): string =>
  [address, network, certificateId, passphrase].join();
