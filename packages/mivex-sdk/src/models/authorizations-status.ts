/** Whether a list of tokens authorizes a proxy wallet: it does when each of them does. */
export interface AuthorizationsStatus {
  isAuthorized: boolean;
  /** One for each token, in the same order, with the addresses as the token writes them. */
  authorizations: { blockchainWalletAddress: string; proxyWallet: string; isAuthorized: boolean }[];
}
