import { inject } from '@angular/core';
import { DisplayMapperService, productNameOf } from '@zerlinprivate/wallet-shared-components/display';
import { isPending } from '../../certificates/held-certificate';
import type { ProductTile } from '../brand-nft-list/product-card.component';
import type { Product } from '../brand-products.service';
import { mapOnce } from './map-once';

/** A product without content, or of an unknown schema, gets a placeholder that still opens it. */
export function productTileMapper(): (product: Product) => ProductTile {
  const { productListDisplayMapper } = inject(DisplayMapperService);

  return mapOnce(({ certificate, isLoading }) => {
    const { certificateId, network, content } = certificate;
    const item = content?.data?.$schema ? productListDisplayMapper(certificate) : undefined;
    const tile = item ?? productListDisplayMapper({ certificateId })!;
    return {
      ...tile,
      name: productNameOf(tile.name, certificateId),
      certificateId,
      network,
      isLoading,
      isPending: isPending(certificate),
      isUnreadable: !item,
    };
  });
}
