import { Component, ElementRef, Injector, afterNextRender, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';

/** The words of a recovery phrase that the user has chosen so far. The last one can be taken back. */
@Component({
  selector: 'app-chosen-words',
  imports: [IonIcon, TranslatePipe],
  template: `
    <ol>
      @for (word of words(); track $index) {
        <li>
          @if ($last) {
            <button type="button" (click)="takeLastBack()">
              {{ word }}
              <ion-icon name="close" role="img" [attr.aria-label]="'Backup.takeBack' | translate" />
            </button>
          } @else {
            <span>{{ word }}</span>
          }
        </li>
      }
    </ol>
  `,
  styleUrl: './chosen-words.component.scss',
})
export class ChosenWordsComponent {
  readonly words = input.required<readonly string[]>();
  readonly takeBack = output();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  constructor() {
    addIcons({ close });
  }

  protected takeLastBack(): void {
    this.takeBack.emit();
    // The focused button is removed with its word, so move the keyboard focus to the previous one.
    afterNextRender(() => this.element.querySelector('button')?.focus(), { injector: this.injector });
  }
}
