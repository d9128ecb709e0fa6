import type { CertificateLink } from '../../../../models/link.ts';
import { SendFailure, type SendResult } from '../../../../models/send-result.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isSameAddress } from '../../../libs/addresses.ts';
import { ifExisting, isRefusedTransaction } from '../../../libs/chain-client/node-error.ts';
import { UnconfirmedError } from '../../../libs/unreachable-error.ts';
import type { Services } from '../../service.ts';
import { ownerOnChain } from './owner-on-chain.ts';

/** What a registered passphrase allows: claiming the certificate, or proving its ownership. */
export const accessType = { request: 1, proof: 2 } as const;
export type AccessType = (typeof accessType)[keyof typeof accessType];

/** Burn address: nobody has its key. */
const deadAddress = '0x000000000000000000000000000000000000dead';

/** Asks the chain all that a claim must know before it sends. The answers serve one claim, if it follows soon. */
export function prepareOwnershipRequest(
  { diagnosis, utils }: Services<'diagnosis' | 'utils'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
): void {
  void diagnosis.claimCheck.ask(certificateId, passphrase);
  void utils.askForTerms();
}

/**
 * Claims a certificate with its passphrase. Sends nothing if `beforeSending` rejects. Rejects with an `UnconfirmedError`
 * if it has given up waiting for the chain, which may still confirm the claim.
 */
export async function requestCertificateOwnership(
  services: Services<'certificateUtils' | 'contracts' | 'diagnosis' | 'ownChanges' | 'utils' | 'wallet'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
  beforeSending?: () => Promise<unknown>,
): Promise<SendResult> {
  const { certificateUtils, contracts, diagnosis, ownChanges, utils, wallet } = services;
  const terms = utils.askForTerms();
  const requestable = await diagnosis.claimCheck.take(certificateId, passphrase);
  if (!requestable.isTrue) return diagnosis.rejectWith([requestable]);

  const request = await certificateUtils.customRequestTokenFactory(certificateId, passphrase);
  const owner = contracts.smartAssetContract.methods.ownerOf(certificateId);
  const send = () => ownChanges.send(request, owner, wallet.address);
  await Promise.all([beforeSending?.(), terms]);
  try {
    return await send().catch(async (error: unknown) => {
      const isRefused = isRefusedTransaction(error);
      // Another phone may have used the nonce, perhaps for the same claim.
      if (!isRefused || !(await diagnosis.isRequestable(certificateId, passphrase)).isTrue) throw error;
      return send();
    });
  } catch (error) {
    if (error instanceof SendFailure && error.error instanceof UnconfirmedError) throw error.error;
    return diagnosis.rejectWithDiagnosis([requestable, diagnosis.isPOACredit()], error);
  }
}

export async function setPassphrase(
  { configuration, contracts, ownChanges }: Services<'configuration' | 'contracts' | 'ownChanges'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
  type: AccessType,
): Promise<SendResult> {
  const { address } = configuration.walletFactory().fromPassPhrase(passphrase);
  const { addTokenAccess, tokenHashedAccess } = contracts.smartAssetContract.methods;
  const transaction = addTokenAccess(certificateId, address, true, type);
  return ownChanges.send(transaction, tokenHashedAccess(certificateId, type), address);
}

/** Whoever gets the link can claim the certificate. */
export async function createCertificateRequestOwnershipLink(
  services: Services<'configuration' | 'contracts' | 'ownChanges' | 'utils'>,
  certificateId: ZerlinTokenId,
  passphrase = '',
  customDeeplink?: string,
): Promise<CertificateLink> {
  const claimPassphrase = passphrase || services.utils.createPassphrase();
  await setPassphrase(services, certificateId, claimPassphrase, accessType.request);
  return services.utils.createLink(certificateId, claimPassphrase, customDeeplink);
}

export async function transfer(
  services: Services<'contracts' | 'ownChanges' | 'proxy' | 'wallet'>,
  certificateId: ZerlinTokenId,
  toAddress: string,
): Promise<SendResult> {
  const { contracts, ownChanges, proxy, wallet } = services;
  // The lookup also fails for a certificate that doesn't exist, which only the chain can tell from an outage.
  const owner = await proxy.ownerOf(certificateId).catch(() => ifExisting(ownerOnChain(services, certificateId)));
  if (!isSameAddress(owner, wallet.address)) throw new Error(`This wallet is not the owner of ${certificateId}`);
  const { ownerOf, safeTransferFrom } = contracts.smartAssetContract.methods;
  const transaction = safeTransferFrom(wallet.address, toAddress, certificateId);
  return ownChanges.send(transaction, ownerOf(certificateId), toAddress);
}

export const destroyCertificate = (
  services: Services<'contracts' | 'ownChanges' | 'proxy' | 'wallet'>,
  certificateId: ZerlinTokenId,
): Promise<SendResult> => transfer(services, certificateId, deadAddress);

/** Returns the certificate to its issuer. The contract checks the sender and the deadline. */
export const recoverCertificate = async (
  { contracts }: Services<'contracts'>,
  certificateId: ZerlinTokenId,
): Promise<SendResult> => contracts.smartAssetContract.methods.recoverTokenToIssuer(certificateId).send();
