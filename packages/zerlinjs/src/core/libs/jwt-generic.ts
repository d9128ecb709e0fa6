import type { AccessTokenPayload, DecodedAccessToken } from '../../models/access-token.ts';
import { isSameAddress } from './addresses.ts';
import { fromBase64, toBase64 } from './base64.ts';

type Signer = (text: string) => Promise<string>;
/** Gives the address of the key that signed the text. */
type SignerRecovery = (text: string, signature: string) => string;

/** The format of a JSON web token, signed as a chain account signs messages. One object makes or reads one token. */
export class JWTGeneric {
  private header: object = { typ: 'JWT', alg: 'ETH' };
  private payload: object = {};
  private token = '';
  private readonly signer: Signer;
  private readonly decoder: SignerRecovery;

  constructor(signer: Signer, decoder: SignerRecovery) {
    this.signer = signer;
    this.decoder = decoder;
  }

  static base64Stringified(value: unknown): string {
    return toBase64(JSON.stringify(value));
  }

  static fromBase64JSONParse(part: string): unknown {
    return JSON.parse(fromBase64(part));
  }

  setHeader(header: object): this {
    this.header = header;
    return this;
  }

  setPayload(payload: object): this {
    this.payload = payload;
    return this;
  }

  setToken(token: string): this {
    this.token = token;
    return this;
  }

  async sign(): Promise<string> {
    const text = signedText(this.header, this.payload);
    return `${text}.${await this.signer(text)}`;
  }

  /** Reads the token without judging it. */
  decode(): DecodedAccessToken {
    const [header = '', payload = '', signature = ''] = this.token.split('.');
    return {
      header: JWTGeneric.fromBase64JSONParse(header) as DecodedAccessToken['header'],
      payload: JWTGeneric.fromBase64JSONParse(payload) as AccessTokenPayload,
      signature,
    };
  }

  /** Whether the key of `address` signed the token and its time is now. Fails for a text that is no token. */
  verify(address: string): boolean {
    const { header, payload, signature } = this.decode();
    // Written anew: a token whose parts were encoded otherwise on the way is still good.
    const signer = this.decoder(signedText(header, payload), signature);
    return this.arePropertiesValid(payload) && isSameAddress(signer, address);
  }

  arePropertiesValid({ exp, nbf }: Pick<AccessTokenPayload, 'exp' | 'nbf'>): boolean {
    const now = Date.now();
    return !(exp && exp < now) && !(nbf && nbf > now);
  }
}

const signedText = (header: object, payload: object): string =>
  [header, payload].map(JWTGeneric.base64Stringified).join('.');
