// Copies the wallet's version into the Xcode project after each `cap sync`, which runs this in the wallet's folder.
// (Gradle reads package.json.)
import { readFileSync, writeFileSync } from 'node:fs';
import wallet from '../apps/wallet/package.json' with { type: 'json' };

const project = 'ios/App/App.xcodeproj/project.pbxproj';
const [major, minor, patch] = wallet.version.split('.').map(Number) as [number, number, number];

writeFileSync(
  project,
  readFileSync(project, 'utf8')
    .replaceAll(/MARKETING_VERSION = .*;/g, `MARKETING_VERSION = ${wallet.version};`)
    .replaceAll(/CURRENT_PROJECT_VERSION = .*;/g, `CURRENT_PROJECT_VERSION = ${major * 1e6 + minor * 1e3 + patch};`),
);
