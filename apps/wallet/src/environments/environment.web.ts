import { edition } from './edition';

/** The web page that a certificate link opens: it shows the certificate and holds no key. */
export const environment = { ...edition, appType: 'web' as 'app' | 'web' };
