/** Downloaded from the start, so that it is there when the router asks for it. */
export const loadPassport = () =>
  import('./app/features/passport/product-detail/product-detail.module').then((m) => m.ProductDetailPageModule);

void import('./main');
loadPassport().catch(() => undefined); // the router asks again
