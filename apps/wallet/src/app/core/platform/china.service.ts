import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { askOnce, fetchReply } from './requests';

const Country = v.looseObject({ country: v.string() });

/** Looks up whether the device is in mainland China, where some hosts are unreachable. */
@Injectable({ providedIn: 'root' })
export class ChinaService {
  private readonly http = inject(HttpClient);

  /** The timeout is short because every request of the SDK waits for this lookup. */
  readonly getCountry = askOnce(() => fetchReply(Country, this.http.get(environment.countryUrl, { timeout: 5000 })));

  async isChina(): Promise<boolean> {
    return (await this.getCountry()).country.toUpperCase() === 'CN';
  }

  /** Web sites in China must show their registration number. */
  async showChinaFooter(): Promise<boolean> {
    return environment.appType === 'web' && this.isChina();
  }
}
