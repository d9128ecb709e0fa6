// A separate entry for libraries that share the SDK's tokens, signatures and chain client, but not its wallets.
export { ChainClient } from './core/libs/chain-client/chain-client.ts';
export { createContract } from './core/libs/chain-client/contract.ts';
export { nextNonce, noteNonce } from './core/libs/chain-client/next-nonce.ts';
export { ifExisting, isRefusedTransaction, NodeError } from './core/libs/chain-client/node-error.ts';
export { registerSingletons, type Factories } from './core/libs/container.ts';
export { isRecord } from './core/libs/helpers.ts';
export {
  fetchBody,
  isRefusedRead,
  isRpcReply,
  type ReadOptions,
  type RequestConfiguration,
} from './core/libs/http-client.ts';
export { JWTGeneric } from './core/libs/jwt-generic.ts';
export { isPrivateKeyValid } from './core/libs/private-key.ts';
export { queueTransaction } from './core/libs/promise/queue-transaction.ts';
export { readContractList } from './core/libs/read-contract-list.ts';
export { recoverSigner, signable } from './core/libs/signed-message.ts';
