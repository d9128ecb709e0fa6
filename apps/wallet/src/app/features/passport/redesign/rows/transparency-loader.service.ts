import { Injectable, inject } from '@angular/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { linksOf, transparencyItemsOf } from '@zerlinprivate/wallet-shared-components/display';
import { isOutage } from '../../../../core/platform/failures';
import type { TransparencyItem } from '../../../certificates/product-summary/product-summary';
import { TransparencyService } from '../../transparency.service';

/** Each document may be large, and all are read as soon as the passport opens. */
const maxDocuments = 20;

/** Collects what a brand tells about how a product was made. */
@Injectable({ providedIn: 'root' })
export class TransparencyLoader {
  private readonly transparency = inject(TransparencyService);

  /**
   * The items of the documents that the certificate links, then those of its content. If one of the documents is
   * invalid the list is empty, so that a product never shows half of its story. Rejects if a server did not answer.
   */
  async mapCertificateSummaryToTransparencyItems({ content }: CertificateSummary): Promise<TransparencyItem[]> {
    const links = linksOf(content?.data?.externalContents).filter(({ type }) => type === 'transparency');
    try {
      const documents = await Promise.all(links.slice(0, maxDocuments).map(({ url }) => this.fetchDocument(url)));
      return [
        ...documents.flat().map((item) => ({ ...item, transparencyType: 'v1' as const })),
        ...transparencyItemsOf(content?.data?.['transparencyItems']).map((item) => ({
          ...item,
          transparencyType: 'v2' as const,
        })),
      ];
    } catch (error) {
      if (isOutage(error)) throw error;
      console.warn('Error while loading transparency items', error);
      return [];
    }
  }

  private async fetchDocument(url?: string) {
    if (!url) throw new Error('A transparency link has no address');
    return this.transparency.fetchDocument(url);
  }
}
