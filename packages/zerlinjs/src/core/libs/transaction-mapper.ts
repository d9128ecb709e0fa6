export type Quantity = number | string | bigint;

/** A transaction as callers write it: amounts in any form, the gas limit under either name. */
export interface MixedTransaction {
  nonce?: Quantity;
  gasPrice?: Quantity;
  gas?: Quantity;
  gasLimit?: Quantity;
  value?: Quantity;
  to?: string;
  data?: string;
  chainId?: number;
  from?: string;
}

/** Converts a transaction to the formats that the signers and clients expect. */
export class TransactionMapper {
  readonly mixedTransaction: MixedTransaction;

  constructor(mixedTransaction: MixedTransaction) {
    this.mixedTransaction = mixedTransaction;
  }

  get gasLimit(): Quantity | undefined {
    return this.mixedTransaction.gas || this.mixedTransaction.gasLimit;
  }

  /** For the chain client. */
  toWeb3() {
    const { nonce, gasPrice, value, to, data, chainId } = this.mixedTransaction;
    return omitNullish({
      nonce: TransactionMapper.toNumber(nonce),
      gasPrice: TransactionMapper.toNumber(gasPrice),
      gas: TransactionMapper.toNumber(this.gasLimit),
      value,
      to,
      data,
      chainId,
    });
  }

  toHexAmountTransaction() {
    return omitNullish({
      ...this.toSignerTransaction(),
      nonce: TransactionMapper.toNumber(this.mixedTransaction.nonce),
    });
  }

  toSignerTransaction() {
    const { nonce, gasPrice, value, to, data, chainId } = this.mixedTransaction;
    return omitNullish({
      nonce: TransactionMapper.toBigNumber(nonce),
      gasPrice: TransactionMapper.toBigNumber(gasPrice),
      gasLimit: TransactionMapper.toBigNumber(this.gasLimit),
      value: TransactionMapper.toBigNumber(value),
      to,
      data,
      chainId,
    });
  }

  /** For `eth_sendTransaction`, where the browser extension or the node signs. */
  toMetamaskTransaction() {
    const { nonce, gasPrice, gasLimit, to, data, from } = this.mixedTransaction;
    return omitNullish({
      nonce: TransactionMapper.toBigNumber(nonce),
      gasPrice: TransactionMapper.toBigNumber(gasPrice),
      gas: TransactionMapper.toBigNumber(gasLimit),
      to,
      data,
      from,
    });
  }

  static toNumber(value?: Quantity): number | undefined {
    if (typeof value === 'bigint') return Number(value);
    return typeof value === 'string' ? parseInt(value, value.startsWith('0x') ? 16 : 10) : value;
  }

  /** As a hex string. Throws for a fraction or a negative amount. */
  static toBigNumber(value?: Quantity): string | undefined {
    if (value == null) return undefined;
    const amount = BigInt(value);
    if (amount < 0n) throw new RangeError(`A transaction can't hold the amount ${amount}`);
    return `0x${amount.toString(16)}`;
  }
}

function omitNullish<Shape extends object>(shape: Shape): Shape {
  return Object.fromEntries(Object.entries(shape).filter(([, value]) => value != null)) as Shape;
}
