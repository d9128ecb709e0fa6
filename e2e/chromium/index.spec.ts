import { expect, it, vi } from 'vitest';
import { launchChromium, provideChromium } from './index.ts';

const machine = vi.hoisted(() => ({ files: new Set<string>(), hasNetwork: true }));

vi.mock('node:fs', () => ({
  existsSync: (path: string) => machine.files.has(path),
  mkdirSync: vi.fn(),
  renameSync: (_: string, folder: string) => machine.files.add(`${folder}/chromium`),
  writeFileSync: vi.fn(),
}));
vi.mock('node:child_process', () => ({
  execFileSync: vi.fn(),
  execSync: () => {
    if (!machine.hasNetwork) throw new Error('npm ci failed');
  },
}));
vi.mock('playwright-core', () => ({ chromium: { launch: vi.fn((options: unknown) => options) } }));

it.runIf(process.platform === 'linux' && process.arch === 'x64').each([
  ['the one that CHROMIUM names', '/opt/chrome', true, /^\/opt\/chrome$/],
  ['a fetched one', '', true, /unpacked-[\d.]+\/chromium$/],
  ['an installed one where none can be fetched', '', false, /^\/usr\/bin\/chromium$/],
])('The journeys run in %s', (_, named, hasNetwork, program) => {
  Object.assign(machine, { files: new Set(['/opt/chrome', '/usr/bin/chromium']), hasNetwork });
  vi.stubEnv('CHROMIUM', named);
  vi.stubEnv('PATH', '/usr/bin');
  provideChromium();
  expect(launchChromium()).toMatchObject({ executablePath: expect.stringMatching(program) as string });
});
