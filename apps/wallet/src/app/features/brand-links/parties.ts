import type { ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import { isOwnerOnChain } from '@zerlin/zerlinjs/owner';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import {
  authenticityOf,
  brandAuthenticityOf,
  brandName,
  certificateDisplayMapper,
  productNameOf,
  type Authenticity,
} from '@zerlinprivate/wallet-shared-components/display';
import { plainName } from '../../core/helpers/plain-name';
import { readTimeout } from '../certificates/reading/read-timeout';

export interface NamedCertificate {
  name: string;
  isOwner: boolean;
}

/** Rejects if the certificate's content could not be read. */
export async function readNamedCertificate(
  wallet: ZerlinWallet,
  certificateId: ZerlinTokenId,
): Promise<NamedCertificate> {
  const [certificate, isOwner] = await withTimeout(
    readTimeout,
    Promise.all([
      wallet.methods.getCertificate(certificateId, undefined, { content: true, issuer: true }),
      isOwnerOnChain(wallet, certificateId),
    ]),
  );
  const display = certificateDisplayMapper(certificate);
  if (!display || display.inError) throw new Error('The certificate has no content');
  // A forger's name could turn the question into another one.
  const isNamed = certificate.content?.isAuthentic && authenticityOf(certificate) !== 'notGenuine';
  const name = isNamed ? plainName(display.name) : '';
  return { name: productNameOf(name, certificateId), isOwner };
}

/** Anybody can take any name, so say whether the receiver is genuine. */
export async function readReceiver(
  { methods }: ZerlinWallet,
  address: string,
): Promise<{ name: string; authenticity: Authenticity }> {
  const query = { waitingIdentity: false }; // not one that still waits for its validation
  const identity = await withTimeout(readTimeout, methods.getIdentity(address, query));
  const name = plainName(brandName(identity) ?? '');
  if (!name) throw new Error('The receiver has no name');
  return { name, authenticity: brandAuthenticityOf(identity) };
}
