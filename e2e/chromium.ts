import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium, type Browser } from 'playwright-core';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome'];
const usualPlaces = {
  darwin: [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ],
  win32: ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].map((variable) =>
    join(process.env[variable] ?? '', 'Google/Chrome/Application/chrome.exe'),
  ),
} as Partial<Record<NodeJS.Platform, string[]>>;

const args = [
  // No name outside this machine resolves: a journey that needs the network fails at once.
  '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost, EXCLUDE *.localhost',
  // Chromium preloads two hidden address-bar popups per window, which cost as much as the wallet itself.
  // This flag overrides Playwright's own list, so MediaRouter is repeated: it triggers a prompt on macOS.
  '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup,MediaRouter',
];

export const launchChromium = (): Promise<Browser> => chromium.launch({ executablePath: findChromium(), args });

/** The Chromium of this machine: the one that CHROMIUM names, else one on the path, else one in its usual place. */
export function findChromium(): string {
  const onPath = (process.env['PATH'] ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, process.platform === 'win32' ? `${name}.exe` : name)));
  const given = process.env['CHROMIUM'];
  const found = [...(given ? [given] : []), ...onPath, ...(usualPlaces[process.platform] ?? [])].find(existsSync);
  if (!found) {
    throw new Error(
      'The journeys need Chromium, and none was found. To get it: "apt-get install chromium" on Debian, ' +
        '"brew install --cask chromium" on macOS, "winget install Google.Chrome" on Windows; ' +
        "or set CHROMIUM to the program's path.",
    );
  }
  return found;
}
