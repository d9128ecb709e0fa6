import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { FakeServer } from '../../../../../test/fake-server';
import { CoinGeckoService } from './coingecko.service';

const server = new FakeServer();
let service: CoinGeckoService;
beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), server.provider] });
  service = TestBed.inject(CoinGeckoService);
  server.requests.length = 0;
});

const ether = { id: 'ethereum', symbol: 'eth', name: 'Ethereum' };

it('finds the first coin of a symbol, past entries that are none', async () => {
  server.reply = () => [null, { id: 'broken', symbol: 'eth' }, ether, { ...ether, id: 'bridged' }];
  expect(await service.getCoinBySymbol('ETH')).toEqual(ether);
  expect(await service.getCoinBySymbol('SPOA')).toBeUndefined();
  expect(server.urls[0]).toMatch(/\/api\/v3\/coins\/list\?include_platform=false$/);
});

it('ends the download of the coins when nobody waits for it', async () => {
  server.reply = () => new Promise(() => undefined);
  const closed = new AbortController();
  const coin = service.getCoinBySymbol('ETH', closed.signal);
  closed.abort();
  await expect(coin).rejects.toThrow();
});

it('asks for the prices of several coins, by default in dollars', async () => {
  server.reply = () => ({ ethereum: { usd: 2000.5 } });
  expect(await service.getPrices(['ethereum', 'matic-network'])).toEqual({ ethereum: { usd: 2000.5 } });
  expect(server.urls[0]).toMatch(/\/api\/v3\/simple\/price\?ids=ethereum,matic-network&vs_currencies=usd$/);

  server.reply = () => ({ ethereum: { usd: '2000' } });
  await expect(service.getPrices(['ethereum'])).rejects.toThrow('Unexpected reply');
});
