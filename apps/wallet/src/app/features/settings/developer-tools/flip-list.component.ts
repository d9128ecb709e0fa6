import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';

/** A toggle for each feature flip. A switched flip takes effect at once. */
@Component({
  selector: 'app-flip-list',
  imports: [IonToggle, TranslatePipe],
  template: `
    @if (flips().length) {
      <section>
        <h2>{{ 'Settings.FeatureFlip' | translate }}</h2>
        <div class="rows">
          @for (flip of shown(); track flip.name) {
            <ion-toggle
              #toggle
              class="row"
              justify="space-between"
              [checked]="flip.activated"
              (ionChange)="switchFeatureFlip(flip.name, toggle)"
            >
              {{ flip.name }}: <small>{{ flip.description }}</small>
            </ion-toggle>
          }
        </div>
      </section>
    }
  `,
  styleUrl: '../rows.scss',
})
export class FlipListComponent {
  /** Shows just the flip of this name. */
  readonly only = input<string>();

  private readonly featureFlips = inject(FeatureFlipService);

  protected readonly flips = toSignal(this.featureFlips.$features(), { initialValue: [] });
  protected readonly shown = computed(() => this.flips().filter(({ name }) => name === (this.only() ?? name)));

  protected async switchFeatureFlip(name: string, toggle: IonToggle): Promise<void> {
    await this.featureFlips.switchFeatureFlip(name);
    // The tap has moved the toggle, but a flip for other platforms stays off on this one.
    toggle.checked = this.flips().some((flip) => flip.name === name && flip.activated);
  }
}
