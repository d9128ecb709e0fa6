import { createHash } from 'node:crypto';
import { existsSync, globSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { deserialize, serialize } from 'node:v8';
import { gunzipSync, gzipSync } from 'node:zlib';

interface Saved {
  version: string;
  maps: Map<string, Map<string, unknown>>;
}

/**
 * What the sandbox keeps across a restart. A service declares each thing to keep with one line:
 *
 *     this.#phrases = state.map<string>('custodial phrases');
 *
 * Without a file, as in tests, these are ordinary maps. With one, each `set`, `delete` and `clear` rewrites the file
 * before it returns, so a killed process loses nothing. A value that is changed in place must be `set` again.
 */
export class State {
  /** Whether the file was loaded, or why not. If not, the state starts empty. */
  readonly loaded: 'yes' | 'missing' | 'outdated' | 'damaged' = 'missing';
  readonly file?: string;
  readonly #saved: Saved;

  /** A file that was saved under another `version` is not loaded. */
  constructor(file?: string, version = '') {
    this.file = file;
    this.#saved = { version, maps: new Map() };
    if (!file || !existsSync(file)) return;
    try {
      const saved = deserialize(gunzipSync(readFileSync(file))) as Saved; // gzip's checksum detects damage
      this.loaded = saved.version === version ? 'yes' : 'outdated';
      if (this.loaded === 'yes') this.#saved = saved;
    } catch {
      this.loaded = 'damaged';
    }
  }

  map<Value>(name: string): Map<string, Value> {
    const map = new Map(this.#saved.maps.get(name)) as Map<string, Value>;
    this.#saved.maps.set(name, map);
    const thenSave =
      <Args extends unknown[], Result>(change: (...args: Args) => Result) =>
      (...args: Args): Result => {
        const result = change.apply(map, args);
        this.#save();
        return result;
      };
    return Object.assign(map, { set: thenSave(map.set), delete: thenSave(map.delete), clear: thenSave(map.clear) });
  }

  /** One file, replaced atomically: the chains and the services never disagree. */
  #save(): void {
    if (!this.file) return;
    mkdirSync(dirname(this.file), { recursive: true });
    writeFileSync(`${this.file}.tmp`, gzipSync(serialize(this.#saved), { level: 1 }), { mode: 0o600 });
    renameSync(`${this.file}.tmp`, this.file);
  }
}

/** A hash of the sources that a saved state depends on: contracts, networks, brands, samples and schemas. */
export function hashOfSources(): string {
  const sources = ['chain/contracts/*', 'chain/{accounts,deploy,index}.ts', 'brand/*.ts', 'services/schemas.ts'];
  const hash = createHash('sha256');
  for (const file of globSync(sources, { cwd: import.meta.dirname, exclude: ['**/*.spec.ts'] }).sort()) {
    hash.update(readFileSync(join(import.meta.dirname, file)));
  }
  return hash.digest('hex');
}
