// Checks that `npm update` has not put a second copy beside a package that the wallet shares with a library.
import { readFileSync } from 'node:fs';
import { findPackageJSON } from 'node:module';
import { join } from 'node:path';

/** The wallet's own code in `user` must get the same copy of `name` as `library` does. */
const shared = [
  // Ionic's elements know nothing of what `initialize` sets up in another copy.
  { name: '@ionic/core', library: '@ionic/angular', user: 'apps/wallet' },
  // A second one would make the first screen 12 kB larger.
  { name: '@noble/curves', library: 'viem', user: 'packages/zerlinjs' },
];

export function secondCopies(root: string): string[] {
  return shared.flatMap(({ name, library, user }) => {
    const ownManifest = join(root, user, 'package.json');
    const own = findPackageJSON(name, ownManifest)!;
    const theirs = findPackageJSON(name, findPackageJSON(library, ownManifest))!;
    if (own === theirs) return [];
    const [ownVersion, theirVersion] = [own, theirs].map(
      (file) => (JSON.parse(readFileSync(file, 'utf8')) as { version: string }).version,
    );
    return `${name} is installed twice: ${user} gets ${ownVersion}, but ${library} brings ${theirVersion}. "npm explain ${name}" tells who asks for each.`;
  });
}

export function checkPackages(): boolean {
  const faults = secondCopies(process.cwd());
  console.log([`${faults.length ? '✗' : '✓'} packages`, ...faults].join('\n'));
  return !faults.length;
}
