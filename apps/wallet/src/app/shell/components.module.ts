import { NgModule } from '@angular/core';
import { BackHeaderComponent } from '../core/ui/back-header.component';
import { ModalHeaderComponent } from '../core/ui/modal-header/modal-header.component';
import { PageHeaderForBrandComponent } from '../core/ui/page-header-for-brand.component';
import { ChosenWordsComponent } from '../features/backup/chosen-words/chosen-words.component';
import { ImportPopoverComponent } from '../features/backup/restore-cloud/import-popover.component';
import { PoapErrorModalComponent } from '../features/badges/poap-error-modal.component';
import { BrandNftListComponent } from '../features/collection/brand-nft-list/brand-nft-list.component';
import { ExportMnemonicComponent } from '../features/custodial/share-with-brand/export-mnemonic.component';
import { NotiOptionComponent } from '../features/messages/senders/noti-option.component';
import { PrivacyPolicyPopover } from '../features/onboarding/consent/privacy-policy-popover.component';
import { OnboardingSliderItemComponent } from '../features/onboarding/tour/onboarding-slider-item.component';
import { OnboardingSliderComponent } from '../features/onboarding/tour/onboarding-slider.component';
import { DeletePassportComponent } from '../features/passport/delete-passport/delete-passport.component';
import { NetworkWatemarkComponent } from './network-watemark/network-watemark.component';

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

/** Bundles the reusable components. Pages import the single components, which keeps their chunks small. */
@NgModule({ imports: components, exports: components })
export class ComponentsModule {}
