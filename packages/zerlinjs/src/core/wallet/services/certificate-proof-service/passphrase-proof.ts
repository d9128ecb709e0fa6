import { blockchainEventsName, type ChainEvent } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ProofCheckResult } from '../../../../models/proof.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isUnset, isSameAddress } from '../../../libs/addresses.ts';
import type { Services } from '../../service.ts';
import type { AccessType } from '../certificate-service/claim-and-transfer.ts';

/** How many blocks a proof stays valid: about three days at five seconds a block. */
const proofWindow = 259_200 / 5 + 30;

type ProofServices = Services<'chain' | 'configuration' | 'contracts' | 'pastEvents' | 'proxy' | 'utils'>;

/** Whether the passphrase is the one registered for the certificate. */
export async function isProofValid(
  services: Services<'configuration' | 'contracts'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
  type: AccessType,
): Promise<boolean> {
  return isKeyOf(services, passphrase, await registeredKey(services, certificateId, type));
}

/** Whether the current owner registered the passphrase within the last `proofWindow` blocks. */
export async function isProofValidSince(
  services: ProofServices,
  certificateId: ZerlinTokenId,
  passphrase: string,
  type: AccessType,
): Promise<ProofCheckResult> {
  const key = await registeredKey(services, certificateId, type);
  if (!isKeyOf(services, passphrase, key)) {
    return { isTrue: false, code: 'proof.token.dontmatch', message: 'token proof does not match' };
  }
  const registration = await latestRegistration(services, certificateId, key, type);
  if (!registration) {
    return { isTrue: false, code: 'proof.token.tooold', message: 'token proof is too old', timestamp: 0 };
  }
  const [blockTime, transaction, owner] = await Promise.all([
    services.utils.getTimestampFromBlock(registration.blockNumber),
    services.chain.web3.getTransaction(registration.transactionHash),
    services.proxy.ownerOf(certificateId),
  ]);
  const timestamp = blockTime * 1000;
  return transaction && isSameAddress(transaction.from, owner)
    ? { isTrue: true, code: 'proof.token.valid', message: 'proof is valid', timestamp }
    : { isTrue: false, code: 'proof.token.notowner', message: 'token proof is not the owner', timestamp };
}

const registeredKey = ({ contracts }: Services<'contracts'>, certificateId: ZerlinTokenId, type: AccessType) =>
  contracts.smartAssetContract.methods.tokenHashedAccess(certificateId, type).call();

function isKeyOf({ configuration }: Services<'configuration'>, passphrase: string, key: string): boolean {
  const { address } = configuration.walletFactory().fromPassPhrase(passphrase);
  return !isUnset(key) && isSameAddress(address, key);
}

async function latestRegistration(
  { chain, configuration, pastEvents }: ProofServices,
  certificateId: ZerlinTokenId,
  key: string,
  type: AccessType,
): Promise<ChainEvent | undefined> {
  const toBlock = await chain.web3.getBlockNumber();
  const registrations = await pastEvents.getPastEvents(
    ContractName.smartAssetContract,
    blockchainEventsName.smartAsset.tokenAccessAdded,
    {
      fromBlock: Math.max(0, toBlock - proofWindow),
      toBlock,
      // A node can't filter by the certificate under protocol version 1.
      ...(configuration.isProxyEnable() && { filter: { _tokenId: String(certificateId) } }),
    },
  );
  return registrations
    .filter(
      ({ returnValues }) =>
        String(returnValues['_tokenId']) === String(certificateId) &&
        String(returnValues['_tokenType']) === String(type) &&
        isSameAddress(String(returnValues['_encryptedTokenKey']), key) &&
        returnValues['_enable'] === true,
    )
    .reduce<ChainEvent | undefined>(
      (latest, event) => (latest && latest.blockNumber > event.blockNumber ? latest : event),
      undefined,
    );
}
