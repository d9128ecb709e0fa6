import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { test } from 'vitest';

// Vitest also reads imports without an ending, which end the bench at its start.
test('Node alone can load the bench', async () => {
  const program = `await import(${JSON.stringify(new URL('index.ts', import.meta.url).href)})`;
  await promisify(execFile)(process.execPath, ['--input-type=module', '-e', program]);
});
