/** The EIP-1193 provider that a browser extension injects as `window.ethereum`. */
export interface InjectedProvider {
  request(request: { method: string; params: unknown[] }): Promise<unknown>;
}

export function injectedProvider(): InjectedProvider {
  const { ethereum } = globalThis as { ethereum?: InjectedProvider };
  if (!ethereum) throw new Error('This browser has no wallet extension');
  return ethereum;
}
