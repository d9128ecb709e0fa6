import { Component, booleanAttribute, inject, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { StyleService } from '../services/style.service';

/** A button in the font and colours of the style configuration. */
@Component({
  selector: 'lib-customizable-button',
  imports: [IonButton],
  template: `
    @let colors = style().buttons;
    <ion-button
      [expand]="displayBlock() ? 'block' : undefined"
      [disabled]="disabled()"
      [style.--ion-font-family]="style().fontFamily || null"
      [style.--color]="colors?.color || null"
      [style.--background]="colors?.bgColor || null"
      [style.--background-hover]="colors?.bgHoverColor || null"
      [style.--text-hover]="colors?.textHoverColor || null"
      (click)="press()"
    >
      {{ label() }}
    </ion-button>
  `,
  styles: `
    ion-button {
      --background-hover-opacity: 1;
      --color-hover: var(--text-hover, var(--color));
      text-transform: uppercase;
    }
  `,
})
export class CustomizableButtonComponent {
  readonly label = input('label');
  /** Spans the full width of its container. */
  readonly displayBlock = input(true, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: (value: unknown) => Boolean(value) });
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts bind
  readonly onClick = output();

  protected readonly style = toSignal(inject(StyleService).customStyle, { requireSync: true });

  protected press(): void {
    if (!this.disabled()) this.onClick.emit();
  }
}
