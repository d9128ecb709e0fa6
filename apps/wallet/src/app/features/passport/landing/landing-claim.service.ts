import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { hexToBytes } from '@noble/hashes/utils.js';
import { entropyToMnemonic } from '@scure/bip39';
import { wordlist } from '@scure/bip39/wordlists/english';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, ZerlinWallet } from '@zerlin/zerlinjs';
import { isOwnerOnChain } from '@zerlin/zerlinjs/owner';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { firstValueFrom } from 'rxjs';
import { initPlainSdk } from '../../../core/account/plain-sdk';
import { parseUrl } from '../../../core/helpers/parse-url';
import { UnreachableError, isUnanswered } from '../../../core/platform/failures';
import { fetchBoundedText } from '../../../core/platform/requests';
import { authRedirectOf } from '../../certificates/promised/claim-detour';

export interface NftClaimParams {
  tokenId: number;
  passphrase: string;
}

/** Claims a certificate for an address of which this device has no key: the certificate's passphrase signs and sends. */
@Injectable({ providedIn: 'root' })
export class LandingClaimService {
  private readonly http = inject(HttpClient);

  /**
   * What to claim for the visitor of `nft`. A brand can send its claimers on to a server that hands out one of many
   * certificates; without such a redirect the answer is `nftClaimParams`.
   */
  async retrieveClaimParamsBehindNft(
    claimerAddress: string,
    nft: CertificateSummary,
    nftClaimParams?: NftClaimParams,
  ): Promise<NftClaimParams | null> {
    const redirect = authRedirectOf(nft);
    if (redirect === undefined) return nftClaimParams ?? null;
    const link = await this.getNftLinkFromOne2ManyEndpoint(claimerAddress, endpointOf(redirect));
    const [tokenId, passphrase = ''] = parseUrl(link)?.pathname.slice(1).split(',') ?? [];
    return { tokenId: Number(tokenId), passphrase };
  }

  /** True once the claimer owns the certificate. */
  async relayedClaim(network: Network, claimerAddress: string, claim: NftClaimParams | null): Promise<boolean> {
    if (!claim?.tokenId || !claim.passphrase) throw new Error('missing tokenId or passphrase');
    const { tokenId, passphrase } = claim;
    const wallet = (await initPlainSdk(network)).fromPassPhrase(passphrase);
    const proof = await wallet.utils.signProofForRequestToken(tokenId, claimerAddress, wallet.privateKey!);
    const { address: reward } = wallet.configuration.brandDataHubReward;
    const { requestToken } = wallet.contracts.storeContract.methods;
    try {
      await requestToken(tokenId, proof.messageHash, false, reward, proof.signature, claimerAddress).send();
      return true;
    } catch (error) {
      console.error('Error while sending transaction', error);
      if (isUnconfirmed(error)) throw error;
      // The node may have accepted this transaction, or that of an earlier try, though its reply has not arrived.
      return isOwnerOnChain(wallet, tokenId, claimerAddress).catch(() => false);
    }
  }

  private async getNftLinkFromOne2ManyEndpoint(claimerAddress: string, endpoint: string): Promise<string> {
    const { methods } = await createWalletFromSeed(claimerAddress);
    const url = new URL(endpoint);
    url.searchParams.set('zerlinAccessToken', await methods.createWalletAccessToken());
    url.searchParams.set('format', 'link');
    return firstValueFrom(fetchBoundedText(this.http, url.href)).catch((error: unknown) => {
      // The request's own error quotes the token.
      throw isUnanswered(error) ? new UnreachableError() : new Error('The brand has given no certificate');
    });
  }
}

/** The redirect names the server's endpoint itself, or the app's page for it. */
function endpointOf(redirect: string): string {
  const [, endpoint] = redirect.split('/tab/pending/');
  return endpoint === undefined ? redirect : decodeURIComponent(endpoint);
}

/**
 * The server tells claimers apart by the signer of their token. A visitor has no key here, so the address itself is the
 * seed of one: the same address always gives the same signer.
 */
async function createWalletFromSeed(address: string): Promise<ZerlinWallet> {
  const mnemonic = entropyToMnemonic(hexToBytes(address.slice(2).toLowerCase()), wordlist);
  return (await initPlainSdk()).fromMnemonic(mnemonic);
}
