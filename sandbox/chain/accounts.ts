import { keccak256, toHex, type Address, type Hex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';

export interface Account {
  address: Address;
  privateKey: Hex;
}

/** Always the same key for the same name. */
export function accountOf(name: string): Account {
  const privateKey = keccak256(toHex(name));
  return { privateKey, address: privateKeyToAddress(privateKey) };
}
