import { deployment } from '@zerlin/deployment';
import { getNetworkInfo } from '../helpers/get-network-info.ts';
import { isBrowser } from '../helpers/host.ts';
import { required, requiredDefined } from '../helpers/required.ts';
import type { NetworkParameters, SignatureV4 } from '../models/index.ts';

/** What a wallet extension injects into the page (EIP-1193), with an addition that not all have. */
interface Provider {
  request(request: { method: string; params?: readonly unknown[] }): Promise<unknown>;
  chainId?: string;
  _metamask?: { isUnlocked(): Promise<boolean> };
}

/** Asks the browser's wallet extension for accounts and signatures. */
export class MetamaskService {
  hasMetamask = false;
  accounts: string[] = [];
  /** The account that signs. */
  defaultAccount?: string;
  /** The provider gives it as "0x…". */
  currentChainId: number | string = 137;
  readonly #page = isBrowser ? (globalThis as { ethereum?: Provider; navigator: Navigator }) : undefined;

  /** Asks for the accounts only if the extension is unlocked, so that it does not prompt the user. */
  async initMetamaskSilently(): Promise<void> {
    const provider = this.#provider();
    if (!provider) return;
    this.hasMetamask = true;
    if (await provider._metamask?.isUnlocked()) await this.initMetamask();
  }

  /** May prompt the user. Does nothing without an extension. */
  async initMetamask(): Promise<void> {
    const provider = this.#provider();
    if (!provider) return;
    this.accounts = (await provider.request({ method: 'eth_requestAccounts' })) as string[];
    this.defaultAccount = this.accounts[0];
    this.currentChainId = provider.chainId ?? this.currentChainId;
  }

  /** The page that installs the extension or, on a phone, the link that opens the dApp in the extension's app. */
  getInstallationLink(dappUrl: string): string {
    this.#provider();
    required(!dappUrl.includes('https'), 'You need to pass the url without the protocol');
    const { website, appLinks } = deployment.rooms.walletExtension;
    return this.mobileAndTabletCheck() ? `${appLinks}/dapp/${dappUrl}` : website;
  }

  /** Offers the chain to the user, who may refuse. */
  async switchToNetwork(network: string | number): Promise<void> {
    this.#provider();
    const { chainId, name, rpc, nativeCurrency, explorers } = await getNetworkInfo(network);
    const chain: NetworkParameters = {
      chainId: `0x${chainId.toString(16)}`,
      chainName: name,
      rpcUrls: rpc,
      nativeCurrency,
      blockExplorerUrls: explorers.map(({ url }) => url),
    };
    await this.#request('wallet_addEthereumChain', [chain]);
  }

  signData(data: string): Promise<string> {
    return this.#request('personal_sign', [this.defaultAccount, data]) as Promise<string>;
  }

  signDatav4(data: SignatureV4): Promise<string> {
    return this.#request('eth_signTypedData_v4', [this.defaultAccount, JSON.stringify(data)]) as Promise<string>;
  }

  mobileAndTabletCheck(): boolean {
    const phones = /Android|webOS|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini/i;
    return phones.test(this.#page?.navigator.userAgent ?? '');
  }

  #provider(): Provider | undefined {
    requiredDefined(this.#page, "You can't use metamask on nodejs");
    return this.#page.ethereum;
  }

  async #request(method: string, params: readonly unknown[]): Promise<unknown> {
    const provider = this.#provider();
    if (!provider) throw new Error('This browser has no wallet extension');
    return provider.request({ method, params });
  }
}
