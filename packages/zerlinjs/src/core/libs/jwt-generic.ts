import type { AccessTokenPayload, DecodedToken } from '../../models/access-token.ts';
import { isSameAddress } from './addresses.ts';
import { fromBase64, toBase64 } from './base64.ts';
import { serverClock } from './server-clock.ts';

type Signer = (text: string) => Promise<string>;
/** Milliseconds. */
type Times = Partial<Pick<AccessTokenPayload, 'exp' | 'nbf' | 'iat'>>;
/** Gives the address of the key that signed the text. */
type SignerRecovery = (text: string, signature: string) => string;

/** A JWT whose signature is an Ethereum signed message. One instance creates or reads one token. */
export class JWTGeneric<Payload extends Times = AccessTokenPayload> {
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

  /** Decodes the token without verifying it. */
  decode(): DecodedToken<Payload> {
    const [header = '', payload = '', signature = ''] = this.token.split('.');
    return {
      header: JWTGeneric.fromBase64JSONParse(header) as Record<string, unknown>,
      payload: JWTGeneric.fromBase64JSONParse(payload) as Payload,
      signature,
    };
  }

  /** Whether `address` signed the token and `exp` and `nbf` allow it now. Throws for a malformed token. */
  verify(address: string): boolean {
    const { header, payload, signature } = this.decode();
    // Re-encoded, so that a token converted to URL-safe or unpadded base64 still verifies.
    const signer = this.decoder(signedText(header, payload), signature);
    return this.arePropertiesValid(payload) && isSameAddress(signer, address);
  }

  arePropertiesValid({ exp, nbf }: Times): boolean {
    const now = serverClock.now();
    return !(exp && exp < now) && !(nbf && nbf > now);
  }
}

const signedText = (header: object, payload: object): string =>
  [header, payload].map(JWTGeneric.base64Stringified).join('.');
