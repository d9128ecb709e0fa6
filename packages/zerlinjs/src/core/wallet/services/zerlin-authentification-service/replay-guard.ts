import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isSameAddress } from '../../../libs/addresses.ts';
import { ifExisting } from '../../../libs/chain-client/node-error.ts';
import { memoizeFetch } from '../../../libs/promise/memoize-fetch.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import type { Services } from '../../service.ts';
import type { ZerlinWallet } from '../../zerlin-wallet.ts';

/** What a signed read names: a certificate, or else a message about it. */
export interface ReadSubject {
  certificateId: ZerlinTokenId;
  messageId?: ZerlinTokenId;
}

/** Milliseconds for the answers of all networks. */
const timeLimit = 12_000;
/** Milliseconds for which an answer holds. The wallet may receive a certificate that it did not own. */
const lifetime = 10_000;

/**
 * Returns a check to await before the wallet's own key signs a read. The signed text names an id, but no network: a
 * stranger can reuse the id of another network, and repeat the signed read at the genuine issuer's server. So the check
 * asks the main networks, unless the issuer is approved on one. It fails if the wallet owns the same id there under
 * another issuer, and while a network can't be asked.
 */
export function replayGuard(services: Services<'configuration' | 'details' | 'identities' | 'wallet'>) {
  const isReplayable = memoizeFetch(async (key) => {
    const subject = JSON.parse(key) as ReadSubject;
    const { mainNetworks, networkName } = services.configuration.zerlinConfiguration;
    if (!mainNetworks) return false;
    const issuer = await services.details.getIssuerAddress(subject.certificateId);
    if (networkName in mainNetworks && (await services.identities.wasApproved(issuer))) return false;

    const others = Object.entries(mainNetworks).filter(([name]) => name !== networkName);
    const answers = others.map(async ([, open]) =>
      ownsOfOtherIssuer((await open()).readOnlyWallet(), subject, services.wallet.address, issuer),
    );
    return (await withTimeout(timeLimit, Promise.all(answers))).includes(true);
  }, lifetime);

  return async (subject: ReadSubject): Promise<void> => {
    if (await isReplayable(JSON.stringify(subject))) {
      throw new Error(`The wallet owns the same id on another network: ${subject.messageId ?? subject.certificateId}`);
    }
  };
}

async function ownsOfOtherIssuer(
  { contracts }: ZerlinWallet,
  { certificateId, messageId }: ReadSubject,
  owner: string,
  issuer: string,
): Promise<boolean> {
  const { issuerOf, ownerOf } = contracts.smartAssetContract.methods;
  const found =
    messageId === undefined
      ? { to: await ifExisting(ownerOf(certificateId).call()), tokenId: certificateId }
      : await contracts.messageContract?.methods.messages(messageId).call();
  if (!found || !isSameAddress(found.to, owner)) return false;
  return !isSameAddress(await ifExisting(issuerOf(found.tokenId).call()), issuer);
}
