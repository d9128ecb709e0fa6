import { compiledContracts } from './compile.ts';

/** Compiles the contracts once, so that the test workers don't each compile them. */
export async function setup(): Promise<void> {
  await compiledContracts();
}
