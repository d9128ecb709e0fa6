import type { ChainEvent, PastEventParameters } from './chain-events.ts';
import type { SendResult } from './send-result.ts';
import type { ZerlinTokenId } from './token-id.ts';

/** The names of the protocol's contracts in `wallet.contracts`. */
export const ContractName = {
  smartAssetContract: 'smartAssetContract',
  storeContract: 'storeContract',
  identityContract: 'identityContract',
  zelkContract: 'zelkContract',
  creditHistoryContract: 'creditHistoryContract',
  whitelistContract: 'whitelistContract',
  stakingContract: 'stakingContract',
  eventContract: 'eventContract',
  messageContract: 'messageContract',
  userActionContract: 'userActionContract',
  updateSmartAssetContract: 'updateSmartAssetContract',
  lostContract: 'lostContract',
} as const;
export type ContractName = keyof typeof ContractName;

/** Fields that a caller may override in a transaction. */
export interface TransactionOptions {
  from?: string;
  value?: number | string;
  gas?: number | string;
  gasLimit?: number | string;
  gasPrice?: number | string;
  nonce?: number | string;
}

/** A contract's function with its arguments, ready to be read or sent. */
export interface ContractMethod {
  readonly arguments: readonly unknown[];
  /** The function's ABI entry, with its 4-byte selector as `signature`. */
  readonly abi: ContractFunction;
  readonly contractAddress: string;
  encodeABI(): string;
}

export interface ContractFunction {
  name: string;
  type: string;
  inputs: readonly { name?: string; type: string }[];
  outputs: readonly { name?: string; type: string }[];
  stateMutability: string;
  constant?: boolean;
  payable?: boolean;
  signature: string;
}

/** Numbers come as decimal text, several results by position and by name. */
export interface ReadMethod<Result> extends ContractMethod {
  call(transaction?: TransactionOptions): Promise<Result>;
}

/** Resolves when the transaction is mined; rejects with a `SendFailure`. */
export interface WriteMethod extends ContractMethod {
  send(transaction?: TransactionOptions): Promise<SendResult>;
}

export interface Contract<Methods = Record<string, (...values: never[]) => ReadMethod<unknown> & WriteMethod>> {
  readonly methods: Methods;
  /** The address as it was configured, letter case included. */
  readonly options: { readonly address: string };
  getPastEvents(eventName: string, parameters?: PastEventParameters): Promise<ChainEvent[]>;
}

/** What the wallet uses of each contract. Absent: the network has no such contract. */
export interface ContractHandles {
  smartAssetContract: Contract<SmartAssetMethods>;
  storeContract: Contract<StoreMethods>;
  identityContract: Contract<IdentityMethods>;
  zelkContract: Contract<ZelkMethods>;
  creditHistoryContract: Contract<CreditHistoryMethods>;
  whitelistContract: Contract<WhitelistMethods>;
  stakingContract: Contract;
  eventContract?: Contract<EventMethods>;
  messageContract?: Contract<MessageMethods>;
  userActionContract?: Contract<UserActionMethods>;
  updateSmartAssetContract?: Contract<UpdateMethods>;
  lostContract?: Contract<LostMethods>;
}

type Id = ZerlinTokenId;

interface SmartAssetMethods {
  addTokenAccess(certificateId: Id, key: string, enable: boolean, accessType: number): WriteMethod;
  balanceOf(owner: string): ReadMethod<string>;
  issuerOf(certificateId: Id): ReadMethod<string>;
  ownerOf(certificateId: Id): ReadMethod<string>;
  recoverTokenToIssuer(certificateId: Id): WriteMethod;
  safeTransferFrom(from: string, to: string, certificateId: Id, data?: string): WriteMethod;
  tokenHashedAccess(certificateId: Id, accessType: number): ReadMethod<string>;
  tokenImprint(certificateId: Id): ReadMethod<string>;
  tokenOfOwnerByIndex(owner: string, index: number): ReadMethod<string>;
  tokenRecoveryDate(certificateId: Id): ReadMethod<string>;
  tokenURI(certificateId: Id): ReadMethod<string>;
  transferFrom(from: string, to: string, certificateId: Id): WriteMethod;
}

