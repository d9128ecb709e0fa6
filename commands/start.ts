// Starts the wallet with live reload, and the sandbox, whose state is kept in .sandbox/ between runs.
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import type { ChildProcess } from 'node:child_process';
import { createServer } from 'node:net';
import { createInterface } from 'node:readline';
import { stripVTControlCharacters } from 'node:util';
import { start } from './tools.ts';

const isFree = (port: number): Promise<boolean> =>
  new Promise((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .once('listening', () => probe.close(() => resolve(true)))
      .listen(port, 'localhost');
  });

const webPortOf = (port: number): number => port + 20_000;

/** A browser's storage belongs to the page's port, so each port has its own sandbox, always at that port + 10000. */
async function startOnFreePorts(): Promise<{ port: number; sandbox: Sandbox }> {
  for (let port = 4200; ; port++) {
    if (!(await isFree(port)) || !(await isFree(webPortOf(port)))) continue;
    try {
      return {
        port,
        sandbox: await startSandbox({
          port: port + 10_000,
          webPort: webPortOf(port),
          stateFile: `.sandbox/${port}.state`,
        }),
      };
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    }
  }
}

const { port, sandbox } = await startOnFreePorts();
const page = `http://localhost:${port}`;

// Printed at once: after a compile error there is no welcome, and the next start finds a saved sandbox.
if (port !== 4200)
  console.log(`Port 4200, 14200 or 24200 is taken. Port ${port} has its own sandbox and browser storage.\n`);
if (sandbox.stateLoaded !== 'yes') {
  const reason = {
    missing: 'none was saved',
    outdated: 'its contracts or samples have changed',
    damaged: 'the saved one is damaged',
  }[sandbox.stateLoaded];
  console.log(`The sandbox begins anew: ${reason}.
If your browser has used ${page} before, it still caches certificates that no longer exist:
clear its site data (F12, Application, Storage). That deletes the wallet in that browser too.
`);
}

const serve = (port: number, ...options: string[]): ChildProcess =>
  start('ng', ['serve', '--port', String(port), ...options], {
    cwd: 'apps/wallet',
    stdio: ['ignore', 'pipe', 'inherit'], // compile errors and warnings go to stderr
    env: { ...process.env, SANDBOX_URL: sandbox.url, PORT: undefined }, // PORT would override --port
  });
const wallet = serve(port);
const webEdition = serve(webPortOf(port), '--configuration=web');

const samplesPath = '/sandbox/samples/';

// The first request for the page mints the samples, so it is made while the wallet compiles.
const samplesFailure = sandbox.httpFetch(samplesPath).then(
  () => '',
  (error: Error) => `\n  The samples could not be minted (deleting .sandbox/ may help): ${error.message}\n`,
);

const welcome = async (): Promise<string> => `
  Open ${page}${samplesPath}
  It shows sample certificates, and opens each in the wallet for you to claim.
  It also opens the web page that somebody without the app sees, and an app that connects to the wallet.
${await samplesFailure}
  The wallet itself is at ${page}/
  In a browser its camera and its cloud backups are canned.

  Ctrl-C ends it.
`;

/** The table of chunk sizes that ng prints after each build, with the notes and blank lines around it. */
const chunkTable =
  /\|\s+(Raw size|[\d.]+ (bytes|kB|MB))|more lazy chunks? files|^NOTE: Raw file sizes|\[optimizer\]|^\s*$/;

const webEditionServed = new Promise<void>((served) => {
  createInterface(webEdition.stdout!).on('line', (line) => line.includes('Local') && served());
});

createInterface(wallet.stdout!).on('line', async (line) => {
  const text = stripVTControlCharacters(line);
  if (text.includes('Local:')) {
    await webEditionServed;
    console.log(await welcome());
  } else if (!chunkTable.test(text)) console.log(line);
});
wallet.on('exit', async (code) => {
  process.exitCode = code ?? 0;
  webEdition.kill();
  await sandbox.stop();
});
