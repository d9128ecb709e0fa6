/** How each service is made. What a factory reads of `services` is made before it. */
export type Factories<Services> = { [Name in keyof Services]?: (services: Services) => Services[Name] };

/** Has each service made when it is first read, once. */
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
