/** In milliseconds. Short, because what was read can change on the chain at any time. */
const lifetime = 5000;

/** Passes a read on to the step that follows, for instance from a guard to its page, so that it is not repeated. */
export class HandOver<Value> {
  private kept?: { key: string; value: Value; until: number };

  keep(key: string, value: Value): void {
    this.kept = { key, value, until: Date.now() + lifetime };
  }

  /** The value that was just kept under this key, if any. Afterwards nothing is kept. */
  take(key: string): Value | undefined {
    const { kept } = this;
    this.kept = undefined;
    return kept?.key === key && Date.now() < kept.until ? kept.value : undefined;
  }

  /** Unless another value has taken its place. */
  forget(value: Value): void {
    if (this.kept?.value === value) this.kept = undefined;
  }
}
