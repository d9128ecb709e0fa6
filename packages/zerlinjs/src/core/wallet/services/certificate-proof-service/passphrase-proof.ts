import { parseEventLogs, type Log } from 'viem';
import { blockchainEventsName, type ChainEvent } from '../../../../models/chain-events.ts';
import { ContractName } from '../../../../models/contracts.ts';
import type { ProofCheckResult } from '../../../../models/proof.ts';
import type { TransactionReceipt } from '../../../../models/send-result.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isUnset, isSameAddress } from '../../../libs/addresses.ts';
import { NodeError } from '../../../libs/chain-client/node-error.ts';
import { askAgain } from '../../../libs/promise/ask-again.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import type { Services } from '../../service.ts';
import { accessType, type AccessType } from '../certificate-service/claim-and-transfer.ts';
import { isOnlyReserved } from '../certificate-service/issuer-on-chain.ts';
import { ownerOnChain } from '../certificate-service/owner-on-chain.ts';

/** How many blocks a proof stays valid: about three days at five seconds a block. */
const proofWindow = 259_200 / 5 + 30;

const registered = blockchainEventsName.smartAsset.tokenAccessAdded;

/** Milliseconds for finding out what has become of a passphrase. */
const passphraseTimeout = 8000;

type ProofServices = Services<'chain' | 'configuration' | 'contracts' | 'pastEvents' | 'utils'>;

/** Whether the passphrase is the one registered for the certificate. */
export async function isProofValid(
  services: Services<'configuration' | 'contracts'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
  type: AccessType,
): Promise<boolean> {
  return isKeyOf(services, passphrase, await registeredKey(services, certificateId, type));
}

/** Whether the current owner registered the passphrase within the last `proofWindow` blocks. Rejects if not known. */
export async function isProofValidSince(
  services: ProofServices,
  certificateId: ZerlinTokenId,
  passphrase: string,
  type: AccessType,
): Promise<ProofCheckResult> {
  const ask = () => checkProof(services, certificateId, passphrase, type).catch(refusalOf);
  const verdict = await askAgain(ask, (verdict) => !!verdict && 'isTrue' in verdict && verdict.isTrue);
  if (verdict instanceof NodeError) throw verdict;
  if (!verdict) throw new Error('The registration of this proof was not found');
  return verdict;
}

/** Of several nodes behind one URL, one can be a block behind, and refuse to read the block that another has named. */
function refusalOf(error: unknown): NodeError {
  if (error instanceof NodeError) return error;
  throw error;
}

/** What a passphrase was given out for. */
export type PassphrasePurpose = keyof typeof accessType;

/** Whether this wallet owns the certificate and the passphrase still serves its purpose. Rejects if not known. */
export function isPassphraseCurrent(
  services: Services<'configuration' | 'contracts' | 'wallet'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
  purpose: PassphrasePurpose,
): Promise<boolean> {
  const ask = async () => {
    const [isRegistered, owner] = await Promise.all([
      isProofValid(services, certificateId, passphrase, accessType[purpose]),
      ownerOnChain(services, certificateId),
    ]);
    return isRegistered && isSameAddress(owner, services.wallet.address);
  };
  return askAgain(() => withTimeout(passphraseTimeout, ask()), Boolean);
}

/** Whether the owner has lately registered this passphrase, and then a newer one in its place. Rejects if not known. */
export function isPassphraseReplaced(
  services: ProofServices,
  certificateId: ZerlinTokenId,
  passphrase: string,
  purpose: PassphrasePurpose,
): Promise<boolean> {
  const wanted = { certificateId, key: keyOf(services, passphrase), type: accessType[purpose] };
  const ask = async () => {
    const toBlock = await services.chain.web3.getBlockNumber();
    const blocks = { fromBlock: Math.max(0, toBlock - proofWindow), toBlock };
    const registration = await proveEvent(services, wanted, await findEvent(services, wanted, blocks));
    if (!registration) return false;
    // Only now: a node that has not seen the registration would take the former key for a newer one.
    const [newestKey, owner] = await Promise.all([
      registeredKey(services, certificateId, wanted.type),
      ownerOnChain(services, certificateId),
    ]);
    const isOther = !isUnset(newestKey) && !isSameAddress(newestKey, wanted.key);
    return isOther && isSameAddress(registration.from, owner);
  };
  return withTimeout(passphraseTimeout, ask());
}

