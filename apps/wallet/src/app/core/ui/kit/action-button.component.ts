import { Component, computed, input } from '@angular/core';
import { IconComponent, type IconConfig } from './icon.component';

/** A square button with an icon, and its caption below. */
@Component({
  selector: 'app-action-button',
  imports: [IconComponent],
  template: `
    <button type="button" [attr.data-e2e]="e2eTag()" [disabled]="disabled()" (click)="action()()">
      {{ title() }}
      <span class="square" [attr.role]="iconLabel() && 'img'" [attr.aria-label]="iconLabel()">
        <app-icon [icon]="shownIcon()" />
      </span>
    </button>
  `,
  styleUrl: './action-button.component.scss',
})
export class ActionButtonComponent {
  readonly icon = input.required<IconConfig>();
  /** What the icon says beside the title, for screen readers. */
  readonly iconLabel = input<string>();
  readonly title = input.required<string>();
  readonly action = input.required<() => unknown>();
  readonly disabled = input(false);
  /** Marks the button for tests of the whole app. */
  readonly e2eTag = input('');

  protected readonly shownIcon = computed(() =>
    this.disabled() ? { ...this.icon(), color: 'var(--color-new-faint)' } : this.icon(),
  );
}
