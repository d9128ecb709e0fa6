/** Counts what has happened under each key within the last `span` milliseconds. */
export class Tally {
  private readonly times = new Map<string, number[]>();
  private readonly span: number;

  constructor(span: number) {
    this.span = span;
  }

  of(key: string): number {
    return this.recent(key).length;
  }

  /** Gives the new count. */
  add(key: string): number {
    return this.times.set(key, [...this.recent(key), Date.now()]).get(key)!.length;
  }

  clear(key: string): void {
    this.times.delete(key);
  }

  private recent(key: string): number[] {
    return (this.times.get(key) ?? []).filter((time) => time > Date.now() - this.span);
  }
}
