/** The wallet that a browser extension puts into the page. */
export interface InjectedProvider {
  request(request: { method: string; params: unknown[] }): Promise<unknown>;
}

export function injectedProvider(): InjectedProvider {
  const { ethereum } = globalThis as { ethereum?: InjectedProvider };
  if (!ethereum) throw new Error('This browser has no wallet extension');
  return ethereum;
}
