import { startSandbox } from '@zerlin/sandbox';
import { afterAll, afterEach, beforeEach, vi } from 'vitest';
import { Zerlin, type CustomConfiguration } from '../src/index.ts';

/** Starts a sandbox with a brand on the test network. Injected faults are reset after each test. */
export async function startWorld(custom: CustomConfiguration = {}) {
  const sandbox = await startSandbox();
  const brand = await sandbox.brand('testnet');
  const chain = await sandbox.chain('testnet');
  const builder = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch, ...custom });

  beforeEach(() => {
    chain.fundingTime = 0;
    // Silence the warnings and errors that the SDK logs when it falls back.
    for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  });
  afterEach(() => {
    vi.restoreAllMocks();
    return sandbox.calm();
  });
  afterAll(() => sandbox.stop());

  return { sandbox, brand, chain, builder, ...sandbox.services };
}
