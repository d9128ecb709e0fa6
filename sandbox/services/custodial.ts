import { constants, createPublicKey, publicEncrypt, type JsonWebKey } from 'node:crypto';
import { mnemonicToAccount } from 'viem/accounts';
import { Service, type ServiceRequest } from '../server.ts';
import type { State } from '../state.ts';
import { jsonWebToken } from './json-web-token.ts';

/** Stores wallets for partners' customers. The token in a partner's link identifies the customer. */
export class CustodialService extends Service {
  /** Recovery phrases by customer token; undefined until the customer has a wallet. */
  readonly #phrases: Map<string, string | undefined>;

  constructor(state: State) {
    super();
    this.#phrases = state.map('custodial phrases');
    this.on('POST', '/v1/:network/wallet/create', (request) => {
      const { mnemonic } = request.body as { mnemonic: string };
      return this.#withCustomer(request, (customer) => {
        this.#phrases.set(customer, mnemonic);
        return { address: mnemonicToAccount(mnemonic).address };
      });
    });
    this.on('POST', '/v1/:network/wallet/export/', (request) => {
      const { pubKey } = request.body as { pubKey: JsonWebKey };
      return this.#withCustomer(request, (customer) => ({ cipher: encrypt(this.phraseOf(customer)!, pubKey) }));
    });
  }

  /** Adds a customer and returns the token for the partner's links. */
  addCustomer(phrase?: string): string {
    const customer = jsonWebToken({ sub: `customer ${this.#phrases.size + 1}` });
    this.#phrases.set(customer, phrase);
    return customer;
  }

  phraseOf(customer: string): string | undefined {
    return this.#phrases.get(customer);
  }

  #withCustomer({ headers }: ServiceRequest, handler: (customer: string) => unknown): unknown {
    const customer = headers.authorization?.replace(/^Bearer /, '') ?? '';
    return this.#phrases.has(customer) ? handler(customer) : Response.json({ error: 'Unknown token' }, { status: 401 });
  }
}

function encrypt(text: string, pubKey: JsonWebKey): string {
  const key = createPublicKey({ key: pubKey, format: 'jwk' });
  const padding = constants.RSA_PKCS1_OAEP_PADDING;
  return publicEncrypt({ key, padding, oaepHash: 'sha256' }, Buffer.from(text)).toString('base64');
}
