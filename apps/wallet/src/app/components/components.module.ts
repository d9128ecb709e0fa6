import { NgModule } from '@angular/core';
import { BackHeaderComponent } from './back-header/back-header.component';
import { BrandNftListComponent } from './brand-nft-list/brand-nft-list.component';
import { ChosenWordsComponent } from './chosen-words/chosen-words.component';
import { DeletePassportComponent } from './delete-passport/delete-passport.component';
import { ExportMnemonicComponent } from './export-mnemonic/export-mnemonic.component';
import { ImportPopoverComponent } from './import-popover/import-popover.component';
import { NetworkWatemarkComponent } from './network-watemark/network-watemark.component';
import { NotiOptionComponent } from './noti-option/noti-option.component';
import { OnboardingSliderItemComponent } from './onboarding-slider/onboarding-slider-item.component';
import { OnboardingSliderComponent } from './onboarding-slider/onboarding-slider.component';
import { PageHeaderForBrandComponent } from './page-header-for-brand/page-header-for-brand.component';
import { PoapErrorModalComponent } from './poap-error-modal/poap-error-modal.component';
import { PrivacyPolicyPopover } from './privacy-policy-popover/privacy-policy-popover.component';
import { ModalHeaderComponent } from './wallet-connect-modals/components/modal-header.component';

const components = [
  BackHeaderComponent,
  BrandNftListComponent,
  ChosenWordsComponent,
  DeletePassportComponent,
  ExportMnemonicComponent,
  ImportPopoverComponent,
  ModalHeaderComponent,
  NetworkWatemarkComponent,
  NotiOptionComponent,
  OnboardingSliderComponent,
  OnboardingSliderItemComponent,
  PageHeaderForBrandComponent,
  PoapErrorModalComponent,
  PrivacyPolicyPopover,
];

/** All shared components by one import. A page that must load fast imports just those that it shows. */
@NgModule({ imports: components, exports: components })
export class ComponentsModule {}
