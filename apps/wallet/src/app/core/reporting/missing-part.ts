import { environment } from '../../../environments/environment';

/** What the browsers say of an `import()` whose file can't be loaded, and Angular of such a `@defer`. */
const missing = /dynamically imported module|importing a module script|NG0750/i;

/** Whether the web edition will offer to load the page anew. Whoever catches such an error passes it on. */
export const isMissingPart = (error: unknown): boolean =>
  environment.appType === 'web' &&
  [error, (error as Error | undefined)?.cause].some((each) => missing.test(String(each)));
