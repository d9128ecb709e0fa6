/** What became of a transaction in its block. */
export interface TransactionReceipt {
  transactionHash: string;
  transactionIndex: number;
  blockHash: string;
  blockNumber: number;
  from: string;
  to: string | null;
  contractAddress: string | null;
  gasUsed: number;
  cumulativeGasUsed: number;
  /** False when the contract refused it. */
  status: boolean;
  logs: { address: string; topics: string[]; data: string; logIndex: number }[];
}

export interface SendResult {
  receipt: TransactionReceipt;
}

/** What a failed transaction is rejected with. */
export interface SendFailure {
  /** Present when the transaction was mined and refused by the contract. */
  receipt?: TransactionReceipt;
  /** With the node's own message. */
  error: Error;
}
