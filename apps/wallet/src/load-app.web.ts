import { replaceBlockedStorage } from './app/core/helpers/blocked-storage';
import { followBackButton } from './app/core/helpers/hold-back';
import { loadLayout } from './app/features/passport/product-detail/load-layout';
import { storageKeys } from './config/storage-keys';
import { environment } from './environments/environment';

/** Downloaded from the start, so that it is there when the router asks for it. */
export const loadPassport = () =>
  import('./app/features/passport/product-detail/product-detail.module').then((m) => m.ProductDetailPageModule);

replaceBlockedStorage(); // before any code that reads it

void import('./main');
loadPassport().catch(() => undefined); // the router asks again
loadLayout(isRedesigned()).catch(() => undefined); // the page asks again

followBackButton();

/** The flip's state, without the service that reads it: that is still being downloaded. */
function isRedesigned(): boolean {
  const flips = localStorage.getItem(storageKeys.featureFlips) ?? JSON.stringify(environment.featureFlips);
  return flips.includes('"name":"newProductDetail","activated":true');
}
