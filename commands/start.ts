// The wallet with live reload.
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

const wallet = start('ng', ['serve', '--port', String(port)], {
  cwd: 'apps/wallet',
  stdio: ['ignore', 'pipe', 'inherit'],
});
wallet.stdout!.on('data', (output: Buffer) => {
  process.stdout.write(output);
  if (output.includes('Local:')) {
    console.log(`
  The wallet is at http://localhost:${port}/
  To see it in phone size, open the browser's developer tools (F12) and switch to a phone (Ctrl+Shift+M).
  Ctrl-C ends it.
`);
  }
});
wallet.on('exit', (code) => (process.exitCode = code ?? 0));
