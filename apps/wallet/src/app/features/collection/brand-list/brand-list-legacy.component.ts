import { Component, Injector, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { BrandListItemComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { CollectionService } from '../collection.service';
import { CollectionActionsService } from './collection-actions.service';

/** The legacy look of the collection. */
@Component({
  selector: 'app-brand-list-legacy',
  imports: [BrandListItemComponent, IonContent, IonHeader, IonTitle, IonToolbar, ReadFailedComponent, TranslatePipe],
  templateUrl: './brand-list-legacy.component.html',
  styleUrl: './brand-list-legacy.component.scss',
})
export class BrandListLegacyComponent {
  private readonly injector = inject(Injector);

  protected readonly actions = inject(CollectionActionsService);
  protected readonly collection = inject(CollectionService);
  protected readonly showDemoPassport = toSignal(inject(FeatureFlipService).$isFeatureFlip('demoPassport'));

  protected async requestDemoPassport(): Promise<void> {
    const { DemoPassportService } = await import('../../incoming-links/demo-passport.service');
    await this.injector.get(DemoPassportService).getDemoPassport();
  }
}
