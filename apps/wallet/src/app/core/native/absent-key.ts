/** Nothing is stored under this key. Any other read error means that the value is unknown, not absent. */
export class AbsentKeyError extends Error {
  constructor(key: string) {
    super(key);
    this.name = 'AbsentKeyError';
  }
}
