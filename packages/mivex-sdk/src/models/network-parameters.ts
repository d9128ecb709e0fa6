/** A chain to add to a wallet by `wallet_addEthereumChain` (EIP-3085). */
export interface NetworkParameters {
  /** "0x" and hexadecimal digits. */
  chainId: string;
  chainName: string;
  rpcUrls: string[];
  nativeCurrency: { name: string; symbol: string; decimals: number };
  blockExplorerUrls: string[];
}
