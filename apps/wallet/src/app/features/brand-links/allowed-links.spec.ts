import { expect, it } from 'vitest';
import { isLinkAllowed } from './allowed-links';

const transfer = (params: string) => ({ type: 'website', url: `zerlin:transferFrom?params=${params}` });
const logIn = (parameters: string) => ({ url: `ZERLIN:certificate/proof/createAuthURL?url=https://a.b${parameters}` });

it.each([
  [true, { type: 'website', url: 'https://brand.test' }],
  [true, transfer('%certificateId%,0x1')],
  [true, transfer('0012,0x1&params=7,0x1')],
  [true, logIn('')],
  [true, logIn('&certificateId=12')],
  [false, transfer('7,0x1')],
  [false, transfer('7,0x1&certificateId=12')],
  [false, transfer('7,0x1&params=12,0x1')],
  [false, transfer('0xc,0x1')],
  [false, { url: 'zerlin:transferFrom' }],
  [false, { url: ' zerlin:transferFrom?params=7,0x1' }],
  [false, logIn('&certificateId=7')],
  [false, logIn('&certificateId=7&certificateId=12')],
  [false, { type: 'proofLinkAction', url: 'https://brand.test' }],
  [false, { type: 'zerlinAccessTokenAuthLink', url: 'https://brand.test' }],
  [false, { type: 'mivexLink', url: 'https://brand.test' }],
])('only a genuine product may reach beyond itself: %s for %j', (isAllowed, link) => {
  const verdicts = (['genuine', 'unknown', 'notGenuine'] as const).map((authenticity) =>
    isLinkAllowed(link, { certificateId: '12', authenticity }),
  );
  expect(verdicts).toEqual([true, isAllowed, isAllowed]);
});
