import { deployment } from '@zerlin/deployment';
import { networkURL } from '@zerlin/zerlinjs/network-url';
import { replaceBlockedStorage } from './app/core/helpers/blocked-storage';
import { followBackButton } from './app/core/helpers/hold-back';
import { preload } from './app/core/helpers/preload';
import { withSoundEscapes } from './app/core/helpers/sound-escapes';
import { followTranslation } from './app/core/helpers/translated-page';
import type { CertificateToRead } from './app/features/certificates/reading/read-certificate';
import { getChainFromWhitelabelHostname } from './app/features/incoming-links/whitelabel-hosts';
import { loadLayout } from './app/features/passport/product-detail/load-layout';
import { storageKeys } from './config/storage-keys';
import { environment } from './environments/environment';

/** Downloaded from the start, so that it is there when the router asks for it. */
export const loadPassport = () =>
  import('./app/features/passport/product-detail/product-detail.module').then((m) => m.ProductDetailPageModule);

/** The certificate whose link was opened. */
export const linkedCertificate = certificateOfPage();

/** Nearly all brands and products follow these schemas. */
const usualSchemas = ['version1/ZerlinIdentity-i18n.json', 'version2/ZerlinProductCertificate-i18n.json'];

replaceBlockedStorage(); // before any code that reads it
history.replaceState(history.state, '', withSoundEscapes(location.href)); // before the router reads it

if (linkedCertificate) {
  preload(networkURL[linkedCertificate.network], 'fetch');
  for (const schema of usualSchemas) preload(`${deployment.services.schemas}/${schema}`, 'fetch');
}
preload('assets/i18n/en-US.json', 'fetch'); // nothing shows without it
void import('./main');
loadPassport().catch(() => undefined); // the router asks again
loadLayout(isRedesigned()).catch(() => undefined); // the page asks again
for (const file of laterFiles()) preload(file, 'script');

followBackButton();
followTranslation();

/** What the files asked for above need in turn. `commands/list-later-files.ts` lists it once they are built. */
function laterFiles(): string[] {
  return JSON.parse(document.getElementById('later-files')?.textContent ?? '[]') as string[];
}

function certificateOfPage(): CertificateToRead | undefined {
  const [, certificateId, passphrase] = /^(?:\/[^/]+)?\/(\d+),(\w+)$/.exec(location.pathname) ?? [];
  const network = getChainFromWhitelabelHostname(location.hostname) ?? environment.network;
  return certificateId ? { network, certificateId, passphrase } : undefined;
}

/** The flip's state, without the service that reads it: that is still being downloaded. */
function isRedesigned(): boolean {
  const flips = localStorage.getItem(storageKeys.featureFlips) ?? JSON.stringify(environment.featureFlips);
  return flips.includes('"name":"newProductDetail","activated":true');
}
