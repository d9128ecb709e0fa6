import type { Network } from '@zerlin/deployment';
import { isTestNetwork } from '../../../../config/chain-types';
import type { IndexedIssuer } from '../../certificates/indexing/zerlin-blockchain-proxy.service';

export interface ChosenIdentity extends IndexedIssuer {
  /** Whether any network approves the brand. Undefined if that is not known. */
  isApproved?: boolean;
}

/** The identity that stands for a brand with several: an approved one if there is any. */
export function chooseIdentity(
  identities: readonly IndexedIssuer[],
  isApproved: (network: Network) => boolean | undefined,
): ChosenIdentity {
  const answers = identities
    .map((identity) => ({ ...identity, isApproved: isApproved(identity.network) }))
    .toSorted((left, right) => rankOf(left) - rankOf(right));
  const isKnown = answers.every((answer) => answer.isApproved !== undefined);
  return answers.find((answer) => answer.isApproved) ?? { ...answers[0]!, isApproved: isKnown ? false : undefined };
}

/** An unreadable identity comes last. It still counts: if it is the only approved one, no other may stand for it. */
function rankOf({ data, network }: IndexedIssuer): number {
  if (!data) return 3;
  if (network === 'polygon') return 0;
  return isTestNetwork(network) ? 2 : 1;
}
