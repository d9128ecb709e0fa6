import { Injectable, computed, inject, type Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { authenticityOf, productNameOf, withTitle } from '@zerlinprivate/wallet-shared-components/display';
import { distinctUntilChanged, filter, map, switchMap } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { tokenIdOf } from '../../certificates/reading/token-id-of';
import { getMediaCarouselItemFromCertificate } from '../../certificates/product-summary/media-carousel-mapper';
import { certificateSummaryMapper } from '../../certificates/product-summary/product-summary';
import { PassportHistoryService } from '../history/passport-history.service';
import { PassportDetailsService } from '../passport-details.service';
import { PassportService } from '../passport.service';
import { historyRows, type HistoryRow } from './rows/history-rows';
import { TransparencyLoader } from './rows/transparency-loader.service';
import { ShownProduct } from './shown-product';

/** The certificate of the page. */
@Injectable()
export class ShownCertificate extends ShownProduct {
  private readonly details = inject(PassportDetailsService);
  private readonly passport = inject(PassportService);
  private readonly translate = inject(TranslateService);
  private readonly transparency = inject(TransparencyLoader);
  private readonly zerlin = inject(ZerlinService);

  override readonly eventAnswers = inject(PassportHistoryService);

  private readonly heading = this.translate.instant('ProductDetails.transparency') as string;
  private readonly transparencyItems = toSignal(
    toObservable(this.passport.certificate).pipe(
      filter(Boolean),
      distinctUntilChanged(
        (former, { content }) => former.content === content && !this.details.unreadParts().has('transparency'),
      ),
      switchMap((certificate) =>
        this.details.readPart('transparency', () =>
          this.transparency.mapCertificateSummaryToTransparencyItems(certificate),
        ),
      ),
      map((items) => items.map((item) => withTitle(item, this.heading))),
    ),
    { initialValue: [] },
  );

  readonly summary = computed(() => {
    const certificate = this.passport.certificate();
    if (!certificate) return undefined;
    const summary = certificateSummaryMapper(certificate);
    return { ...summary, name: productNameOf(summary.name, summary.id), transparencyItems: this.transparencyItems() };
  });
  readonly carouselItems = computed(() => getMediaCarouselItemFromCertificate(this.summary()));
  readonly nftLinkInfo = computed(() => {
    const { certificateId, network } = this.passport.target!;
    return {
      isOwner: this.summary()?.isOwner ?? null,
      isPending: this.passport.isClaimed(),
      certificateId: tokenIdOf(certificateId),
      network,
      claimable: !!this.summary()?.isRequestable,
      authenticity: authenticityOf(this.passport.certificate()),
    };
  });
  readonly isChecked = true;
  readonly hasCertification = computed(() => !this.passport.isOnlyPromised());
  readonly hasHistory = !this.passport.pendingSource;

  async readHistory(): Promise<Signal<HistoryRow[]>> {
    const [, address] = await Promise.all([this.eventAnswers.getEvents(), this.zerlin.waitForAddress()]);
    return computed(() => historyRows(this.eventAnswers.latest()!, this.summary()!, address, this.translate));
  }
}
