import { Component, computed, input, output } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';

export interface ButtonConfig {
  /** The label, already translated. */
  title: { text: string; color?: string };
  /** CSS properties of the button in every state, such as { 'background-color': '#000' }. */
  customStyle?: Record<string, string>;
  disabled?: boolean;
  /** The label tells the result of the action. The button takes no more taps, but isn't grey. */
  actionFinished?: boolean;
  /** Shows a spinner and `loadingText`. Taps still count: see to it that a second one does no harm. */
  loading?: boolean;
  loadingText?: string;
}

/** The wide button of sheets and empty pages. */
@Component({
  selector: 'app-button',
  imports: [IonSpinner],
  template: `
    <button
      type="button"
      [attr.data-e2e]="e2eTag()"
      [attr.aria-busy]="button().loading"
      [attr.aria-label]="button().loading ? button().loadingText || button().title.text : null"
      [disabled]="button().disabled || button().actionFinished"
      [class.grey]="button().disabled && !button().customStyle"
      [style]="button().customStyle"
      (click)="clickEvent.emit()"
    >
      @if (!button().loading) {
        <span [style.color]="labelColor()">{{ button().title.text }}</span>
      } @else if (enableLoading()) {
        <ion-spinner name="crescent" aria-hidden="true" [style.color]="button().title.color" />
        @if (button().loadingText; as text) {
          <span [style.color]="button().title.color">{{ text }}</span>
        }
      }
    </button>
  `,
  styleUrl: './button.component.scss',
})
export class ButtonComponent {
  /** Pass a new record to change the button. */
  readonly button = input.required<ButtonConfig>();
  readonly enableLoading = input(true);
  /** Marks the button for tests of the whole app. */
  readonly e2eTag = input('');
  readonly clickEvent = output();

  protected readonly labelColor = computed(() =>
    this.button().disabled ? 'var(--color-new-faint)' : this.button().title.color,
  );
}
