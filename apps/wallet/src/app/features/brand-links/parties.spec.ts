import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { mockFactoryV2 } from '@zerlinprivate/wallet-shared-components';
import { expect, it } from 'vitest';
import { readNamedCertificate } from './parties';

const { content, issuer } = mockFactoryV2;

it.each([
  ['its name', {}, 'Meridian 36'],
  ['its name while its brand can’t be checked', { issuer: undefined }, 'Meridian 36'],
  ['its id if it has no name', { content: { ...content, data: { ...content!.data, name: '' } } }, '#2'],
  ['its id if its content was altered', { content: { ...content, isAuthentic: false } }, '#2'],
  ['its id if its brand is not approved', { issuer: { ...issuer, isIdentityVerified: false } }, '#2'],
])('a question calls a certificate by %s', async (_, changes, name) => {
  const ownerOf = () => ({ call: async () => '0x1' });
  const wallet = {
    address: '0x1',
    contracts: { smartAssetContract: { methods: { ownerOf } } },
    methods: { getCertificate: async () => ({ ...mockFactoryV2, ...changes }) },
  } as unknown as ZerlinWallet;

  expect(await readNamedCertificate(wallet, '2')).toEqual({ name, isOwner: true });
});
