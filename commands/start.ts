// The wallet with live reload, and the sandbox as the world around it.
import { startSandbox, type Sample } from '@zerlin/sandbox';
import { createServer } from 'node:net';
import { start } from './tools.ts';

const isFree = (port: number): Promise<boolean> =>
  new Promise((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .once('listening', () => probe.close(() => resolve(true)))
      .listen(port, 'localhost');
  });

// A browser keeps its wallet by the page's address, so the port is the same at every start if it can be.
let port = 4200;
while (!(await isFree(port))) port++;
const page = `http://localhost:${port}`;

const sandbox = await startSandbox();
const wallet = start('ng', ['serve', '--port', String(port)], {
  cwd: 'apps/wallet',
  stdio: ['ignore', 'pipe', 'inherit'],
  env: { ...process.env, SANDBOX_URL: sandbox.url },
});

const list = (lines: [string, string][]): string =>
  lines.map(([what, path]) => `    ${what.padEnd(24)}${page}/${path}`).join('\n');

const shown: [string, Sample][] = [
  ['a watch in 3D', 'model'],
  ['a bag', 'pictures'],
  ['a pair of shoes', 'video'],
  ['a watch with a history', 'history'],
];
const claimable = Promise.all(
  shown.map(async ([what, sample]) => {
    const { id, passphrase } = await sandbox.sample('testnet', sample);
    return [what, `tab/brand-list/product-detail/testnet/${id}/${passphrase}/requestOwnership`] as [string, string];
  }),
).then(list, (error: Error) => `    none, since the chain did not start: ${error.message}`);

wallet.stdout!.on('data', async (output: Buffer) => {
  process.stdout.write(output);
  if (output.includes('Local:')) {
    console.log(`
  The wallet is at ${page}/
  To see it in phone size, open the browser's developer tools (F12) and switch to a phone (Ctrl+Shift+M).

  What there is to see:
${list([
  ['what it is for', 'intro'],
  ['its backups', 'home-backup'],
  ['a wallet restored', 'home-import'],
])}

  Certificates to claim, new at every start. Their page is still empty:
${await claimable}

  Ctrl-C ends it.
`);
  }
});
wallet.on('exit', async (code) => {
  process.exitCode = code ?? 0;
  await sandbox.stop();
});
