/** Milliseconds. Looking through thousands of entries takes long. */
const clearingInterval = 1000;

/** A map whose entries expire. */
export class TimedCache<Value> {
  readonly #entries = new Map<string, { value: Value; expiry: number; size: number }>();
  readonly #capacity: number;
  #size = 0;
  #cleared = 0;

  /** When the sizes of all entries exceed `capacity`, only the newest stays: finding the oldest would take long. */
  constructor(capacity = Infinity) {
    this.#capacity = capacity;
  }

  get(key: string): Value | undefined {
    const entry = this.#entries.get(key);
    return entry && Date.now() < entry.expiry ? entry.value : undefined;
  }

  /** `lifetime` is in milliseconds. */
  set(key: string, value: Value, lifetime = Infinity, size = 1): void {
    const now = Date.now();
    if (Math.abs(now - this.#cleared) >= clearingInterval) {
      for (const [other, { expiry }] of this.#entries) if (expiry <= now) this.delete(other);
      this.#cleared = now;
    }
    this.delete(key);
    if (this.#size + size > this.#capacity) {
      this.#entries.clear();
      this.#size = 0;
    }
    this.#entries.set(key, { value, expiry: now + lifetime, size });
    this.#size += size;
  }

  delete(key: string): void {
    this.#size -= this.#entries.get(key)?.size ?? 0;
    this.#entries.delete(key);
  }
}
