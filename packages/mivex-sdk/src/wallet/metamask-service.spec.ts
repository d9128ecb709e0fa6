// @vitest-environment jsdom
import { deployment } from '@zerlin/deployment';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createContainer } from '../container.ts';
import { signerDecoder } from './token.ts';

const { signer, address } = signerDecoder(`0x${'1'.repeat(64)}`);
const polygon = {
  chainId: 137,
  name: 'Polygon Mainnet',
  rpc: ['https://polygon.example'],
  nativeCurrency: { name: 'POL', symbol: 'POL', decimals: 18 },
  explorers: [{ name: 'scan', url: 'https://scan.example', standard: 'EIP3091' }],
};

/** A wallet extension with one account. */
const request = vi.fn(async ({ method, params = [] }: { method: string; params?: unknown[] }): Promise<unknown> => {
  if (method === 'eth_requestAccounts') return [address];
  if (method === 'personal_sign') return signer(params[1] as string);
  return null;
});

describe('A wallet extension', () => {
  beforeEach(() => {
    vi.spyOn(console, 'error').mockReturnValue();
    vi.stubGlobal('ethereum', { request, chainId: '0x89' });
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
    request.mockClear();
    localStorage.clear();
  });

  it('authorizes the proxy wallet', async () => {
    const { wallets, metamask } = createContainer();
    wallets.privateKey = `0x${'2'.repeat(64)}`;
    expect(metamask.currentChainId).toBe(137);

    await wallets.addFromMetamask();
    expect(wallets.authorizedAddresses).toEqual([address]);
    expect(metamask.currentChainId).toBe('0x89');
  });

  it('authorizes the proxy wallet also if the page’s storage is full', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('The quota has been exceeded', 'QuotaExceededError');
    });
    const { wallets } = createContainer();
    wallets.privateKey = `0x${'2'.repeat(64)}`;

    await wallets.addFromMetamask();

    expect(wallets.authorizedAddresses).toEqual([address]);
  });

  it('that signs with another account authorizes nothing', async () => {
    const { wallets } = createContainer();
    wallets.privateKey = `0x${'2'.repeat(64)}`;
    request.mockResolvedValueOnce([`0x${'b'.repeat(40)}`]);

    await expect(wallets.addFromMetamask()).rejects.toBe('iss of jwt should be the issuer');
    expect(wallets.authorizations).toEqual([]);
  });

  it.each([137, '137', '0x89'])('is offered the chain %s, which its user may refuse', async (chainId) => {
    vi.stubGlobal('fetch', async () => Response.json([{ ...polygon, chainId: 1 }, polygon]));
    const { metamask } = createContainer();

    await metamask.switchToNetwork(chainId);
    const { name: chainName, rpc: rpcUrls, nativeCurrency } = polygon;
    const chain = { chainId: '0x89', chainName, rpcUrls, nativeCurrency, blockExplorerUrls: ['https://scan.example'] };
    expect(request).toHaveBeenCalledWith({ method: 'wallet_addEthereumChain', params: [chain] });

    request.mockRejectedValueOnce(new Error('refused'));
    await expect(metamask.switchToNetwork(chainId)).rejects.toThrow('refused');
    await expect(metamask.switchToNetwork(5)).rejects.toThrow('Chain not found');
  });

  it('can be installed, or opens the page itself on a phone', () => {
    const { metamask } = createContainer();
    const { website, appLinks } = deployment.rooms.walletExtension;

    expect(metamask.getInstallationLink('rooms.example/a')).toBe(website);
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (iPhone; …)');
    expect(metamask.getInstallationLink('rooms.example/a')).toBe(`${appLinks}/dapp/rooms.example/a`);
    expect(() => metamask.getInstallationLink('https://rooms.example')).toThrow('without the protocol');
  });

  it('is not asked for anything where there is none', async () => {
    vi.stubGlobal('ethereum', undefined);
    const { metamask } = createContainer();

    await metamask.initMetamaskSilently();
    expect(metamask.hasMetamask).toBe(false);
    await expect(metamask.signData('a')).rejects.toThrow('no wallet extension');
  });
});
