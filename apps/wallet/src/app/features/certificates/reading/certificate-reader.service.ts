import { Injectable, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { HandOver, withTimeout } from '@zerlin/zerlinjs/promise';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { ChinaService } from '../../../core/platform/china.service';
import { takeEarlyRead } from './early-read';
import { firstRead, type FirstRead } from './first-read';
import { withKnownParts } from './known-parts';
import { readCertificate, type CertificateToRead } from './read-certificate';
import { readKnown } from './read-known';

/** Milliseconds for which an own product waits for its read, and then opens with what the phone knows. */
const ownPatience = 300;

/** Milliseconds to wait for the second read. After that, the passport shows what the first one has found. */
const secondPatience = 10_000;

/** What the passport that opens next shows at once. */
interface ReadAhead {
  certificate: CertificateSummary;
  /** Set if `certificate` is only what the phone knew. */
  reading?: Promise<CertificateSummary>;
}

/** Reads certificates for their passports, mostly before these open. */
@Injectable({ providedIn: 'root' })
export class CertificateReader {
  private readonly china = inject(ChinaService);
  private readonly zerlin = inject(ZerlinService);
  private readonly forCheck = new HandOver<Promise<FirstRead>>();
  private readonly forPassport = new HandOver<ReadAhead>();
  private readonly address = toSignal(this.zerlin.$address);

  /** Begins the read for a link that has just arrived. If its check follows soon, it takes this read over. */
  async begin(wanted: CertificateToRead): Promise<void> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const reading = firstRead(readCertificate(wallet, wanted));
    this.forCheck.keep(keyOf(wallet.address, wanted), reading);
    await reading.catch(() => this.forCheck.forget(reading));
  }

  /** For the check of a link. The passport that opens next gets the result by `takeReadAhead`. */
  async readAhead(wanted: CertificateToRead): Promise<CertificateSummary> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const certificate = await this.readWith(wallet, wanted, { isForCheck: true });
    this.forPassport.keep(keyOf(wallet.address, wanted), { certificate });
    return certificate;
  }

  /**
   * For a tap on a product that the collection lists. If the read takes long, what the phone knows will do at first, unless
   * the list says something else of the brand's approval.
   */
  async readOwn(wanted: CertificateToRead, isApproved: boolean | undefined): Promise<void> {
    const wallet = await this.zerlin.waitForWallet(wanted.network);
    const reading = this.readWith(wallet, wanted);
    const read = reading.then((certificate): ReadAhead => ({ certificate }));
    const ahead = await withTimeout(ownPatience, read).catch(() => {
      const known = readKnown(wallet, wanted, isApproved).then((certificate): ReadAhead => ({ certificate, reading }));
      return Promise.any([read, known]);
    });
    this.forPassport.keep(keyOf(wallet.address, wanted), ahead);
  }

  /** What has just been read ahead. It is there at once, so that the passport opens complete. */
  takeReadAhead(wanted: CertificateToRead): ReadAhead | undefined {
    return this.forPassport.take(keyOf(this.address(), wanted));
  }

  /** A page that `isShown` keeps what can't be read this time, so it does without a second try. */
  async read(wanted: CertificateToRead, isShown = false): Promise<CertificateSummary> {
    const early = await this.takeEarlyRead(wanted);
    if (early) return this.complete(early, wanted);
    const reading = readCertificate(await this.zerlin.waitForWallet(wanted.network), wanted);
    return isShown ? reading : this.complete(await firstRead(reading), wanted);
  }

  private async readWith(
    wallet: ZerlinWallet,
    wanted: CertificateToRead,
    { isForCheck = false } = {},
  ): Promise<CertificateSummary> {
    const begun = this.forCheck.take(keyOf(wallet.address, wanted));
    return this.complete(await (begun ?? firstRead(readCertificate(wallet, wanted))), wanted, isForCheck);
  }

  /**
   * Repeats a read that lacks a part, as a phone that changes from Wi-Fi to mobile data loses the requests that are under
   * way. Whoever has waited for a silent server needn't do so twice.
   */
  private async complete(
    { certificate, isComplete, isLate }: FirstRead,
    wanted: CertificateToRead,
    isForCheck = false,
  ): Promise<CertificateSummary> {
    if (isComplete || isLate) return certificate;
    const second = this.zerlin
      .waitForWallet(wanted.network, walletTimeout)
      .then((wallet) => readCertificate(wallet, wanted));
    try {
      // The check of a link refuses a certificate that lacks a part, so there is nothing to hold up.
      const isWorthShowing = !!certificate.content?.data && !isForCheck;
      return withKnownParts(certificate, await (isWorthShowing ? withTimeout(secondPatience, second) : second));
    } catch {
      return certificate;
    }
  }

  /** The web edition's early read. It does without the proxy, so in China it only counts if it was complete in time. */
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
