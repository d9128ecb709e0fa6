import type { IOwnerOf } from '../../../../models/certificate.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isSameAddress } from '../../../libs/addresses.ts';
import type { Services } from '../../service.ts';

/** Never fails: `address` is undefined when there is no owner or the lookup fails. */
export async function ownerOf(
  { proxy, wallet }: Services<'proxy' | 'wallet'>,
  certificateId: ZerlinTokenId,
): Promise<IOwnerOf> {
  try {
    const address = await proxy.ownerOf(certificateId);
    return { address, hasOwner: true, isOwner: isSameAddress(address, wallet.address) };
  } catch {
    return { address: undefined, hasOwner: false, isOwner: false };
  }
}
