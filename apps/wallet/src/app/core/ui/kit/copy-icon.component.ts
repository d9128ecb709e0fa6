import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { Clipboard } from '../../native/clipboard';
import { IconComponent, type IconConfig } from './icon.component';

/** Copies a text to the clipboard, and says so. */
@Component({
  selector: 'app-copy-icon',
  imports: [IconComponent, TranslatePipe],
  template: `
    <button type="button" [attr.aria-label]="'Generic.copy' | translate" (click)="copy()">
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

  private readonly clipboard = inject(Clipboard);
  private readonly toaster = inject(ToasterService);

  protected readonly icon: IconConfig = { name: 'icon-copy', fontSize: 24, backgroundColor: 'transparent' };

  protected async copy(): Promise<void> {
    await this.clipboard.copy(this.text());
    this.toaster.show({ message: 'Settings.copyToClipboard', duration: 2000 });
  }
}
