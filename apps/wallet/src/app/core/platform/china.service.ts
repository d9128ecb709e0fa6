import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { fetchReply } from './requests';

const Country = v.looseObject({ country: v.string() });

/** Tells whether the device is in mainland China, where some hosts are out of reach. */
@Injectable({ providedIn: 'root' })
export class ChinaService {
  private readonly http = inject(HttpClient);
  private country?: Promise<{ country: string }>;

  /** Asked once per run. Every request of the SDK waits for it, so it doesn't wait for long. */
  getCountry(): Promise<{ country: string }> {
    return (this.country ??= fetchReply(Country, this.http.get(environment.countryUrl, { timeout: 5000 })));
  }

  async isChina(): Promise<boolean> {
    return (await this.getCountry()).country.toUpperCase() === 'CN';
  }

  /** Web sites shown there must name their registration. */
  async showChinaFooter(): Promise<boolean> {
    return environment.appType === 'web' && this.isChina();
  }
}
