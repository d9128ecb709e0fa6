/** How each service is made. What a factory reads of `services` is made before it. */
export type Factories<Services> = { [Name in keyof Services]?: (services: Services) => Services[Name] };

/** Makes each service when it is first read, once; what it doesn't know itself it has from its parent. */
export function createContainer<Services extends object>(
  factories: Factories<Services>,
  parent: Partial<Services> = {},
): Services {
  const container = Object.create(parent) as Services;
  registerSingletons(container, factories);
  return container;
}

export function registerSingletons<Services extends object>(container: Services, factories: Factories<Services>): void {
  for (const name of Object.keys(factories) as (keyof Services)[]) {
    Object.defineProperty(container, name, {
      configurable: true,
      enumerable: true,
      get: () => {
        const value = factories[name]!(container);
        Object.defineProperty(container, name, { value });
        return value;
      },
    });
  }
}
