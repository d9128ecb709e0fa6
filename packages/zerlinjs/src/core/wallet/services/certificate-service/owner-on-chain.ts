import type { ContractHandles } from '../../../../models/contracts.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isSameAddress } from '../../../libs/addresses.ts';

interface Reader {
  contracts: Pick<ContractHandles, 'smartAssetContract'>;
}

/**
 * Asks the chain itself: the indexing API lags behind it. Rejects if the node does not answer, and for a certificate
 * that does not exist, both of which the wallet's method `ownerOf` takes for "no owner".
 */
export const ownerOnChain = ({ contracts }: Reader, certificateId: ZerlinTokenId): Promise<string> =>
  contracts.smartAssetContract.methods.ownerOf(certificateId).call();

/** Whether the certificate is the wallet's, or that of another `address`. Rejects as `ownerOnChain` does. */
export const isOwnerOnChain = async (
  wallet: Reader & { address: string },
  certificateId: ZerlinTokenId,
  address = wallet.address,
): Promise<boolean> => isSameAddress(await ownerOnChain(wallet, certificateId), address);
