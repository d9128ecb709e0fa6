/** What a host can listen for on a wallet's `watch`. */
export const WatchEventName = {
  Transfer: 'Transfer',
  TransferFrom: 'TransferFrom',
  TransferTo: 'TransferTo',
  IdentityUpdate: 'URIUpdated',
  IdentityValidate: 'URIValidate',
  MessageReceive: 'MessageReceive',
  /** Its value is the transaction's `SendResult`. */
  TransactionMined: 'TransactionMined',
  newListener: 'newListener',
} as const;
export type WatchEventName = (typeof WatchEventName)[keyof typeof WatchEventName];
