import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { map } from 'rxjs';
import { blackButton } from '../../../core/ui/kit/black-button';
import { ButtonComponent, type ButtonConfig } from '../../../core/ui/kit/button.component';
import { EmptyStateComponent } from '../../../core/ui/kit/page/empty-state.component';
import { HeaderAltComponent } from '../../../core/ui/kit/page/header-alt.component';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { CollectionService } from '../collection.service';
import { CollectionActionsService } from './collection-actions.service';
import { CollectionItemComponent } from './collection-item.component';
import { collectionListMapper } from './collection-list-mapper';

const labels = { scan: 'BrandList.scanFirstProduct', importWallet: 'BrandList.recoverYourWallet' };

/** The redesigned look of the collection. */
@Component({
  selector: 'app-brand-list-new',
  imports: [
    ButtonComponent,
    CollectionItemComponent,
    EmptyStateComponent,
    HeaderAltComponent,
    IonContent,
    NgTemplateOutlet,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './brand-list-new.component.html',
  styleUrl: './brand-list-new.component.scss',
})
export class BrandListNewComponent {
  protected readonly actions = inject(CollectionActionsService);
  protected readonly collection = inject(CollectionService);

  /** The badges come last. */
  protected readonly mappedCollections = computed(() => {
    const badges = this.collection.badges();
    const brands = this.collection.groups()?.map(({ issuer, identity, isApproved, isUnchecked, certificates }) => ({
      issuer: { ...identity, address: issuer },
      isApproved,
      isUnchecked,
      certificatesCount: certificates.length,
    }));
    return collectionListMapper([
      ...(brands ?? []),
      ...(badges ? [{ issuer: badges.identity, isApproved: true, certificatesCount: badges.count }] : []),
    ]);
  });

  protected readonly buttons = toSignal(
    inject(TranslateService)
      .stream(Object.values(labels))
      .pipe(
        map((texts: Record<string, string>): Record<keyof typeof labels, ButtonConfig> => ({
          scan: blackButton(texts[labels.scan]!),
          importWallet: {
            title: { text: texts[labels.importWallet]!, color: 'black' },
            customStyle: { 'background-color': '#fff' },
          },
        })),
      ),
  );
}
