import type { Path } from '@quillon/merkle';

export { toString } from '@quillon/utils';

export const keyOf = (path: Path): string => path.join('.');

export const cloneObject = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T;

/** Reads an own property; inherited ones ("constructor" …) give undefined. */
export function member(value: unknown, name: string | number): unknown {
  return typeof value === 'object' && value !== null && Object.hasOwn(value, name)
    ? (value as Record<string, unknown>)[name]
    : undefined;
}

/** All distinct prefixes of the paths, the empty one included, sorted as text. */
export function stepPaths(paths: readonly Path[]): Path[] {
  const steps = new Map<string, Path>([['', []]]);
  for (const path of paths) {
    path.forEach((_, index) => steps.set(keyOf(path.slice(0, index + 1)), path.slice(0, index + 1)));
  }
  return [...steps.keys()].sort().map((key) => steps.get(key)!);
}

export function readPath(path: Path, document: unknown): unknown {
  return Array.isArray(path) ? (path as Path).reduce(member, document) : undefined;
}

/** Sets `value` at `path`, creating missing arrays and objects on the way. */
export function writePath(path: Path, value: unknown, document: object): void {
  path.forEach((name, depth) => {
    const next = path[depth + 1];
    const content = next === undefined ? value : (member(document, name) ?? (typeof next === 'number' ? [] : {}));
    // Plain assignment to "__proto__" would change the prototype.
    Object.defineProperty(document, name, { value: content, configurable: true, enumerable: true, writable: true });
    document = content as object;
  });
}