/** Undefined if the passphrase is registered, but nothing tells by whom and when. */
async function checkProof(
  services: ProofServices,
  certificateId: ZerlinTokenId,
  passphrase: string,
  type: AccessType,
): Promise<ProofCheckResult | undefined> {
  const key = await registeredKey(services, certificateId, type);
  if (!isKeyOf(services, passphrase, key)) {
    return { isTrue: false, code: 'proof.token.dontmatch', message: 'token proof does not match' };
  }
  const tooOld: ProofCheckResult = {
    isTrue: false,
    code: 'proof.token.tooold',
    message: 'token proof is too old',
    timestamp: 0,
  };
  const newestBlock = await services.chain.web3.getBlockNumber();
  const oldestBlock = Math.max(0, newestBlock - proofWindow);
  const wanted = { certificateId, key, type };
  let event = await findEvent(services, wanted, { fromBlock: oldestBlock, toBlock: newestBlock });
  if (!event) {
    // The node has the key, so it has the event too. Many nodes refuse to search the whole chain for it.
    if (!services.configuration.isProxyEnable()) return tooOld;
    event = await findEvent(services, wanted, { fromBlock: 0, toBlock: oldestBlock });
  }
  const registration = await proveEvent(services, wanted, event);
  if (!registration) return undefined;
  if (registration.blockNumber < oldestBlock) return tooOld;
  const [blockTime, owner, isReserved] = await Promise.all([
    services.utils.getTimestampFromBlock(registration.blockNumber),
    ownerOnChain(services, certificateId),
    isOnlyReserved(services, certificateId),
  ]);
  const timestamp = blockTime * 1000;
  return isSameAddress(registration.from, owner) && !isReserved
    ? { isTrue: true, code: 'proof.token.valid', message: 'proof is valid', timestamp }
    : { isTrue: false, code: 'proof.token.notowner', message: 'token proof is not the owner', timestamp };
}

const registeredKey = ({ contracts }: Services<'contracts'>, certificateId: ZerlinTokenId, type: AccessType) =>
  contracts.smartAssetContract.methods.tokenHashedAccess(certificateId, type).call();

const keyOf = ({ configuration }: Services<'configuration'>, passphrase: string): string =>
  configuration.walletFactory().fromPassPhrase(passphrase).address;

const isKeyOf = (services: Services<'configuration'>, passphrase: string, key: string): boolean =>
  !isUnset(key) && isSameAddress(keyOf(services, passphrase), key);

interface Registration {
  certificateId: ZerlinTokenId;
  key: string;
  type: AccessType;
}

/** The latest event in these blocks by which the passphrase was registered. */
async function findEvent(
  { pastEvents }: ProofServices,
  registration: Registration,
  blocks: { fromBlock: number; toBlock: number },
): Promise<ChainEvent | undefined> {
  const filter = { _tokenId: String(registration.certificateId) };
  const isWanted = ({ returnValues }: ChainEvent) => isEventOf(registration, returnValues);
  const parameters = { ...blocks, filter, until: isWanted };
  const events = await pastEvents.getPastEvents(ContractName.smartAssetContract, registered, parameters);
  return events
    .filter(isWanted)
    .sort((one, other) => one.blockNumber - other.blockNumber)
    .at(-1);
}

/** The indexing API only names the transaction: its receipt is the proof. */
async function proveEvent(
  { chain, configuration }: ProofServices,
  registration: Registration,
  event?: ChainEvent,
): Promise<TransactionReceipt | undefined> {
  const receipt = event && (await chain.web3.getTransactionReceipt(event.transactionHash));
  if (!receipt) return undefined;

  const { abi = [], address = '' } = configuration.zerlinConfiguration.smartAsset!;
  const logs = parseEventLogs({ abi, eventName: registered, logs: receipt.logs as unknown as Log[] });
  const isProven = logs.some(
    (log) => isSameAddress(log.address, address) && isEventOf(registration, log.args as ChainEvent['returnValues']),
  );
  return isProven ? receipt : undefined;
}

const isEventOf = ({ certificateId, key, type }: Registration, event: ChainEvent['returnValues']): boolean =>
  String(event['_tokenId']) === String(certificateId) &&
  String(event['_tokenType']) === String(type) &&
  isSameAddress(String(event['_encryptedTokenKey']), key) &&
  event['_enable'] === true;
