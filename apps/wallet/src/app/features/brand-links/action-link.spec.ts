import { expect, it } from 'vitest';
import { parseActionLink } from './action-link';

it.each([
  ['zerlin:transferFrom?params=7,0x1', 'transferFrom', 7, { params: '7,0x1' }],
  ['zerlin://transferFrom?params=%certificateId%%2C0x1#top', 'transferFrom', 12, { params: '12,0x1' }],
  ['zerlin:transferFrom?certificateId=12', 'transferFrom', undefined, { certificateId: '12' }],
  [
    'zerlin://certificate/proof/createAuthURL?url=https%3A%2F%2Fa.b%2F%3Fc%3Dd&certificateId=007',
    'certificate/proof/createAuthURL',
    7,
    { url: 'https://a.b/?c=d', certificateId: '007' },
  ],
  ['ZERLIN:certificate/proof/createAuthURL', 'certificate/proof/createAuthURL', 12, {}],
])('reads %s', (url, action, certificateId, parameters) => {
  const link = parseActionLink(url, 12);
  expect([link.action, link.certificateId, Object.fromEntries(link.parameters)]).toEqual([
    action,
    certificateId,
    parameters,
  ]);
});
