import type { CertificateSummary, Zerlin } from '@zerlin/zerlinjs';
import { connectSdk, openWallet } from '../../core/account/sdk';
import { readCertificate, type CertificateToRead } from './read-certificate';

let early: { key: string; certificate: Promise<CertificateSummary | undefined> } | undefined;

const keyOf = ({ network, certificateId, passphrase }: CertificateToRead): string =>
  [network, certificateId, passphrase].join();

/** Reads a certificate without Angular, for the passport that opens once Angular has arrived. */
export function readEarly(sdk: Zerlin, wanted: CertificateToRead): void {
  const certificate = connectSdk(sdk, wanted.network)
    .then((builder) => openWallet(builder))
    .then((wallet) => readCertificate(wallet, wanted));
  early = { key: keyOf(wanted), certificate: certificate.catch(() => undefined) };
}

/** The early read of this certificate, once. It gives undefined if it fails. */
export function takeEarlyRead(wanted: CertificateToRead): Promise<CertificateSummary | undefined> | undefined {
  const taken = early;
  early = undefined;
  return taken?.key === keyOf(wanted) ? taken.certificate : undefined;
}
