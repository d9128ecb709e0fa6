/**
 * Where the browser blocks all cookies, merely reading `localStorage` throws. In the viewers of some Android apps it is
 * null. This gives such a page one in memory.
 */
export function replaceBlockedStorage(): void {
  try {
    void localStorage.length;
  } catch {
    Object.defineProperty(window, 'localStorage', { value: new MemoryStorage() });
  }
}

/** Its values are members of the object, as in the browser's own storage. */
class MemoryStorage implements Storage {
  [key: string]: unknown;

  get length(): number {
    return Object.keys(this).length;
  }

  key(index: number): string | null {
    return Object.keys(this)[index] ?? null;
  }

  getItem(key: string): string | null {
    return Object.hasOwn(this, key) ? (this[key] as string) : null;
  }

  setItem(key: string, value: string): void {
    this[key] = String(value);
  }

  removeItem(key: string): void {
    Reflect.deleteProperty(this, key);
  }

  clear(): void {
    for (const key of Object.keys(this)) this.removeItem(key);
  }
}
