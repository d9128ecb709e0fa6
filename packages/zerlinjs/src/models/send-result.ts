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
  /** False when the transaction reverted. */
  status: boolean;
  logs: { address: string; topics: string[]; data: string; logIndex: number }[];
}

export interface SendResult {
  receipt: TransactionReceipt;
}

/** What a failed transaction is rejected with. */
export class SendFailure extends Error {
  override name = 'SendFailure';
  /** The underlying error, with the node's original message if the node refused the transaction. */
  readonly error: Error;
  /** Present when the transaction was mined and reverted. */
  readonly receipt?: TransactionReceipt;

  constructor(error: Error, receipt?: TransactionReceipt) {
    super(error.message);
    this.error = error;
    this.receipt = receipt;
  }
}
