// The web edition opens with a certificate's link. This first file holds little more than the SDK, which reads the
// certificate while the code that will show it is still being downloaded.
import { Zerlin } from '@zerlin/zerlinjs';
import { readEarly } from './app/features/certificates/early-read';
import { getChainFromWhitelabelHostname } from './app/features/incoming-links/whitelabel-hosts';
import { environment } from './environments/environment';

const [, certificateId, passphrase] = /^(?:\/[^/]+)?\/(\d+),(\w+)$/.exec(location.pathname) ?? [];
if (certificateId) {
  const network = getChainFromWhitelabelHostname(location.hostname) ?? environment.network;
  readEarly(new Zerlin(), { network, certificateId, passphrase });
}

void import('./main');
void import('./app/features/passport/product-detail/product-detail.module'); // the router asks for it later
