import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Ionic loads its page transitions by `import()`. The others serve only dialogs, which come later, too. */
const later = ['iosTransitionAnimation', 'mdTransitionAnimation', 'createAnimation', 'IonicSafeString'];

/**
 * Writes the index that the app's build uses in place of Ionic's own (`fileReplacements` in angular.json). All that any
 * page uses of an index comes with the first screen, so this one lacks what the first screen doesn't need. The web edition
 * keeps Ionic's: a bad line could hold back there what is loaded later.
 */
export function shortenIonicIndex(root) {
  const exported = new RegExp(`export\\s*{[^}]*\\b(${later.join('|')})\\b[^}]*}\\s*from\\s*["'][^"']+["'];?`, 'g');
  const index = readFileSync(join(root, 'node_modules/@ionic/core/components/index.js'), 'utf8')
    .replace(exported, '')
    .replace(/(from\s*["'])\.\//g, '$1@ionic/core/components/');
  const file = join(root, '.cache/ionic-index.js');
  if (existsSync(file) && readFileSync(file, 'utf8') === index) return; // a build may be reading it
  mkdirSync(join(root, '.cache'), { recursive: true });
  writeFileSync(file, index);
}
