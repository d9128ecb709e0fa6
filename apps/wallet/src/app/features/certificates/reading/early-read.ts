import type { CertificateSummary } from '@zerlin/zerlinjs';
import type { connect } from '@zerlin/zerlinjs/connect';
import { sdkSettings, withDefaultQuery } from '../../../core/account/sdk';
import { preload } from '../../../core/helpers/preload';
import { firstRead, type FirstRead } from './first-read';
import { queryPassport } from './passport-query';
import type { CertificateToRead } from './read-certificate';

let early: { key: string; read: Promise<FirstRead | undefined> } | undefined;

const keyOf = ({ network, certificateId, passphrase }: CertificateToRead): string =>
  [network, certificateId, passphrase].join();

/** Reads a certificate without Angular, for the passport that opens once Angular has arrived. */
export function readEarly(connectSdk: typeof connect, wanted: CertificateToRead): void {
  const certificate = connectSdk(wanted.network, sdkSettings(wanted.network)).then((builder) =>
    queryPassport(withDefaultQuery(builder.readOnlyWallet()), wanted),
  );
  certificate.then(preloadPicture).catch(() => undefined);
  early = { key: keyOf(wanted), read: firstRead(certificate).catch(() => undefined) };
}

/** The passport takes a while to render, and only then asks for its picture. */
function preloadPicture({ content }: CertificateSummary): void {
  const picture = content?.data?.medias?.find(({ type, mediaType }) => type === 'product' && mediaType === 'picture');
  const url = picture?.['url'];
  if (typeof url !== 'string') return; // a brand can write anything there
  preload(url.replace(/^http:/, location.protocol), 'image'); // as the page's policy (upgrade-insecure-requests) will
}

/** The early read of this certificate, once. It gives undefined if it fails. */
export function takeEarlyRead(wanted: CertificateToRead): Promise<FirstRead | undefined> | undefined {
  const taken = early;
  early = undefined;
  return taken?.key === keyOf(wanted) ? taken.read : undefined;
}
