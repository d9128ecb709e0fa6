import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { defer, firstValueFrom, of, timeout } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { fetchReply } from '../platform/requests';
import { Captcha } from './captcha';

const CheckboxRequired = v.looseObject({ action: v.literal('retryWithV2') });

/** Gets a JWT from the maker's token service, which requires a solved captcha. */
@Injectable({ providedIn: 'root' })
export class AuthJWTService {
  private readonly captcha = inject(Captcha);
  private readonly http = inject(HttpClient);

  /**
   * Resolves with the JWT or an error code: `RECAPTCHA_TIMEOUT`, `RECAPTCHA_FAILED` or `JWT_FAILED`. Rejects only when
   * the captcha script can't be loaded.
   */
  async authJwtGetter(zerlinAccessToken: string, network: Network): Promise<string> {
    if (!(await this.isCaptchaReady())) return 'RECAPTCHA_TIMEOUT';

    let captchaToken: string;
    try {
      captchaToken = await withTimeout(15_000, this.captcha.token());
    } catch (error) {
      console.error('authJwtGetter: Error with recaptcha', error);
      return 'RECAPTCHA_FAILED';
    }

    const request = (proof: string): Promise<string> => this.request(zerlinAccessToken, network, proof);
    try {
      return await request(`recaptchaV3 ${captchaToken}`);
    } catch (error) {
      if (!captchaToken) return 'RECAPTCHA_FAILED';
      console.error('authJwtGetter: Error with JWT', error);
      if (!asksForCheckbox(error)) return 'JWT_FAILED';
    }
    try {
      return await request(`recaptchaV2 ${await this.captcha.tokenOfCheckbox()}`);
    } catch (error) {
      console.error('authJwtGetter: Error with JWT', error);
      return 'JWT_FAILED';
    }
  }

  private isCaptchaReady(): Promise<boolean> {
    const ready = defer(async () => {
      await this.captcha.ready();
      return true;
    });
    return firstValueFrom(ready.pipe(timeout({ each: 15_000, with: () => of(false) })));
  }

  private request(aat: string, network: Network, authorization: string): Promise<string> {
    const url = `${environment.jwtAuthUrl}/auth/getJWT/recaptcha`;
    return fetchReply(v.string(), this.http.post(url, { network }, { headers: { aat, authorization } }));
  }
}

const asksForCheckbox = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && v.is(CheckboxRequired, error.error);
