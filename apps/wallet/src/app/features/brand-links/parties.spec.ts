import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { mockFactoryV2 } from '@zerlinprivate/wallet-shared-components';
import { expect, it } from 'vitest';
import { readCertificate } from './parties';

it.each([
  ['its name', {}, 'Meridian 36'],
  ['its id if it has no name', { data: { ...mockFactoryV2.content!.data, name: '' } }, '#2'],
  ['its id if its content was altered', { isAuthentic: false }, '#2'],
])('a question calls a certificate by %s', async (_, changes, name) => {
  const content = { ...mockFactoryV2.content!, ...changes };
  const ownerOf = () => ({ call: async () => '0x1' });
  const wallet = {
    address: '0x1',
    contracts: { smartAssetContract: { methods: { ownerOf } } },
    methods: { getCertificate: async () => ({ ...mockFactoryV2, content }) },
  } as unknown as ZerlinWallet;

  expect(await readCertificate(wallet, '2')).toEqual({ name, isOwner: true });
});
