import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { VerifiedSitesService } from '../signing/verified-sites.service';
import { DappFactsService } from './dapp-facts.service';
import type { PeerMeta } from './session-record';

const sites = [{ url: 'harbour.example' }, { url: 'harbour.example:8443', img: 'https://maker.example/harbour.png' }];

it.each<[Partial<PeerMeta> | null, object]>([
  [{ url: 'https://harbour.example/trade' }, { logo: '', website: 'harbour.example', isVerified: true }],
  [
    { url: 'https://harbour.example:8443' },
    { logo: 'https://maker.example/harbour.png', website: 'harbour.example', isVerified: true },
  ],
  [
    { url: 'https://harbour.example:8443', icons: ['https://harbour.example/own.png'] },
    { logo: 'https://maker.example/harbour.png', website: 'harbour.example', isVerified: true },
  ],
  [{ url: 'https://www.harbour.example' }, { logo: '', website: 'www.harbour.example', isVerified: false }],
  [
    { url: 'harbour', name: 'Harbour' },
    { logo: '', website: 'Harbour', isVerified: false },
  ],
  [null, { logo: '', website: '', isVerified: false }],
])('tells of %j', async (meta, facts) => {
  TestBed.configureTestingModule({
    providers: [{ provide: VerifiedSitesService, useValue: { list: async () => sites } }],
  });
  const peerMeta = meta && { url: '', icons: [], name: '', description: '', ...meta };
  expect(await TestBed.inject(DappFactsService).getPeerMetaXZerlinMeta(peerMeta)).toEqual(facts);
});
