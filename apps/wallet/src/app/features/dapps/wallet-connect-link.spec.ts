/*
 * Pins down which texts yield a WalletConnect URI, and which links merely wake the wallet.
 */
import { expect, it } from 'vitest';
import { DUMMY_LINK, getWcLinkFromDeeplink, isWcDummyLink } from './wallet-connect-link';

const second = 'wc:7f6e504b@2?relay-protocol=irn&symKey=587d';
const first = 'wc:8a5e5bdc-a0e4@1?bridge=https%3A%2F%2Fbridge.example&key=41';
/**
 * Ends with the marker at which the link is split.
 */
const wakeUp = 'https://maker.example/wc?uri=';

// The row with the prefix twice splits into three pieces, so nothing is decoded and the URI runs
// to the end of the text. `%E0%A4%A` is broken encoding and gives null.
it.each([
  [second, second],
  [first, first],
  [wakeUp + encodeURIComponent(second), second],
  [`Connect with ${second}`, second],
  [`${wakeUp}${second}&again=${wakeUp}`, `${second}&again=${wakeUp}`],
  ['wc:topic@3?a=b', 'wc:topic@3?a=b'],
  ['wc:@2?a=b', null],
  ['wc:topic@x?a=b', null],
  [`${wakeUp}%E0%A4%A`, null],
  [wakeUp, null],
  ['https://norelle.example/12,abc', null],
  ['', null],
  [undefined, null],
])('finds in %j the WalletConnect URI %j', (link, uri) => {
  expect(getWcLinkFromDeeplink(link)).toBe(uri);
});

it.each([
  [DUMMY_LINK, true],
  [`${DUMMY_LINK}/`, false],
  [`${DUMMY_LINK}?requestId=1759&sessionTopic=587d`, true],
  ['wc:7f6e504b@2/wc?requestId=1759&sessionTopic=587d', true],
  ['com.zerlin.wallet://wc?requestId=1759&sessionTopic=587d', true],
  [second, false],
])('tells of %j whether it only wakes the wallet: %j', (link, isWakeUp) => {
  expect(isWcDummyLink(link)).toBe(isWakeUp);
});
