import type { Network } from '@zerlin/deployment';
import { expect, it } from 'vitest';
import { chooseIdentity } from './chosen-identity';

type Answers = Partial<Record<Network, boolean | undefined>>;

it.each<[shown: Network, isApproved: boolean | undefined, Answers, unreadable?: Network]>([
  ['mainnet', false, { testnet: false, mainnet: false }],
  ['polygon', false, { mainnet: false, polygon: false }],
  ['norelle', true, { polygon: false, norelle: true }],
  ['norelle', true, { polygon: undefined, norelle: true }],
  ['polygon', true, { norelle: true, polygon: true }],
  ['mainnet', true, { testnet: true, mainnet: true }],
  ['mainnet', undefined, { mainnet: false, norelle: undefined }],
  ['norelle', true, { norelle: true, polygon: true }, 'polygon'],
  ['polygon', true, { norelle: false, polygon: true }, 'polygon'],
  ['norelle', false, { norelle: false, polygon: false }, 'polygon'],
])('shows the identity on %s, approved: %s, if the networks answer %j', (shown, isApproved, answers, unreadable) => {
  const identities = (Object.keys(answers) as Network[]).map((network) => ({
    network,
    data: network === unreadable ? undefined : {},
  }));
  const { data, ...chosen } = chooseIdentity(identities, (network) => answers[network]);
  expect(chosen).toEqual({ network: shown, isApproved });
  expect(!data).toBe(shown === unreadable);
});
