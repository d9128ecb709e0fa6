// Builds both editions for production, to apps/wallet/release or to the folder that is given: the app to `app`, the web
// page to `web`, and their source maps, which are not for users, to `source-maps`. The settings come from the
// environment, or from deployment.env beside the README.
import ng from '@angular/cli';
import { existsSync, readFileSync } from 'node:fs';
import { mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { parseEnv } from 'node:util';
import wallet from '../apps/wallet/package.json' with { type: 'json' };
import { listLaterFiles } from './list-later-files.ts';
import { phoneSettingsOf } from './phone-settings.ts';
import {
  appSettings,
  phoneSettings,
  readSettings,
  unusedSettings,
  webSettings,
} from '../packages/deployment/src/settings.ts';

const release = resolve(process.argv[2] ?? 'apps/wallet/release');

/** Builds an edition in a folder of its own, and replaces the last one only if that succeeds. */
async function build(edition: 'app' | 'web', settings: Record<string, string>): Promise<void> {
  const [building, maps] = [join(release, 'building'), join(release, 'source-maps', edition)];
  const options = edition === 'web' ? ['--configuration=release,web', '--stats-json'] : ['--configuration=release'];
  // ng runs in this process: as arguments of a child process the secrets would show in the process list.
  const define = `PRODUCTION_SETTINGS=${JSON.stringify(JSON.stringify(settings))}`;
  const code = await ng({ cliArgs: ['build', ...options, `--output-path=${building}`, '--define', define] });
  if (code) throw new Error(`The ${edition} could not be built.`);

  const files = join(building, 'browser');
  if (edition === 'web') await listLaterFiles(building, files);
  await rename(join(building, '3rdpartylicenses.txt'), join(files, '3rdpartylicenses.txt'));
  await rm(maps, { recursive: true, force: true });
  await mkdir(maps, { recursive: true });
  for (const file of await readdir(files)) {
    if (file.endsWith('.map')) await rename(join(files, file), join(maps, file));
  }
  await rm(join(release, edition), { recursive: true, force: true });
  await rename(files, join(release, edition));
  await rm(building, { recursive: true });
}

try {
  const file = existsSync('deployment.env') ? parseEnv(readFileSync('deployment.env', 'utf8')) : {};
  const all = { ...unusedSettings, ...file, ...process.env };
  const given = readSettings({ ...appSettings, ...phoneSettings }, all, Object.keys(file));
  const [app, web] = [readSettings(appSettings, given), readSettings(webSettings, given)];
  const phoneProjects = phoneSettingsOf(wallet.version, given);

  process.chdir('apps/wallet');
  await mkdir(release, { recursive: true });
  await writeFile(join(release, 'phones.xcconfig'), phoneProjects);
  await build('app', app);
  await build('web', web);
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
