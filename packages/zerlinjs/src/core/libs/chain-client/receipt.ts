import type { TransactionReceipt as LibraryReceipt } from 'viem';
import type { TransactionReceipt } from '../../../models/send-result.ts';

export function readReceipt(receipt: LibraryReceipt): TransactionReceipt {
  return {
    transactionHash: receipt.transactionHash,
    transactionIndex: receipt.transactionIndex,
    blockHash: receipt.blockHash,
    blockNumber: Number(receipt.blockNumber),
    from: receipt.from,
    to: receipt.to,
    contractAddress: receipt.contractAddress ?? null,
    gasUsed: Number(receipt.gasUsed),
    cumulativeGasUsed: Number(receipt.cumulativeGasUsed),
    status: receipt.status === 'success',
    logs: receipt.logs.map(({ address, topics, data, logIndex }) => ({ address, topics: [...topics], data, logIndex })),
  };
}
