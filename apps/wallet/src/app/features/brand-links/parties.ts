import type { ZerlinTokenId, ZerlinWallet } from '@zerlin/zerlinjs';
import {
  brandAuthenticityOf,
  brandName,
  certificateDisplayMapper,
  productNameOf,
} from '@zerlinprivate/wallet-shared-components/display';
import { plainName } from '../../core/helpers/plain-name';
import { withTimeout } from '../../core/helpers/with-timeout';
import { readTimeout } from '../certificates/read-timeout';

export interface NamedCertificate {
  name: string;
  isOwner: boolean;
}

/** Rejects if the certificate's content could not be read. */
export async function readCertificate(
  { address, contracts, methods }: ZerlinWallet,
  certificateId: ZerlinTokenId,
): Promise<NamedCertificate> {
  const [certificate, owner] = await withTimeout(
    readTimeout,
    Promise.all([
      methods.getCertificate(certificateId, undefined, { content: true }),
      // The SDK's `ownerOf` takes an outage for "not the owner".
      contracts.smartAssetContract.methods.ownerOf(certificateId).call(),
    ]),
  );
  const display = certificateDisplayMapper(certificate);
  if (!display || display.inError) throw new Error('The certificate has no content');
  // A tampered name could turn the question into another one.
  const name = certificate.content?.isAuthentic ? plainName(display.name) : '';
  return { name: productNameOf(name, certificateId), isOwner: owner === address };
}

/** Anybody can take any name. So the address follows it, unless the maker has approved the receiver. */
export async function readReceiver({ methods }: ZerlinWallet, address: string): Promise<string> {
  const query = { waitingIdentity: false }; // not one that still waits for its validation
  const identity = await withTimeout(readTimeout, methods.getIdentity(address, query));
  const name = plainName(brandName(identity) ?? '');
  if (!name) throw new Error('The receiver has no name');
  return brandAuthenticityOf(identity) === 'genuine' ? name : `${name} (${address})`;
}
