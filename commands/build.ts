// Builds both editions for production. The settings come from the environment, or from deployment.env beside the README.
import ng from '@angular/cli';
import { existsSync } from 'node:fs';
import { readProductionSettings } from '../packages/deployment/src/production.ts';

if (existsSync('deployment.env')) process.loadEnvFile('deployment.env'); // the environment wins over the file

try {
  const settings = JSON.stringify(readProductionSettings(process.env));
  process.chdir('apps/wallet');
  // ng runs in this process: as arguments of a child process the secrets would show in the process list.
  const build = (...options: string[]): Promise<number> =>
    ng({ cliArgs: ['build', ...options, '--define', `PRODUCTION_SETTINGS=${JSON.stringify(settings)}`] });
  process.exitCode = (await build()) || (await build('--configuration=web'));
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
