import { startSandbox } from '@zerlin/sandbox';
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addressFile } from '../../../test/address-file.ts';
import { Zerlin, type CustomConfiguration } from '../zerlin/zerlin.ts';
import { serverClock } from './server-clock.ts';

const day = 24 * 60 * 60 * 1000;
const sandbox = await startSandbox();
afterAll(() => sandbox.stop());

const { indexing } = sandbox.services;
/** The device's clock is faked: this one is right. */
const trueTime = (): number => performance.timeOrigin + performance.now();

beforeEach(() => {
  Object.assign(serverClock, { reading: undefined, asking: undefined }); // another run
});
afterEach(async () => {
  vi.useRealTimers();
  await sandbox.calm();
});

async function newWallet(custom: CustomConfiguration = {}) {
  const host = `${sandbox.url}/sandbox/indexing/report`;
  const builder = await new Zerlin().init('testnet', {
    protocolConfiguration: addressFile,
    blockchainProxy: { enable: true, host },
    ...custom,
  });
  return builder.fromRandomMnemonic();
}

it.each([
  ['a day behind', -day],
  ['a day ahead', day],
])('a token of a device whose clock is %s is good now, and another’s is judged rightly', async (_, error) => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + error });
  const { methods } = await newWallet();
  const token = await methods.createWalletAccessToken();

  const { iat, exp } = methods.decodeZerlinAccessToken(token).payload;
  expect(Math.abs(iat - trueTime())).toBeLessThan(10_000);
  expect(exp - iat).toBe(300_000);
  expect(await methods.isZerlinAccessTokenValid(token)).toBe(true);
  expect(serverClock.error).toBeGreaterThan(day - 10_000);
  expect(indexing.asked()).toHaveLength(1); // for a whole run
});

it('the time is asked for again once the clock was set', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + day });
  const { methods } = await newWallet();
  await methods.createWalletAccessToken();

  vi.setSystemTime(trueTime());
  const { iat } = methods.decodeZerlinAccessToken(await methods.createWalletAccessToken()).payload;
  expect(Math.abs(iat - trueTime())).toBeLessThan(10_000);
});

it('a silent server holds up only the first token, for three seconds', async () => {
  indexing.fail('*', 'silent');
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const { methods } = await newWallet();
  const created = vi.fn();
  void methods.createWalletAccessToken().then(created);
  await vi.advanceTimersByTimeAsync(2900);
  expect(created).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  await vi.waitFor(() => expect(created).toHaveBeenCalledOnce());

  const token = await methods.createWalletAccessToken();
  expect(methods.decodeZerlinAccessToken(token).payload.iat).toBe(Date.now());
});

it.each<[string, CustomConfiguration, boolean]>([
  ['that a web page can’t read is read by the host app', { dateReader: async () => new Date(day).toUTCString() }, true],
  ['that nobody can read leaves the device’s clock', { dateReader: async () => null }, false],
  ['that can’t be read leaves the device’s clock', { dateReader: () => Promise.reject(new Error('Offline')) }, false],
])('a time %s', async (_, custom, isRead) => {
  const { methods } = await newWallet(custom);
  const { iat } = methods.decodeZerlinAccessToken(await methods.createWalletAccessToken()).payload;
  expect(iat < 2 * day).toBe(isRead);
});
