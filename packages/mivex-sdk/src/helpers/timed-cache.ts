/** Milliseconds. Looking through thousands of entries takes long. */
const clearingInterval = 1000;

/** A map whose entries expire. */
export class TimedCache<Value> {
  readonly #entries = new Map<string, { value: Value; expiry: number }>();
  #cleared = 0;

  get(key: string): Value | undefined {
    const entry = this.#entries.get(key);
    return entry && Date.now() < entry.expiry ? entry.value : undefined;
  }

  /** `lifetime` is in milliseconds. */
  set(key: string, value: Value, lifetime = Infinity): void {
    const now = Date.now();
    if (Math.abs(now - this.#cleared) >= clearingInterval) {
      for (const [other, { expiry }] of this.#entries) if (expiry <= now) this.#entries.delete(other);
      this.#cleared = now;
    }
    this.#entries.set(key, { value, expiry: now + lifetime });
  }

  delete(key: string): void {
    this.#entries.delete(key);
  }
}
