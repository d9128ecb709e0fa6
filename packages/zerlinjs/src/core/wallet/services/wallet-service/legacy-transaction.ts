import { fromRlp, keccak256, toRlp, type Address, type Hex } from 'viem';
import { signTransaction } from 'viem/accounts';
import type { Signature } from '../../../../models/signature.ts';
import { TransactionMapper, type MixedTransaction } from '../../../libs/transaction-mapper.ts';

const fields = ['nonce', 'gasPrice', 'gasLimit', 'to', 'value', 'data'] as const;
type LegacyTransaction = Record<(typeof fields)[number], Hex>;

/** RLP-encodes an unsigned legacy transaction, as hex without "0x". */
export function writeUnsigned(transaction: MixedTransaction): string {
  const { nonce, gasPrice, gasLimit, to, value, data } = new TransactionMapper(transaction).toSignerTransaction();
  const amounts = [nonce, gasPrice, gasLimit].map(toField);
  const signature: Hex[] = ['0x', '0x', '0x'];
  return toRlp([...amounts, (to ?? '0x') as Hex, toField(value), (data ?? '0x') as Hex, ...signature]).slice(2);
}

/** Decodes an RLP-encoded unsigned transaction; undefined if the text is not one. */
export function readUnsigned(text: string): LegacyTransaction | undefined {
  const values = readList(text);
  if (values?.length !== 6 && values?.length !== 9) return undefined;
  return Object.fromEntries(fields.map((field, position) => [field, values[position]])) as LegacyTransaction;
}

function readList(text: string): Hex[] | undefined {
  if (!/^([0-9a-f]{2})+$/i.test(text)) return undefined;
  try {
    const values = fromRlp(`0x${text}`) as Hex | Hex[] | Hex[][];
    return Array.isArray(values) && values.every((value) => typeof value === 'string') ? values : undefined;
  } catch {
    return undefined;
  }
}

export async function signLegacy(
  transaction: LegacyTransaction,
  privateKey: string,
  chainId: number,
): Promise<Signature> {
  const { nonce, gasPrice, gasLimit, to, value, data } = transaction;
  const signature = await signTransaction({
    privateKey: privateKey as Hex,
    transaction: {
      type: 'legacy',
      chainId,
      nonce: Number(toAmount(nonce)),
      gasPrice: toAmount(gasPrice),
      gas: toAmount(gasLimit),
      to: to === '0x' ? undefined : (to as Address),
      value: toAmount(value),
      data,
    },
  });
  return { message: JSON.stringify(transaction), signature, messageHash: keccak256(signature) };
}

/** RLP integers are whole bytes without leading zeros; zero is empty. */
function toField(amount = '0x0'): Hex {
  const digits = amount.slice(2).replace(/^0+/, '');
  return `0x${digits.length % 2 ? '0' : ''}${digits}`;
}

const toAmount = (field: Hex): bigint => (field === '0x' ? 0n : BigInt(field));
