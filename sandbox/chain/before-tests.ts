import { compiledContracts } from './compile.ts';

/** Else the first tests would wait for the compiler, each for its own. */
export async function setup(): Promise<void> {
  await compiledContracts();
}
