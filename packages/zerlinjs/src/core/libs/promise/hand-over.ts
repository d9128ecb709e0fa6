/** In milliseconds. Short, because what was read can change on the chain at any time. */
const lifetime = 5000;

/** Passes a read on to the step that follows, for instance from a guard to its page, so that it is not repeated. */
export class HandOver<Value> {
  private kept?: { key: string; value: Value; since: number };

  keep(key: string, value: Value): void {
    this.kept = { key, value, since: Date.now() };
  }

  /** The value that was just kept under this key, if any. */
  find(key: string): Value | undefined {
    const { kept } = this;
    return kept?.key === key && Math.abs(Date.now() - kept.since) < lifetime ? kept.value : undefined;
  }

  /** Like `find`. Afterwards nothing is kept. */
  take(key: string): Value | undefined {
    const value = this.find(key);
    this.kept = undefined;
    return value;
  }

  /** From now on it counts as just kept, unless another value has taken its place. */
  renew(value: Value): void {
    if (this.kept?.value === value) this.kept.since = Date.now();
  }

  /** Drops the value, unless another one has taken its place. */
  forget(value: Value): void {
    if (this.kept?.value === value) this.kept = undefined;
  }
}
