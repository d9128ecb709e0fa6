import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Network } from '@zerlin/deployment';
import { expect, it } from 'vitest';
import { ZerlinCustodialService } from './zerlin-custodial.service';

it.each<[Network, string]>([
  ['zerlintestnet', 'testnet'],
  ['norelle', 'norelle'],
])('names the network %s as %s in its URLs', async (network, name) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const service = TestBed.inject(ZerlinCustodialService);
  const http = TestBed.inject(HttpTestingController);

  const created = service.exportMnemonicToZerlinCustodial('a.b.c', 'some words', network);
  const create = http.expectOne(`/sandbox/custodial/v1/${name}/wallet/create`);
  expect(create.request.headers.get('authorization')).toBe('Bearer a.b.c');
  expect(create.request.body).toEqual({ mnemonic: 'some words' });
  create.flush({ address: '0x1' });
  expect(await created).toEqual({ address: '0x1' });

  const exported = service.exportZerlinCustodialToMnemonic('a.b.c', { kty: 'RSA' }, network);
  const request = http.expectOne(`/sandbox/custodial/v1/${name}/wallet/export/`);
  expect(request.request.body).toEqual({ pubKey: { kty: 'RSA' } });
  request.flush(null, { status: 401, statusText: 'Unauthorized' });
  await expect(exported).rejects.toMatchObject({ status: 401 });
});
