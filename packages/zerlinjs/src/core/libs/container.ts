/** A factory for each service. Reading a dependency from `services` creates it on demand. */
export type Factories<Services> = { [Name in keyof Services]?: (services: Services) => Services[Name] };

/** Registers lazy singletons: each service is created on first access. */
export function registerSingletons<Services extends object>(services: Services, factories: Factories<Services>): void {
  for (const name of Object.keys(factories) as (keyof Services)[]) {
    Object.defineProperty(services, name, {
      configurable: true,
      enumerable: true,
      get: () => {
        const value = factories[name]!(services);
        Object.defineProperty(services, name, { value });
        return value;
      },
    });
  }
}
