import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { NEVER, fromEvent, takeUntil } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../../environments/environment';
import { fetchReply, validEntriesOf } from '../../../core/platform/requests';

/** The symbol is in lower case. */
export type Coin = v.InferOutput<typeof Coin>;
const Coin = v.looseObject({ id: v.string(), symbol: v.string(), name: v.string() });

/** By coin id, then by currency code. */
export type Prices = v.InferOutput<typeof Prices>;
const Prices = v.record(v.string(), v.record(v.string(), v.number()));

const api = `${environment.connectedApps.prices}/api/v3`;

/** Coin prices of the public CoinGecko API. */
@Injectable({ providedIn: 'root' })
export class CoinGeckoService {
  private readonly http = inject(HttpClient);

  /** The list has megabytes. Whoever no longer needs it ends the download by `closed`; the promise then rejects. */
  getCoinsList(includePlatforms = false, closed?: AbortSignal): Promise<Coin[]> {
    const params = { include_platform: includePlatforms };
    const request = this.http.get(`${api}/coins/list`, { params });
    return fetchReply(validEntriesOf(Coin), request.pipe(takeUntil(closed ? fromEvent(closed, 'abort') : NEVER)));
  }

  /** Several coins may share a symbol; the first of the list is taken. */
  async getCoinBySymbol(symbol: string, closed?: AbortSignal): Promise<Coin | undefined> {
    const coins = await this.getCoinsList(false, closed);
    return coins.find((coin) => coin.symbol === symbol.toLowerCase());
  }

  getPrices(coinIds: readonly string[], currencies: readonly string[] = ['usd']): Promise<Prices> {
    const params = { ids: coinIds.join(','), vs_currencies: currencies.join(',') };
    return fetchReply(Prices, this.http.get(`${api}/simple/price`, { params }));
  }
}
