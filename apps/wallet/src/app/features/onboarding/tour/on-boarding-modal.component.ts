/*
 * Leads through a fixed list of steps in a sheet, with the index as its only writable state. The
 * current step, the header, the labels and the disabled back button are computed from it, so
 * moving means no more than changing the index. The sheet is set to have no close button and no
 * swiping, which leaves the button of the last step as this component's way out.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { blackButton } from '../../../core/ui/kit/black-button';
import { ButtonComponent, type ButtonConfig } from '../../../core/ui/kit/button.component';
import type { IconConfig } from '../../../core/ui/kit/icon.component';
import { sheetIcon } from '../../../core/ui/kit/sheet/sheet-icon';
import { SheetComponent, type SheetHeader } from '../../../core/ui/kit/sheet/sheet.component';

interface OnBoardingStep {
  /**
   * Typed by the icon component's own config, so the names allowed here follow that component.
   */
  icon: IconConfig['name'];
  /** Translation keys. */
  title: string;
  description: string;
}

/**
 * The call step(2, 'icon-scarce') gives the keys OnBoardingInPassport.digitalAsset.slide2.title
 * and the same with description. These numbers start at 1, while the index into the list starts at
 * 0.
 */
const step = (number: number, icon: IconConfig['name']): OnBoardingStep => ({
  icon,
  title: `OnBoardingInPassport.digitalAsset.slide${number}.title`,
  description: `OnBoardingInPassport.digitalAsset.slide${number}.description`,
});

const onBoardingSteps = [
  step(1, 'icon-wallet'),
  step(2, 'icon-scarce'),
  step(3, 'icon-owner'),
  step(4, 'icon-connect-wallet'),
] as const;

/** Tells a newcomer in four steps what it means to own an NFT, before the first claim. */
@Component({
  selector: 'app-on-boarding',
  imports: [ButtonComponent, SheetComponent, TranslatePipe],
  template: `
    <app-sheet ownWords [header]="header()" [hasCloseButton]="false" [isSwipeable]="false">
      <p aria-live="polite">{{ step().description | translate }}</p>
      <div class="dots" aria-hidden="true">
        @for (step of steps; track step) {
          <span [class.current]="$index === index()"></span>
        }
      </div>
      <div sheetAction>
        <app-button [button]="next()" (clickEvent)="goOn()" />
        <app-button [button]="back()" (clickEvent)="index.set(index() - 1)" />
      </div>
    </app-sheet>
  `,
  styleUrl: './on-boarding-modal.component.scss',
})
export class OnBoardingModalComponent {
  private readonly dialog = new DialogRef();
  private readonly translate = inject(TranslateService);

  protected readonly steps = onBoardingSteps;
  protected readonly index = signal(0);
  /**
   * The assertion rests on the index staying within the list: goOn doesn't raise it on the last
   * step, and the back button is disabled on the first.
   */
  protected readonly step = computed(() => onBoardingSteps[this.index()]!);
  /**
   * With four steps this is true at index 3. It switches both the label and the effect of the
   * forward button.
   */
  private readonly isLast = computed(() => this.index() === onBoardingSteps.length - 1);

  protected readonly header = computed<SheetHeader>(() => ({
    icon: sheetIcon(this.step().icon),
    title: this.text(this.step().title),
  }));
  /**
   * The label changes from next to gotIt on the last step, but the click goes to goOn in both
   * cases.
   */
  protected readonly next = computed(() =>
    blackButton(this.text(`OnBoardingInPassport.${this.isLast() ? 'gotIt' : 'next'}`)),
  );
  /**
   * Stays in view on the first step but disabled, since going back from 0 would give -1, where the
   * list has no step.
   */
  protected readonly back = computed<ButtonConfig>(() => ({
    title: { text: this.text('OnBoardingInPassport.back'), color: 'black' },
    customStyle: { 'background-color': '#fff' },
    disabled: this.index() === 0,
  }));

  /**
   * Closes without raising the index, so the last step still has its texts while the dialog goes
   * away.
   */
  protected goOn(): void {
    if (this.isLast()) void this.dialog.close();
    else this.index.update((index) => index + 1);
  }

  /**
   * Looks only in the translations that are already loaded, and by default gives back the key
   * itself if it finds none.
   */
  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}
