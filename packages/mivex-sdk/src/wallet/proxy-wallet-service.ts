import { serverClock } from '@zerlin/zerlinjs/clock';
import { privateKeyToAddress } from 'viem/accounts';
import type { Hex } from 'viem';
import { addDate } from '../helpers/add-date.ts';
import { required, requiredDefined } from '../helpers/required.ts';
import type { AuthorizationsStatus } from '../rights/authorizations.ts';
import type { RightService } from '../rights/right-service.ts';
import type { MetamaskService } from './metamask-service.ts';
import { JWTDecoder, JWTGeneric, signerDecoder, type Authorization } from './token.ts';
import { authorizationsName, proxyKeyName, webStorage } from './web-storage.ts';

/** A throw-away key that signs for the user's wallets, and the tokens by which these have authorized it. */
export class ProxyWalletService {
  readonly #rights: RightService;
  readonly #metamask: MetamaskService;
  #privateKey = '';
  #address = '';
  #authorizedAddresses: string[] = [];
  #authorizations: string[] = [];

  constructor(rights: RightService, metamask: MetamaskService) {
    this.#rights = rights;
    this.#metamask = metamask;
  }

  get privateKey(): string {
    return this.#privateKey;
  }

  /** Also restores the authorizations that this device has stored for the key. */
  set privateKey(privateKey: string) {
    this.#address = privateKeyToAddress(privateKey as Hex);
    this.#privateKey = privateKey;
    for (const token of this.retrieveJWTAuthorizationsFromLocalStorage()) this.#add(token);
  }

  get address(): string {
    return this.#address;
  }

  /** The wallets that have authorized this one. */
  get authorizedAddresses(): string[] {
    return [...this.#authorizedAddresses];
  }

  /** The tokens by which `authorizedAddresses` have authorized this wallet, in the same order. */
  get authorizations(): string[] {
    return [...this.#authorizations];
  }

  set authorizations(tokens: string[]) {
    this.#authorizations = [...tokens];
  }

  /** What the wallet with this address must sign, to authorize this one for a week. */
  getPayloadToSignToAddABlockchainWallet(walletAddress: string): Authorization {
    const now = serverClock.now();
    return {
      iss: walletAddress.toLowerCase(),
      exp: addDate(7, 'days', now),
      sub: this.#address.toLowerCase(),
      iat: now,
    };
  }

  /** The key signs one authorization, and is not kept. */
  async addWalletFromPrivateKey(privateKey: string): Promise<this> {
    const { signer, decoder, address } = signerDecoder(privateKey);
    const payload = this.getPayloadToSignToAddABlockchainWallet(address);
    const token = await new JWTGeneric(signer, decoder).setPayload(payload).sign();
    return this.addBlockchainWalletAuthorization(token);
  }

  /** The first account of the browser's wallet extension signs. */
  async addFromMetamask(): Promise<this> {
    await this.#metamask.initMetamask();
    const account = this.#metamask.defaultAccount;
    requiredDefined(account, 'The wallet extension has no account');
    const token = new JWTGeneric(
      (text) => this.#metamask.signData(text),
      () => '',
    );
    const payload = this.getPayloadToSignToAddABlockchainWallet(account);
    return this.addBlockchainWalletAuthorization(await token.setPayload(payload).sign());
  }

  addFromCustomWallet(): void {
    // Part of the interface, for other wallets than those above. It does nothing yet.
  }

  /** The first token of a wallet stays, whatever comes after it. */
  async addBlockchainWalletAuthorization(token: string): Promise<this> {
    this.#add(token);
    return this;
  }

  /** The stored tokens, if all of them authorize this proxy wallet now. Otherwise they are deleted. */
  retrieveJWTAuthorizationsFromLocalStorage(): string[] {
    try {
      const tokens: unknown = JSON.parse(webStorage()?.getItem(authorizationsName) ?? '');
      if (Array.isArray(tokens) && this.#rights.isProxyWalletAuthorized(tokens, this.#address)) return tokens;
    } catch {
      // Nothing is stored, or something that is no list of tokens.
    }
    webStorage()?.removeItem(authorizationsName);
    return [];
  }

  readonly checkBlockchainWalletAuthorizations = async (): Promise<AuthorizationsStatus> =>
    this.#rights.proxyWalletAuthorisationStatus(this.#authorizations, this.#address);

  /** Whoever gets this link can act for the user's wallets in the rooms: give it only to the rooms' own pages. */
  createAuthLink(url: string): string {
    const link = new URL(url);
    link.searchParams.append(authorizationsName, JSON.stringify(this.#authorizations));
    link.searchParams.append(proxyKeyName, this.#privateKey);
    return link.href;
  }

  #add(token: string): void {
    const { decode, verify } = JWTDecoder(token);
    const { iss } = decode().payload;
    required(verify(iss), 'iss of jwt should be the issuer');
    if (this.#authorizedAddresses.includes(iss)) return;
    this.#authorizedAddresses.push(iss);
    this.#authorizations.push(token);
    try {
      webStorage()?.setItem(authorizationsName, JSON.stringify(this.#authorizations));
    } catch (error) {
      console.warn('Not stored', error); // until the page is left it works all the same
    }
  }
}
