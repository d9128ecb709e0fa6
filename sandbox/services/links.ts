import { randomBytes } from 'node:crypto';
import { deployment } from '@zerlin/deployment';
import type { Certificate } from '../brand/brand.ts';
import { Service } from '../server.ts';
import { signerOfToken } from './access-token.ts';
import type { TokenService } from './tokens.ts';

const newCode = (): string => randomBytes(6).toString('hex');

const refusal = (status: number): Response => Response.json({ error: 'Refused' }, { status });

const isSigned = (token: string | null | undefined): Promise<boolean> =>
  signerOfToken(token ?? '').then(
    () => true,
    () => false,
  );

/** A brand's server of short links. It gives the certificate link, as text, to a wallet that shows an access token. */
export class RedirectServer extends Service {
  readonly #targets = new Map<string, string>();
  readonly #url: string;

  constructor(url: string) {
    super();
    this.#url = url;
    this.on('GET', '/:code', async ({ params, query }) => {
      if (!(await isSigned(query.get('zerlinAccessToken')))) return refusal(401);
      const target = this.#targets.get(params['code']!);
      return target === undefined ? refusal(404) : new Response(target);
    });
  }

  /** A new link that is answered with `target`. */
  linkTo(target: string): string {
    const code = newCode();
    this.#targets.set(code, target);
    return `${this.#url}/${code}`;
  }
}

/** The maker's resolver of the codes that partners print in their own formats. */
export class PartnerLinkResolver extends Service {
  readonly #certificates = new Map<string, Certificate>();

  constructor() {
    super();
    this.on('POST', '/', async ({ headers, body }) => {
      if (!(await isSigned(/^Bearer (.+)/.exec(headers.authorization ?? '')?.[1]))) return refusal(401);
      const certificate = this.#certificates.get((body as { link: string }).link);
      if (!certificate) return refusal(404);
      const { id, passphrase, link } = certificate;
      return { method: 'requestOwnership', certificateId: id, passphrase, deeplink: link };
    });
  }

  /** A new partner code for the certificate. It is no URL. */
  codeOf(certificate: Certificate): string {
    const code = `PARTNER-${newCode()}`;
    this.#certificates.set(code, certificate);
    return code;
  }
}

/** Hands out links to wallets that passed the captcha: it accepts only a JWT of the token service, without "Bearer". */
export class Dispatcher extends Service {
  readonly #targets = new Map<string, string>();
  readonly #url: URL;

  constructor(url: string, tokens: TokenService) {
    super();
    this.#url = new URL(url);
    this.#url.hostname = deployment.dispatcherHosts[0]!; // a browser resolves *.localhost to this machine
    this.on('GET', '/:code', ({ params, headers }) => {
      if (!tokens.hasIssued(headers.authorization ?? '')) return refusal(401);
      const deeplink = this.#targets.get(params['code']!);
      return deeplink === undefined ? refusal(404) : { deeplink };
    });
  }

  /** A new link that is answered with `target`, by default with itself. */
  linkTo(target?: string): string {
    const code = newCode();
    const link = `${this.#url.href}/${code}`;
    this.#targets.set(code, target ?? link);
    return link;
  }
}

/** Mints a certificate for each request. */
export const demoServer = (mint: () => Promise<Certificate>): Service =>
  new Service().on('GET', '/certificate/demo', async () => ({ deeplink: (await mint()).link }));
