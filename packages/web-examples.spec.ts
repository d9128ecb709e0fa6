import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import ts from 'typescript';
import { expect, it } from 'vitest';

const folder = join(import.meta.dirname, '../.cache');
const read = (path: string): string => readFileSync(join(import.meta.dirname, path), 'utf8');

const [, room] = /## In a web page\n.*?```ts\n(.*?)```/s.exec(read('mivex-sdk/README.md'))!;
const [frame] = /(^ \* {5}.*\n)+/m.exec(read('iframe-connect/src/client.ts'))!;
const examples = {
  'example-of-a-room.ts': `${room}
    declare const keyStore: Parameters<typeof createOrRetrieveWallet>[0];`,
  'example-of-a-framed-app.ts': `import { IframeConnectClient } from '@zerlin/iframe-connect';
    ${frame.replaceAll(/^ \* /gm, '')}`,
};

// A project of one's own links the packages, so its compiler reads their code, too.
it.each(['preserve', 'nodenext'])('Web pages’ examples compile as %s modules', { timeout: 120_000 }, (module) => {
  mkdirSync(folder, { recursive: true });
  for (const [name, code] of Object.entries(examples)) writeFileSync(join(folder, name), code);
  const { compilerOptions } = JSON.parse(read('../tsconfig.base.json')) as { compilerOptions: object };
  const { options } = ts.convertCompilerOptionsFromJson({ ...compilerOptions, module, noEmit: true }, folder);
  const program = ts.createProgram(
    Object.keys(examples).map((name) => join(folder, name)),
    options,
  );

  const faults = ts.getPreEmitDiagnostics(program);
  expect(faults.map(({ file, messageText }) => [file?.fileName, messageText])).toEqual([]);
  const hasNodeTypes = program.getSourceFiles().some(({ fileName }) => fileName.includes('@types/node/'));
  expect(hasNodeTypes).toBe(false);
});
