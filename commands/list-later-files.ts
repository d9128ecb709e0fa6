import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** As `ng build --stats-json` writes them. */
interface Stats {
  outputs: Record<string, { entryPoint?: string; imports: { path: string; kind: string }[] }>;
}

/** What the web edition's first file asks for in any case. */
const loaded = ['src/main.ts', 'src/app/features/passport/product-detail/product-detail.module.ts'];

/**
 * Lists in a built web edition's index.html the files that its first file will lead to. A browser would find them only
 * one after the other. Takes the build's `browser-stats.json` away, which is not for its users.
 */
export async function listLaterFiles(build: string, pages = build): Promise<void> {
  const [statsFile, index] = [join(build, 'browser-stats.json'), join(pages, 'index.html')];
  const { outputs } = JSON.parse(await readFile(statsFile, 'utf8')) as Stats;
  const files = new Set(Object.keys(outputs).filter((file) => loaded.includes(outputs[file]!.entryPoint ?? '')));
  if (files.size < loaded.length) throw new Error(`The build has no files for ${loaded.join(' and ')}`);
  for (const file of files) {
    for (const { path, kind } of outputs[file]!.imports) if (kind === 'import-statement') files.add(path);
  }
  const list = `<script type="application/json" id="later-files">${JSON.stringify([...files])}</script>`;
  await writeFile(index, (await readFile(index, 'utf8')).replace('<app-root>', `${list}<app-root>`));
  await rm(statsFile);
}
