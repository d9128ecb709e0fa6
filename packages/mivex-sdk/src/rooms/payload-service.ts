import { requiredDefined } from '../helpers/required.ts';
import { mostAuthorizations, verifyPayloadSignatures, type SignedParameters } from '../rights/authorizations.ts';
import type { ProxyWalletService } from '../wallet/proxy-wallet-service.ts';
import { signerDecoder } from '../wallet/token.ts';

/** Signs the parameters of calls to the servers of the rooms, with the proxy key. */
export class PayloadService {
  readonly verifyPayloadSignatures = verifyPayloadSignatures;
  readonly #wallets: ProxyWalletService;

  constructor(wallets: ProxyWalletService) {
    this.#wallets = wallets;
  }

  /** Also sets `authorizations` and `nonce` on the given record. */
  async hydratePayloadParameters(params: object): Promise<SignedParameters> {
    const authorizations = this.#wallets.authorizations.slice(0, mostAuthorizations); // servers refuse a call with more
    return this.globalSignPayload(Object.assign(params, { authorizations, nonce: String(Date.now()) }));
  }

  /** Returns a signed copy. Its members must be sent in this order, in which the server signs them too. */
  async globalSignPayload(params: { authorizations: string[] }): Promise<SignedParameters> {
    requiredDefined(params, 'params payload should not be null');
    requiredDefined(params.authorizations, 'params.authorizations rpc payload should not be null');
    const text = JSON.stringify({ ...params, signature: undefined });
    const { signer } = signerDecoder(this.#wallets.privateKey);
    return { ...JSON.parse(text), signature: await signer(text) };
  }
}
