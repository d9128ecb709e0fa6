import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createRequire } from 'node:module';

export interface Anvil {
  url: string;
  /** A JSON-RPC call; fails with the node's own message, code and data. */
  ask(method: string, params?: readonly unknown[]): Promise<unknown>;
  stop(): Promise<void>;
}

/** Starts an empty chain on a free port. Gas costs what a sender offers, so that any price is enough. */
export async function startAnvil(chainId: number): Promise<Anvil> {
  const cpu = process.arch === 'x64' ? 'amd64' : process.arch;
  // The binary itself: ending the package's wrapper would leave the chain running.
  const near = createRequire(createRequire(import.meta.url).resolve('@foundry-rs/anvil/bin.mjs'));
  const binary = near.resolve(`@foundry-rs/anvil-${process.platform}-${cpu}/bin/anvil`);
  const child = spawn(binary, ['--port=0', `--chain-id=${chainId}`, '--block-base-fee-per-gas=0'], {
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const end = () => void child.kill();
  // Also when this process is told to end, as test runners do; what else it does then goes on.
  const endWith = (signal: NodeJS.Signals) => {
    end();
    process.kill(process.pid, signal);
  };
  process.once('exit', end).once('SIGTERM', endWith);
  const url = await new Promise<string>((listening, fail) => {
    let output = '';
    child.stderr.on('data', (chunk) => (output += chunk));
    child.stdout.on('data', (chunk) => {
      output += chunk;
      const port = /Listening on [\d.]+:(\d+)/.exec(output)?.[1];
      if (!port) return;
      child.stdout.removeAllListeners('data').resume(); // from here on it tells of each request
      listening(`http://127.0.0.1:${port}`);
    });
    child.once('error', fail);
    child.once('exit', (code) => fail(new Error(`The chain ended with ${code}: ${output}`)));
  });
  return {
    url,
    async ask(method, params = []) {
      const reply = await fetch(url, {
        method: 'POST',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify({ jsonrpc: '2.0', id: 1, method, params }),
      });
      const { result, error } = (await reply.json()) as { result?: unknown; error?: { message: string } };
      if (error) throw Object.assign(new Error(error.message), error);
      return result;
    },
    async stop() {
      process.off('exit', end).off('SIGTERM', endWith);
      if (child.exitCode !== null || child.signalCode !== null) return;
      const gone = once(child, 'close');
      child.kill();
      await gone;
    },
  };
}
