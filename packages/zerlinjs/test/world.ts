import { startSandbox } from '@zerlin/sandbox';
import { afterAll, afterEach, beforeEach, vi } from 'vitest';
import { Zerlin, type CustomConfiguration } from '../src/index.ts';

/** A brand on the test network, and wallets that know nothing yet. All faults end with each test. */
export async function startWorld(custom: CustomConfiguration = {}) {
  const sandbox = await startSandbox();
  const brand = await sandbox.brand('testnet');
  const chain = await sandbox.chain('testnet');
  const builder = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, ...custom });

  // The SDK tells the console what it makes do without.
  beforeEach(() => {
    for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  });
  afterEach(() => {
    vi.restoreAllMocks();
    return sandbox.calm();
  });
  afterAll(() => sandbox.stop());

  return { sandbox, brand, chain, builder, ...sandbox.services };
}
