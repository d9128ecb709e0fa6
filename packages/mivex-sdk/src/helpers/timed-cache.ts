/** A map whose entries expire. */
export class TimedCache<Value> {
  readonly #entries = new Map<string, { value: Value; expiry: number }>();

  get(key: string): Value | undefined {
    const entry = this.#entries.get(key);
    return entry && Date.now() < entry.expiry ? entry.value : undefined;
  }

  /** `lifetime` is in milliseconds. */
  set(key: string, value: Value, lifetime = Infinity): void {
    const now = Date.now();
    for (const [other, { expiry }] of this.#entries) if (expiry <= now) this.#entries.delete(other);
    this.#entries.set(key, { value, expiry: now + lifetime });
  }

  delete(key: string): void {
    this.#entries.delete(key);
  }
}
