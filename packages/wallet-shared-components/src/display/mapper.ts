/** Turns a source into a flat record for display, in which a placeholder's values stand in for missing ones. */
export abstract class Mapper<Result extends object, Source extends unknown[]> {
  protected abstract readonly placeholder: Result;

  protected abstract mapperImplementation(...source: Source): Partial<Result>;

  /** Fills only the fields that the mapping step produced. 0 and false are values, and stay. */
  map(...source: Source): Result {
    const fields = Object.entries(this.mapperImplementation(...source))
      // Cloned, because hosts write into the records that they get.
      .map(([name, value]) => [
        name,
        isMissing(value) ? structuredClone(this.placeholder[name as keyof Result]) : value,
      ])
      .filter(([, value]) => value !== undefined);
    return Object.fromEntries(fields) as Result;
  }
}

const isMissing = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length);
