import { NgModule } from '@angular/core';
import { BackCertComponent } from './backup/back-cert.component';
import { BackConfirmComponent } from './backup/back-confirm.component';
import { BackupItemComponent } from './backup/backup-item.component';
import { BackupPopoverComponent } from './backup/backup-popover.component';
import { BrandListItemComponent } from './common/brand-list-item.component';
import { CheckIconComponent } from './common/check-icon.component';
import { CustomThemeWrapperComponent } from './common/custom-theme-wrapper.component';
import { CustomizableButtonComponent } from './common/customizable-button.component';
import { CustomizableModalWrapperComponent } from './common/customizable-modal-wrapper.component';
import { IconComponent } from './common/icon.component';
import { JazziconComponent } from './common/jazzicon.component';
import { LoadingSpinnerComponent } from './common/loading-spinner.component';
import { TitleIconComponent } from './common/title-icon.component';
import { LoaderComponent } from './loader/loader.component';
import { CertificateCardModalComponent } from './modals/web-wallet/certificate-card-modal.component';
import {
  RequestOwnershipFailModalComponent,
  RequestOwnershipSuccessModalComponent,
} from './modals/web-wallet/request-ownership-modals.component';
import { UnavailableActionModalComponent } from './modals/web-wallet/unavailable-action-modal.component';
import { CertificateCardComponent } from './passport/certificate-card/certificate-card.component';
import { WalletActionButtonsComponent } from './web-wallet/wallet-action-buttons.component';

const components = [
  BackCertComponent,
  BackConfirmComponent,
  BackupItemComponent,
  BackupPopoverComponent,
  BrandListItemComponent,
  CertificateCardComponent,
  CertificateCardModalComponent,
  CheckIconComponent,
  CustomThemeWrapperComponent,
  CustomizableButtonComponent,
  CustomizableModalWrapperComponent,
  IconComponent,
  JazziconComponent,
  LoaderComponent,
  LoadingSpinnerComponent,
  RequestOwnershipFailModalComponent,
  RequestOwnershipSuccessModalComponent,
  TitleIconComponent,
  UnavailableActionModalComponent,
  WalletActionButtonsComponent,
];

/** The small components that pages and the passport place in their templates. */
@NgModule({ imports: components, exports: components })
export class CommonComponentsModule {}
