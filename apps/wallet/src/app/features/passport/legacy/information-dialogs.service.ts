import { Injectable, inject, type Type } from '@angular/core';
import type { TransparencyItem } from '@zerlinprivate/wallet-shared-components/display';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import type { LabelDescription } from '@zerlinprivate/wallet-shared-components/modals';
import { environment } from '../../../../environments/environment';
import { singleFlight } from '../../../core/helpers/single-flight';
import { openBrandLink } from '../../../core/platform/brand-address';
import { BrowserService } from '../../../core/platform/browser.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs, type DialogOptions } from '../../../core/ui/dialogs';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { loadModals } from '../load-modals';
import { PassportDetailsService } from '../passport-details.service';
import { PassportService } from '../passport.service';
import { TransparencyService } from '../transparency.service';

/** Opens what the legacy passport tells about its product: transparency, labels and seals. */
@Injectable()
export class InformationDialogsService {
  private readonly browser = inject(BrowserService);
  private readonly details = inject(PassportDetailsService);
  private readonly dialogs = inject(Dialogs);
  private readonly loader = inject(LoaderService);
  private readonly logScreen = inject(EventLoggerService).logScreen;
  private readonly passport = inject(PassportService);
  private readonly toaster = inject(ToasterService);
  private readonly transparency = inject(TransparencyService);

  private readonly openLink = (url: string): Promise<void> =>
    tellIfNotOpened(this.toaster, openBrandLink(this.browser, url));

  readonly onClickTransparency = singleFlight(async (jsonUrl: string) => {
    const { ProductInfoTransparencyComponent } = await this.loader.load(loadModals);
    await this.open(ProductInfoTransparencyComponent, {
      jsonUrl,
      fetchDocument: this.transparency.fetchDocument,
      certificate: this.passport.certificate(),
      logScreen: this.logScreen,
      onClickViewMore: this.openLabel,
    });
  });

  readonly onClickTransparencyItems = singleFlight(async () => {
    const { ProductInfoTransparencyItemsComponent } = await this.loader.load(loadModals);
    await this.open(ProductInfoTransparencyItemsComponent, {
      certificate: this.passport.certificate(),
      onTransparencyItemClick: this.openTransparencyItemModal,
    });
  });

  private readonly openTransparencyItemModal = singleFlight(async (transparencyItem: TransparencyItem) => {
    const { TransparencyItemModalComponent } = await this.loader.load(loadModals);
    await this.open(TransparencyItemModalComponent, { transparencyItem, openBrowser: this.openLink });
  });

  private readonly openLabel = singleFlight(
    async (shown: { label?: LabelDescription; labelOverride?: LabelDescription; labelTitle?: string }) => {
      const { LabelModalComponent } = await this.loader.load(loadModals);
      await this.open(LabelModalComponent, { ...shown, openBrowser: this.openLink });
    },
  );

  /** `title` is that of a label in `PassportDetailsService.labels`. */
  async openLabelModal(title: string): Promise<void> {
    const label = this.details.labels()?.find((each) => each.title === title);
    if (label) await this.openLabel({ label });
  }

  readonly openPGeneve = singleFlight(async () => {
    const { ProductInfoPGeneveComponent } = await this.loader.load(loadModals);
    await this.open(ProductInfoPGeneveComponent, {
      certificate: this.passport.certificate(),
      pgeneveUrl: environment.pgeneveUrl,
      openBrowser: (url) => tellIfNotOpened(this.toaster, this.browser.openBrowser(url)),
      logScreen: this.logScreen,
    });
  });

  readonly openSwissMade = singleFlight(async () => {
    const { ProductInfoSwissMadeComponent } = await this.loader.load(loadModals);
    await this.open(ProductInfoSwissMadeComponent, {
      swissmade: this.passport.certificateDisplay()?.swissmade,
      logScreen: this.logScreen,
    });
  });

  private async open<C>(component: Type<C>, inputs: DialogOptions<NoInfer<C>>['inputs']): Promise<void> {
    await this.dialogs.modal(component, { inputs, cssClass: 'auto-height middle' });
  }
}
