import { Injectable, inject, type Type } from '@angular/core';
import { doubtOf, verdictOn, type Doubt } from '@zerlinprivate/wallet-shared-components/display';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../../../../core/helpers/single-flight';
import { openBrandLink } from '../../../../core/platform/brand-address';
import { BrowserService } from '../../../../core/platform/browser.service';
import { Dialogs, type DialogOptions } from '../../../../core/ui/dialogs';
import { sheetPicture } from '../../../../core/ui/kit/sheet/sheet-icon';
import { tellIfNotOpened } from '../../../../core/ui/tell-if-not-opened';
import { marksOf } from '../../../certificates/product-summary/product-summary';
import { historySheets } from '../history/history-sheets';
import { mapSocialMediasToListItems } from '../rows/link-rows';
import { ShownProduct } from '../shown-product';
import type { ChosenTransparencyItem } from './transparency-modal.component';

const cssClass = 'modal--bottom';

/** Opens the sheets that tell more about the shown certificate or badge. Each call resolves when its sheet is closed. */
@Injectable()
export class PassportSheets {
  private readonly browser = inject(BrowserService);
  private readonly dialogs = inject(Dialogs);
  private readonly loader = inject(LoaderService);
  private readonly shown = inject(ShownProduct);
  private readonly toaster = inject(ToasterService);

  private readonly openBrowser = (url: string): Promise<void> =>
    tellIfNotOpened(this.toaster, openBrandLink(this.browser, url));

  readonly openBrandAuthenticityModal = singleFlight(async () => {
    const summary = this.shown.summary();
    if (!summary) return;
    const { BrandAuthenticityModalComponent } = await this.loader.load(
      () => import('./brand-authenticity-modal.component'),
    );
    const { id, identity, isContentAuthentic } = summary;
    await this.openModal(BrandAuthenticityModalComponent, { certificateId: id, identity, isContentAuthentic });
  });

  /** Does nothing for a product without issuer. */
  readonly openBrandModal = singleFlight(async () => {
    const summary = this.shown.summary();
    const identity = summary?.identity;
    if (!identity) return;
    const { BrandModalComponent } = await this.loader.load(() => import('./brand-modal.component'));
    const logo = identity.brandLogoSquare;
    const inputs = {
      header: { title: identity.brandName ?? undefined, icon: logo ? sheetPicture(logo, '#fff') : undefined },
      content: identity.brandDescription,
      externalContents: this.shown.linkRows(identity.externalContents),
      socialNetworks: mapSocialMediasToListItems(identity.socialMedias, this.openBrowser),
      openBrowser: this.openBrowser,
    };
    await this.dialogs.modal(BrandModalComponent, { inputs, cssClass, doubt: this.doubtOfBrand });
  });

  readonly openTransparencyModal = singleFlight(async () => {
    const transparencyItems = this.shown.summary()?.transparencyItems;
    if (!transparencyItems) return;
    const { TransparencyModalComponent } = await this.loader.load(() => import('./transparency-modal.component'));
    const chosen = await this.openModal(TransparencyModalComponent, { transparencyItems });
    if (chosen) await this.openTransparencyDetailsModal(chosen);
  });

  readonly openHistoryModal = historySheets();

  private async openTransparencyDetailsModal({ item, icon }: ChosenTransparencyItem): Promise<void> {
    const { TransparencyDetailsModalComponent } = await this.loader.load(
      () => import('./transparency-details-modal.component'),
    );
    await this.openModal(TransparencyDetailsModalComponent, {
      transparencyItem: item,
      picture: icon?.image?.url,
      links: item.transparencyType === 'v2' ? this.shown.linkRows(item.externalContents ?? []) : [],
      openBrowser: this.openBrowser,
    });
  }

  /** A genuine brand's name can stand on a forgery. */
  private readonly doubtOfBrand = (): Doubt | undefined => {
    const summary = this.shown.summary();
    if (!summary || !this.shown.isChecked) return undefined;
    return doubtOf(verdictOn({ ...marksOf(summary), isCertificateAuthentic: true }));
  };

  private openModal<C>(component: Type<C>, inputs: DialogOptions<NoInfer<C>>['inputs']) {
    return this.dialogs.modal(component, { inputs, cssClass });
  }
}
