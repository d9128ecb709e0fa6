// Named imports, so that the lazily loaded client is tree-shaken.
import { init as initClient } from '@amplitude/analytics-browser';
import { environment } from '../../../environments/environment';
import { keepsCookies } from '../native/cookies';

export { flush, getUserId, identify, Identify, setUserId, track } from '@amplitude/analytics-browser';

const { key, url } = environment.analytics;

export const init = (): Promise<void> =>
  initClient(key, {
    serverUrl: url,
    identityStorage: keepsCookies() ? 'cookie' : 'localStorage',
    cookieOptions: { expiration: 395 },
    autocapture: false, // it would send page URLs, which may hold a passphrase
    fetchRemoteConfig: false,
    enableDiagnostics: false,
  }).promise;
