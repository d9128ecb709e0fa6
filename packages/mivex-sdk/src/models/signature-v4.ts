/** Typed data to sign with `eth_signTypedData_v4` (EIP-712). */
export interface SignatureV4 {
  types: Record<string, readonly { name: string; type: string }[]>;
  primaryType: string;
  domain: Record<string, unknown>;
  message: Record<string, unknown>;
}
