import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { secondCopies } from './packages.ts';

/** Writes a manifest for each folder, with its version. */
function install(packages: Record<string, string>): string {
  const root = mkdtempSync(join(tmpdir(), 'packages-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const [folder, version] of Object.entries(packages)) {
    mkdirSync(join(root, folder), { recursive: true });
    writeFileSync(join(root, folder, 'package.json'), JSON.stringify({ version }));
  }
  return root;
}

const onceEach = {
  'apps/wallet': '1.0.0',
  'packages/zerlinjs': '1.0.0',
  'node_modules/@ionic/angular': '9.0.5',
  'node_modules/@ionic/core': '9.0.5',
  'node_modules/@noble/curves': '1.9.1',
  'node_modules/viem': '2.58.13',
};

it.each([
  ['one copy', {}, []],
  ['a copy that only others use', { 'node_modules/other/node_modules/@noble/curves': '1.8.0' }, []],
  [
    'a newer one beside that of the library',
    { 'node_modules/@ionic/core': '9.1.0', 'node_modules/@ionic/angular/node_modules/@ionic/core': '9.0.5' },
    [expect.stringContaining('apps/wallet gets 9.1.0, but @ionic/angular brings 9.0.5')],
  ],
  [
    'one of our own',
    { 'packages/zerlinjs/node_modules/@noble/curves': '1.9.8' },
    [expect.stringContaining('packages/zerlinjs gets 1.9.8, but viem brings 1.9.1')],
  ],
])('finds second copies: %s', (_, others, faults) => {
  expect(secondCopies(install({ ...onceEach, ...others }))).toEqual(faults);
});
