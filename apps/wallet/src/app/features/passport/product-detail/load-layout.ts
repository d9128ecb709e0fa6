import type { Type } from '@angular/core';

export interface Layout {
  component: Type<unknown>;
  isRedesigned: boolean;
}

const loaded = new Map<boolean, Layout>();

/** The passport in one of its looks, if it has been downloaded. A page can then show it at once. */
export const loadedLayout = (isRedesigned: boolean): Layout | undefined => loaded.get(isRedesigned);

/** Downloads the passport in one of its looks. Nobody waits for the code of the other. */
export async function loadLayout(isRedesigned: boolean): Promise<Layout> {
  const component = isRedesigned
    ? (await import('../redesign/certificate-passport.component')).CertificatePassportComponent
    : (await import('../legacy/product-detail-legacy.component')).ProductDetailLegacyComponent;
  const layout = { component, isRedesigned };
  loaded.set(isRedesigned, layout);
  return layout;
}
