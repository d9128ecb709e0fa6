import { deployment } from '@zerlin/deployment';
import { Service } from '../server.ts';
import { signerOfToken } from './access-token.ts';
import { jsonWebToken } from './json-web-token.ts';

const route = '/auth/getJWT/recaptcha';
const { v2Key, v3Key } = deployment.captcha;

/** Issues JWTs to wallets that passed the captcha. */
export class TokenService extends Service {
  readonly #issued = new Set<string>();

  constructor() {
    super();
    this.on('POST', route, async ({ headers, body }) => {
      const sub = await signerOfToken(String(headers['aat']));
      if (![`recaptchaV3 ${v3Key}/submit`, `recaptchaV2 ${v2Key}`].includes(headers.authorization ?? '')) {
        throw new Error('The captcha was not passed');
      }
      const jwt = jsonWebToken({ sub, ...(body as { network: string }) });
      this.#issued.add(jwt);
      return jwt;
    });
  }

  hasIssued(jwt: string): boolean {
    return this.#issued.has(jwt);
  }

  /** Makes the next request fail with `retryWithV2`, so that the wallet shows the checkbox captcha. */
  askForCheckbox(): void {
    this.fail(route, () => Response.json({ action: 'retryWithV2' }, { status: 403 }), 1);
  }
}
