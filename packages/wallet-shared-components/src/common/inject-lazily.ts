import { Injector, inject, type ProviderToken } from '@angular/core';

/**
 * Loads a service at its first use, or as soon as `prefetch` has resolved. Angular's `injectAsync` would keep a failed
 * download for the rest of the run; here the next use tries again.
 */
export function injectLazily<T>(load: () => Promise<ProviderToken<T>>, prefetch?: Promise<unknown>): () => Promise<T> {
  const injector = inject(Injector);
  prefetch?.then(load).catch(() => undefined);
  return async () => injector.get(await load());
}
