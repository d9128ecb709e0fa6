import { deployment } from '@zerlin/deployment';
import { Service } from '../server.ts';
import { signerOfToken } from './access-token.ts';
import { jsonWebToken } from './json-web-token.ts';

const route = '/auth/getJWT/recaptcha';
const { v2Key, v3Key } = deployment.captcha;

/** Gives tokens to wallets that passed the captcha. */
export class TokenService extends Service {
  constructor() {
    super();
    this.on('POST', route, async ({ headers, body }) => {
      const sub = await signerOfToken(String(headers['aat']));
      if (![`recaptchaV3 ${v3Key}/submit`, `recaptchaV2 ${v2Key}`].includes(headers.authorization ?? '')) {
        throw new Error('The captcha was not passed');
      }
      return jsonWebToken({ sub, ...(body as { network: string }) });
    });
  }

  /** Has the next wallet check the captcha's box. */
  askForCheckbox(): void {
    this.fail(route, () => Response.json({ action: 'retryWithV2' }, { status: 403 }), 1);
  }
}
