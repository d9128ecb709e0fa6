import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CopyTextService } from '../copy-text.service';
import { IconComponent, type IconConfig } from './icon.component';

/** Copies a text to the clipboard, and says so. */
@Component({
  selector: 'app-copy-icon',
  imports: [IconComponent, TranslatePipe],
  template: `
    <button type="button" [attr.aria-label]="'Generic.copy' | translate" (click)="copies.copy(text())">
      <app-icon [icon]="icon" />
    </button>
  `,
  styles: `
    button {
      padding: 0;
      border-radius: 50%;
      background: none;
    }
  `,
})
export class CopyIconComponent {
  readonly text = input.required<string>();

  protected readonly copies = inject(CopyTextService);
  protected readonly icon: IconConfig = { name: 'icon-copy', fontSize: 24, backgroundColor: 'transparent' };
}
