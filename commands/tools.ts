import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';
import { text } from 'node:stream/consumers';
import { listLaterFiles } from './list-later-files.ts';

const programs = {
  cap: 'node_modules/@capacitor/cli/bin/capacitor',
  eslint: 'node_modules/eslint/bin/eslint.js',
  ng: 'node_modules/@angular/cli/bin/ng.js',
  ngc: 'node_modules/@angular/compiler-cli/bundles/src/bin/ngc.js',
  'npm run': 'commands/run.mjs',
  prettier: 'node_modules/prettier/bin/prettier.cjs',
  tsc: 'node_modules/typescript/bin/tsc',
  vitest: 'node_modules/vitest/vitest.mjs',
};

const exitWithParent = new URL('exit-with-parent.mjs', import.meta.url).href;

const running = new Set<ChildProcess>();
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => {
    for (const child of running) child.kill(signal);
    process.exitCode = 1;
  });
}

/** Starts an installed tool, or a command of this project. SIGINT and SIGTERM are forwarded to it. */
export function start(tool: keyof typeof programs, options: string[], settings: SpawnOptions = {}): ChildProcess {
  const program = `${process.cwd()}/${programs[tool]}`;
  const child = spawn(process.execPath, ['--import', exitWithParent, program, ...options], {
    stdio: 'inherit',
    ...settings,
  });
  running.add(child);
  child.on('exit', () => running.delete(child));
  return child;
}

const succeeded = (child: ChildProcess): Promise<boolean> =>
  new Promise((resolve) => child.on('exit', (code) => resolve(code === 0)));

/** Runs a tool; true if it exits with code 0. */
export const run = (...tool: Parameters<typeof start>): Promise<boolean> => succeeded(start(...tool));

/** Like `run`, but prints the tool's output only if it fails. */
export async function runQuietly(
  name: string,
  ...[tool, options, settings]: Parameters<typeof start>
): Promise<boolean> {
  const child = start(tool, options, {
    ...settings,
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { ...process.env, ...settings?.env, FORCE_COLOR: '1' },
  });
  const [passed, output, errors] = await Promise.all([succeeded(child), text(child.stdout!), text(child.stderr!)]);
  console.log(`${passed ? '✓' : '✗'} ${name}`);
  if (!passed) console.log(output + errors);
  return passed;
}

export async function buildBothEditions(): Promise<boolean> {
  const builds = await Promise.all([
    runQuietly('build', 'ng', ['build'], { cwd: 'apps/wallet' }),
    runQuietly('build of the web edition', 'ng', ['build', '--configuration=web', '--stats-json'], {
      cwd: 'apps/wallet',
    }),
  ]);
  if (!builds.every(Boolean)) return false;
  await listLaterFiles('apps/wallet/dist-web');
  return true;
}
