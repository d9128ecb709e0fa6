import {
  Component,
  ElementRef,
  booleanAttribute,
  inject,
  input,
  output,
  viewChild,
  type AfterViewInit,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { StyleService } from '../services/style.service';
import { setCustomProperties } from './custom-properties';

/** A button in the font and colours of the style configuration. */
@Component({
  selector: 'lib-customizable-button',
  imports: [IonButton],
  template: `
    <ion-button [expand]="displayBlock() ? 'block' : undefined" [disabled]="disabled()" (click)="press()">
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
export class CustomizableButtonComponent implements AfterViewInit {
  readonly label = input('label');
  /** Spans the full width of its container. */
  readonly displayBlock = input(true, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: (value: unknown) => Boolean(value) });
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts bind
  readonly onClick = output();

  private readonly button = viewChild.required<IonButton, ElementRef<HTMLElement>>(IonButton, { read: ElementRef });
  private readonly $style = inject(StyleService).customStyle.pipe(takeUntilDestroyed());

  ngAfterViewInit(): void {
    this.$style.subscribe(({ fontFamily, buttons }) =>
      setCustomProperties(this.button().nativeElement, {
        '--ion-font-family': fontFamily,
        '--color': buttons?.color,
        '--background': buttons?.bgColor,
        '--background-hover': buttons?.bgHoverColor,
        '--text-hover': buttons?.textHoverColor,
      }),
    );
  }

  protected press(): void {
    if (!this.disabled()) this.onClick.emit();
  }
}
