import type { ContractFunction, ContractMethod } from '../../../../models/contracts.ts';
import { Service } from '../../service.ts';

/** A transaction with its function and arguments named, to show in a confirmation prompt. */
export interface ReadableTransaction extends ContractFunction {
  contractName?: string;
  from: string;
  to: string;
  arguments: { name?: string; value: unknown }[];
}

export class TransactionReadableService extends Service<'configuration'> {
  readonly getReadableTransaction = ({
    data,
    transaction,
  }: {
    data: ContractMethod;
    transaction: { from: string; to: string };
  }): ReadableTransaction => ({
    ...data.abi,
    contractName: this.services.configuration.getContractNameFromAddress(transaction.to),
    from: transaction.from,
    to: transaction.to,
    arguments: data.arguments.map((value, position) => ({ value, name: data.abi.inputs[position]?.name })),
  });
}
