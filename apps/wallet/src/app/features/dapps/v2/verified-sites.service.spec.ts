import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { VerifiedSitesService } from './verified-sites.service';

it('the verified sites are those that can be read, none when the list can’t', async () => {
  const server = new FakeServer();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), server.provider] });
  const list = () => TestBed.inject(VerifiedSitesService).list();

  server.reply = () => [
    { url: 'shop.example', img: 'logo.png' },
    { img: 'logo.png' },
    { url: 'other.example', img: 5 },
  ];
  expect(await list()).toEqual([{ url: 'shop.example', img: 'logo.png' }, { url: 'other.example' }]);
  server.reply = () => ({ url: 'shop.example' });
  expect(await list()).toEqual([]);
  server.reply = () => failure(503);
  expect(await list()).toEqual([]);
});
