import { keccak256, toHex, type Address, type Hex } from 'viem';
import { privateKeyToAddress } from 'viem/accounts';

export interface Account {
  address: Address;
  privateKey: Hex;
}

/** Derives an account from a name: the same name gives the same key. */
export function accountOf(name: string): Account {
  const privateKey = keccak256(toHex(name));
  return { privateKey, address: privateKeyToAddress(privateKey) };
}
