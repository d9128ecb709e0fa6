// The web edition opens with a certificate's link. This first file holds little more than the SDK, which reads the
// certificate while the code that will show it is still being downloaded.
import './load-app.web'; // first, so that the download starts before the browser runs the SDK's code
import { Zerlin } from '@zerlin/zerlinjs';
import { readEarly } from './app/features/certificates/early-read';
import { getChainFromWhitelabelHostname } from './app/features/incoming-links/whitelabel-hosts';
import { environment } from './environments/environment';

const [, certificateId, passphrase] = /^(?:\/[^/]+)?\/(\d+),(\w+)$/.exec(location.pathname) ?? [];
if (certificateId) {
  const network = getChainFromWhitelabelHostname(location.hostname) ?? environment.network;
  readEarly(new Zerlin(), { network, certificateId, passphrase });
}
