/*
 * Compiles the Solidity files of the contracts folder and gives each contract's ABI and bytecode
 * by name. A call goes through two caches: a promise in memory, then a file on disk named after a
 * hash of the compiler's input. The compiler itself is loaded only when both miss.
 */
import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Abi, Hex } from 'viem';

export interface CompiledContract {
  abi: Abi;
  bytecode: Hex;
}

const sourceFolder = join(import.meta.dirname, 'contracts');
const cacheFolder = join(import.meta.dirname, '../../node_modules/.cache/sandbox');

interface CompilerOutput {
  /**
   * Holds warnings as well as errors, told apart by `severity`.
   */
  errors?: { severity: string; formattedMessage: string }[];
  /**
   * Keyed by file, then by contract name.
   */
  contracts: Record<string, Record<string, { abi: Abi; evm: { bytecode: { object: string } } }>>;
}

/**
 * Keeps the promise, not the result, so calls that overlap share one compilation.
 */
let compiled: Promise<Record<string, CompiledContract>> | undefined;

/** The contracts by name. Compiling takes seconds, so the output is cached on disk by a hash of the sources. */
export const compiledContracts = (): Promise<Record<string, CompiledContract>> => (compiled ??= compile());

async function compile(): Promise<Record<string, CompiledContract>> {
  // Sorted because the order of the files enters the hash: the same sources must give the same
  // cache file.
  const files = (await readdir(sourceFolder)).sort();
  const sources = await Promise.all(files.map((file) => readFile(join(sourceFolder, file), 'utf8')));
  const input = JSON.stringify({
    language: 'Solidity',
    sources: Object.fromEntries(files.map((file, index) => [file, { content: sources[index] }])),
    settings: {
      optimizer: { enabled: true },
      outputSelection: { '*': { '*': ['abi', 'evm.bytecode.object'] } },
    },
  });
  const output = JSON.parse(await compileCached(input)) as CompilerOutput;
  const errors = output.errors?.filter(({ severity }) => severity === 'error') ?? [];
  if (errors.length) throw new Error(errors.map((error) => error.formattedMessage).join('\n'));
  // Drops the file level, so a contract's name must be unique across all files.
  return Object.fromEntries(
    Object.values(output.contracts)
      .flatMap((ofFile) => Object.entries(ofFile))
      .filter(([, { evm }]) => evm.bytecode.object) // skips interfaces and abstract contracts
      .map(([name, { abi, evm }]) => [name, { abi, bytecode: `0x${evm.bytecode.object}` }]),
  );
}

async function compileCached(input: string): Promise<string> {
  // The input contains the settings too, so changing the optimizer also leads to a new file.
  const cacheFile = join(cacheFolder, `${createHash('sha256').update(input).digest('hex')}.json`);
  try {
    return await readFile(cacheFile, 'utf8');
  } catch {
    const { default: solc } = await import('solc');
    const output = solc.compile(input) as string;
    await mkdir(cacheFolder, { recursive: true });
    // Write, then rename: another process compiling at the same time must not read a partial file.
    const temporaryFile = `${cacheFile}.${process.pid}`;
    await writeFile(temporaryFile, output);
    await rename(temporaryFile, cacheFile);
    return output;
  }
}
