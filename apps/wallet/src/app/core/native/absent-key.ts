/** Nothing is stored under this key: the one failure of a read that means "none" and not "unknown". */
export class AbsentKeyError extends Error {
  constructor(key: string) {
    super(key);
    this.name = 'AbsentKeyError';
  }
}
