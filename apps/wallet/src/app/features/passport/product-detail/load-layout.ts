import type { Type } from '@angular/core';

export interface Layout {
  component: Type<unknown>;
  isRedesigned: boolean;
}

/** Downloads the passport in one of its looks. Nobody waits for the code of the other. */
export const loadLayout = async (isRedesigned: boolean): Promise<Layout> => ({
  isRedesigned,
  component: isRedesigned
    ? (await import('../redesign/certificate-passport.component')).CertificatePassportComponent
    : (await import('../legacy/product-detail-legacy.component')).ProductDetailLegacyComponent,
});
