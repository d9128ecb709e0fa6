// Entry point of every npm script. Needs only Node.js 20 and npm: installs the packages if they are
// out of date, then runs commands/<name>.ts with the project's own Node.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import './exit-with-parent.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const node = join(root, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node');

/** Compares npm's record of the installed packages with the lock file. */
function isInstalled() {
  const readPackages = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
  if (!existsSync(node) || !existsSync(join(root, 'node_modules/.package-lock.json'))) return false;
  const installed = readPackages('node_modules/.package-lock.json');
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, wanted]) =>
      !path.startsWith('node_modules/') ||
      wanted.optional ||
      (path in installed && installed[path].version === wanted.version),
  );
}

if (!isInstalled()) {
  console.log('Installing packages …');
  const { status } = spawnSync('npm ci --loglevel=error', { cwd: root, stdio: 'inherit', shell: true });
  if (status !== 0 || !existsSync(node)) {
    console.error('The packages could not be installed: npm says why above. Is the npm registry in reach?');
    process.exit(1);
  }
}

const [name, ...options] = process.argv.slice(2);
// A whole URL, since the workers of a command that changes its folder import it again.
const exitWithParent = new URL('exit-with-parent.mjs', import.meta.url).href;
const command = spawn(node, ['--import', exitWithParent, join(root, 'commands', `${name}.ts`), ...options], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, PATH: [join(root, 'node_modules/.bin'), process.env.PATH].join(delimiter) },
});
// Wait for the command to exit: it stops its own child processes first.
process.on('SIGINT', () => undefined); // a terminal sends Ctrl-C to the command as well
process.on('SIGTERM', () => command.kill('SIGTERM'));
command.on('exit', (code) => process.exit(code ?? 1));
