import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { commonPlaceHolder } from './certificate-display';
import { productListPlaceholder } from './product-list-item';

/** What a record holds as the name of a product that has none, or whose content could not be read. */
const placeholders: ReadonlySet<string> = new Set(['', commonPlaceHolder.name, productListPlaceholder.name]);

/** What a screen calls a product: its name, or its id in place of a placeholder. */
export const productNameOf = (name: string, certificateId: ZerlinTokenId): string =>
  placeholders.has(name.trim()) ? `#${certificateId}` : name;
