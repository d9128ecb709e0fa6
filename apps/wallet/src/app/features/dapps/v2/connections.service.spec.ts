import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { ConnectionsService } from './connections.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

it.each([
  ['its host and its name', { name: 'Harbour', url: 'https://harbour.example' }, ['harbour.example', 'Harbour']],
  ['its host', { name: '', url: 'https://harbour.example' }, ['harbour.example', '']],
  ['nothing, if it says neither,', { name: '', url: '' }, []],
  ['nothing, before it has described itself,', undefined, []],
])('The app of a pairing is shown by %s', (_, peerMetadata, shown) => {
  const getCore = () => ({ pairing: { getPairings: () => [{ topic: '7f6e', peerMetadata }] } });
  TestBed.configureTestingModule({ providers: [{ provide: WalletConnectV2Utils, useValue: { getCore } }] });

  const [pairing] = TestBed.inject(ConnectionsService).pairings();
  expect(pairing!.app ? [pairing!.app.label, pairing!.app.name] : []).toEqual(shown);
});
