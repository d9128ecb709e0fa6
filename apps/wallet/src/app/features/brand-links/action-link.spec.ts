import { expect, it } from 'vitest';
import { parseActionLink } from './action-link';

it.each([
  ['zerlin:transferFrom?params=7,0x1', 'transferFrom', { params: '7,0x1' }],
  ['zerlin://transferFrom?params=7%2C0x1#top', 'transferFrom', { params: '7,0x1' }],
  [
    'zerlin://certificate/proof/createAuthURL?url=https%3A%2F%2Fa.b%2F%3Fc%3Dd&certificateId=7',
    'certificate/proof/createAuthURL',
    { url: 'https://a.b/?c=d', certificateId: '7' },
  ],
  ['ZERLIN:certificate/proof/createAuthURL', 'certificate/proof/createAuthURL', {}],
  ['https://transferFrom?params=7,0x1', '', {}],
])('reads %s', (url, action, parameters) => {
  const link = parseActionLink(url);
  expect([link.action, Object.fromEntries(link.parameters)]).toEqual([action, parameters]);
});
