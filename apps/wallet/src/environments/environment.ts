import { edition } from './edition';

/** The phone app. The build of the web edition takes environment.web.ts in place of this file. */
export const environment = { ...edition, appType: 'app' as 'app' | 'web' };
