/** Names of the events that the protocol's contracts write into the chain's log. */
export const blockchainEventsName = {
  smartAsset: {
    transfer: 'Transfer',
    hydrated: 'Hydrated',
    recoveryRequestUpdated: 'RecoveryRequestUpdated',
    tokenRecovered: 'TokenRecovered',
    tokenURIUpdated: 'TokenURIUpdated',
    tokenAccessAdded: 'TokenAccessAdded',
    tokenDestroyed: 'TokenDestroyed',
    setNewUriBase: 'SetNewUriBase',
  },
  zerlinEvent: {
    eventCreated: 'EventCreated',
  },
  identity: {
    IdentityValidate: 'URIValidate',
    IdentityUpdate: 'URIUpdated',
  },
  message: {
    MessageSent: 'MessageSent',
  },
} as const;

/** One entry of the chain's log, decoded. */
export interface ChainEvent {
  event?: string;
  id?: string;
  /** The event's named values: numbers as decimal text, addresses as text. */
  returnValues: Record<string, unknown>;
  blockNumber: number;
  transactionHash: string;
  /** When its block was made, in seconds. */
  timestamp?: number;
}

export interface PastEventParameters {
  /** Wanted values by the names of the event's arguments. */
  filter?: Record<string, string | number>;
  fromBlock?: number;
  toBlock?: number | 'latest';
  /** Whether no older event is needed. Saves requests to a node that searches few blocks at once. */
  until?: (event: ChainEvent) => boolean;
}
