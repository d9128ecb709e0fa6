import { inject } from '@angular/core';
import { DisplayMapperService, defaultImages, productNameOf } from '@zerlinprivate/wallet-shared-components/display';
import { IssuerApprovals } from '../../certificates/brands/issuer-approvals';
import { isOnlyPromised, isPending, type HeldCertificate } from '../../certificates/reading/held-certificate';
import type { ProductTile } from '../brand-nft-list/product-card.component';
import { isAltered, type Product } from '../brand-products.service';
import { mapOnce } from './map-once';

/**
 * A product without content, or of an unknown schema, gets a placeholder that still opens it. One whose issuer is not
 * approved, or is only named by a shared link, has none of its pictures. `pictureOf` chooses the one of a look that
 * shows no other.
 */
export function productTileMapper(
  pictureOf?: (certificate: HeldCertificate) => string | undefined,
): (product: Product) => ProductTile {
  const approvals = inject(IssuerApprovals);
  const { productListDisplayMapper } = inject(DisplayMapperService);
  const placeholders = {
    imgurl: defaultImages.tileBackground,
    cornerPicture: pictureOf && defaultImages.brandCollection,
  };

  const toTile = mapOnce(({ certificate, isLoading }: Product, isApproved?: boolean): ProductTile => {
    const { certificateId, network, content } = certificate;
    const item = content?.data?.$schema ? productListDisplayMapper(certificate) : undefined;
    const tile = item ?? productListDisplayMapper({ certificateId })!;
    return {
      ...tile,
      ...(pictureOf && { cornerPicture: pictureOf(certificate) }),
      ...(!isApproved && placeholders),
      name: productNameOf(tile.name, certificateId),
      certificateId,
      network,
      isLoading,
      isApproved: isAltered(certificate) ? false : isApproved,
      isPending: isPending(certificate),
      isUnchecked: isOnlyPromised(certificate) && !certificate.isRefuted,
      isUnreadable: !item,
    };
  });
  return (product) => {
    const { issuer, isRefuted, network } = product.certificate;
    if (isRefuted) return toTile(product, false);
    const isKnown = !isOnlyPromised(product.certificate);
    return toTile(product, isKnown ? approvals.isApproved(network, issuer?.identity.address) : undefined);
  };
}
