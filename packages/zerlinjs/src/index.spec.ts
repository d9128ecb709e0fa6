import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';

it('The SDK loads in plain Node, and does nothing when it is only imported', async () => {
  const program = `await import(${JSON.stringify(new URL('./index.ts', import.meta.url).href)})`;

  // An open timer or connection would keep the child process from exiting.
  expect(await promisify(execFile)(process.execPath, ['--input-type=module', '-e', program])).toEqual({
    stdout: '',
    stderr: '',
  });
});