interface StoreMethods {
  acceptEvent(eventId: Id, ownerReward: string): WriteMethod;
  buyCredit(creditType: number, quantity: number | string, receiver: string): WriteMethod;
  createEvent(eventId: Id, certificateId: Id, imprint: string, uri: string, brandReward: string): WriteMethod;
  createMessage(messageId: Id, certificateId: Id, imprint: string, brandReward: string): WriteMethod;
  getCreditPrice(creditType: number): ReadMethod<string>;
  hydrateToken(
    certificateId: Id,
    imprint: string,
    uri: string,
    initialKey: string,
    recoveryTimestamp: number,
    initialKeyIsRequestKey: boolean,
    brandReward: string,
  ): WriteMethod;
  readMessage(messageId: Id, walletReward: string): WriteMethod;
  refuseEvent(eventId: Id, ownerReward: string): WriteMethod;
  /** Without `newOwner` the certificate goes to the sender. */
  requestToken(
    certificateId: Id,
    hash: string,
    keepRequestKey: boolean,
    ownerReward: string,
    signature: string,
    newOwner?: string,
  ): WriteMethod;
  reserveToken(certificateId: Id, receiver: string): WriteMethod;
  updateSmartAsset(certificateId: Id, imprint: string, brandReward: string): WriteMethod;
}

interface IdentityMethods {
  addressFromId(shortId: string): ReadMethod<string>;
  addressImprint(address: string): ReadMethod<string>;
  addressIsApproved(address: string): ReadMethod<boolean>;
  addressURI(address: string): ReadMethod<string>;
  waitingImprint(address: string): ReadMethod<string>;
  waitingURI(address: string): ReadMethod<string>;
}

interface ZelkMethods {
  allowance(owner: string, spender: string): ReadMethod<string>;
  approve(spender: string, amount: string): WriteMethod;
  balanceOf(owner: string): ReadMethod<string>;
}

interface CreditHistoryMethods {
  balanceOf(owner: string, creditType: number): ReadMethod<string>;
}

interface WhitelistMethods {
  addBlacklistedAddress(sender: string, certificateId: Id, blocked: boolean): WriteMethod;
  isAuthorized(certificateId: Id, sender: string, owner: string): ReadMethod<boolean>;
  isWhitelisted(certificateId: Id, address: string): ReadMethod<boolean>;
}

interface EventMethods {
  eventsLength(certificateId: Id): ReadMethod<string>;
  getEvent(eventId: Id): ReadMethod<{
    0: string;
    1: string;
    2: string;
    3: string;
    uri: string;
    imprint: string;
    provider: string;
    timestamp: string;
  }>;
  pendingEvents(certificateId: Id, index: number): ReadMethod<string>;
  pendingEventsLength(certificateId: Id): ReadMethod<string>;
  tokenEventsList(certificateId: Id, index: number): ReadMethod<string>;
}

interface MessageMethods {
  messageLengthByReceiver(receiver: string): ReadMethod<string>;
  messages(messageId: Id): ReadMethod<{ imprint: string; sender: string; to: string; tokenId: string }>;
  receiverToMessageIds(receiver: string, index: number): ReadMethod<string>;
}

interface UserActionMethods {
  addAddressToWhitelist(certificateId: Id, address: string): WriteMethod;
}

interface UpdateMethods {
  getImprint(certificateId: Id): ReadMethod<string>;
}

interface LostMethods {
  isMissing(certificateId: string): ReadMethod<boolean>;
  isStolen(certificateId: string): ReadMethod<boolean>;
  setMissingStatus(certificateId: string): WriteMethod;
  setStolenStatus(certificateId: string): WriteMethod;
  unsetMissingStatus(certificateId: string): WriteMethod;
  unsetStolenStatus(certificateId: string): WriteMethod;
}
