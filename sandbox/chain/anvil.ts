import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createRequire } from 'node:module';

export interface Anvil {
  url: string;
  /** A JSON-RPC call; fails with the node's own message, code and data. */
  request(method: string, params?: readonly unknown[]): Promise<unknown>;
  stop(): Promise<void>;
}

// A shell wrapper that kills anvil when stdin closes, which happens even if this process is killed.
const killWhenStdinCloses = 'trap "" INT TERM; "$0" "$@" & exec >&- 2>&-; read -r _; kill -9 $!';

/** Starts an empty chain on a free port. The base fee is 0, so any gas price is accepted. */
export async function startAnvil(chainId: number): Promise<Anvil> {
  const cpu = process.arch === 'x64' ? 'amd64' : process.arch;
  // Run the binary directly: killing the npm package's wrapper would leave anvil running.
  const requireFromAnvil = createRequire(createRequire(import.meta.url).resolve('@foundry-rs/anvil/bin.mjs'));
  const binary = requireFromAnvil.resolve(`@foundry-rs/anvil-${process.platform}-${cpu}/bin/anvil`);
  // Without --prune-history, anvil writes old block states to the home folder and never deletes them.
  const options = ['--port=0', `--chain-id=${chainId}`, '--block-base-fee-per-gas=0', '--prune-history=500'];
  const child =
    process.platform === 'win32'
      ? spawn(binary, options)
      : spawn('sh', ['-c', killWhenStdinCloses, binary, ...options]);
  const kill = () => void child.kill(); // for Windows, which has no shell wrapper
  process.once('exit', kill);
  const url = await new Promise<string>((listening, fail) => {
    let output = '';
    child.stderr.on('data', (chunk) => (output += chunk));
    child.stdout.on('data', (chunk) => {
      output += chunk;
      const port = /Listening on [\d.]+:(\d+)/.exec(output)?.[1];
      if (!port) return;
      child.stdout.removeAllListeners('data').resume(); // discard the request log that follows
      listening(`http://127.0.0.1:${port}`);
    });
    child.once('error', fail);
    child.stdout.once('end', () => fail(new Error(`The chain has ended: ${output}`)));
  });
  return {
    url,
    async request(method, params = []) {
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
      process.off('exit', kill);
      if (child.exitCode !== null || child.signalCode !== null) return;
      const closed = once(child, 'close');
      child.stdin.end();
      kill();
      await closed;
    },
  };
}

/** The same node, but a new block is saved before any reply: what a caller has seen survives a kill. */
export function savingEachBlock(anvil: Anvil, save: (dump: string) => void): Anvil {
  let savedBlock: string | undefined;
  let saving = Promise.resolve();
  const saveIfNew = async (): Promise<void> => {
    const { hash } = (await anvil.request('eth_getBlockByNumber', ['latest', false])) as { hash: string };
    if (hash === savedBlock) return;
    save((await anvil.request('anvil_dumpState')) as string);
    savedBlock = hash;
  };
  return {
    ...anvil,
    async request(method, params) {
      const result = await anvil.request(method, params);
      await (saving = saving.then(saveIfNew, saveIfNew));
      return result;
    },
  };
}
