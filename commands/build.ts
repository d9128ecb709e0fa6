// Builds both editions for production, to apps/wallet or to the folder that is given. The settings come from the
// environment, or from deployment.env beside the README.
import ng from '@angular/cli';
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { listLaterFiles } from './list-later-files.ts';
import { appSettings, readSettings, webSettings } from '../packages/deployment/src/settings.ts';

if (existsSync('deployment.env')) process.loadEnvFile('deployment.env'); // the environment wins over the file

const [folder] = process.argv.slice(2).map((given) => resolve(given));

try {
  const app = JSON.stringify(readSettings(appSettings, process.env));
  const web = JSON.stringify(readSettings(webSettings, process.env));
  process.chdir('apps/wallet');
  // ng runs in this process: as arguments of a child process the secrets would show in the process list.
  const build = (output: string, settings: string, ...options: string[]): Promise<number> => {
    if (folder) options.push(`--output-path=${folder}/${output}`);
    return ng({ cliArgs: ['build', ...options, '--define', `PRODUCTION_SETTINGS=${JSON.stringify(settings)}`] });
  };
  process.exitCode =
    (await build('dist', app)) || (await build('dist-web', web, '--configuration=web', '--stats-json'));
  if (!process.exitCode) {
    await (folder ? listLaterFiles(`${folder}/dist-web`, `${folder}/dist-web/browser`) : listLaterFiles('dist-web'));
  }
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
