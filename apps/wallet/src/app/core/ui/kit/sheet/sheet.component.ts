import {
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  booleanAttribute,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { GestureController } from '@ionic/angular/gesture-controller';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { AuthorDoubtComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { addPullDownGesture } from '../../pull-down';
import { IconComponent, type IconConfig } from '../icon.component';
import { ModalFooterComponent } from './modal-footer.component';
import { ModalScrollableContentComponent } from './modal-scrollable-content.component';

export interface SheetHeader {
  /** Already translated. */
  title?: string;
  icon?: IconConfig;
}

/**
 * The frame of a sheet: header, scrolling body, and an end with the close button. Elements with the attribute
 * `sheetAction` stand above that button and don't scroll, nor does the warning of an author who is not known to be
 * genuine. Open the sheet by `Dialogs`, with the class `modal--bottom`.
 */
@Component({
  selector: 'app-sheet',
  imports: [AuthorDoubtComponent, IconComponent, ModalFooterComponent, ModalScrollableContentComponent],
  template: `
    @if (isSwipeable()) {
      <div class="bar"></div>
    }
    @if (!ownWords()) {
      <lib-author-doubt />
    }
    <app-modal-scrollable-content [justifyContent]="justifyContent()">
      <header>
        @if (header()?.icon; as icon) {
          <div class="picture"><app-icon [icon]="icon" /></div>
        }
        @if (header()?.title; as title) {
          <h2>{{ title }}</h2>
        }
      </header>
      <div #body><ng-content /></div>
    </app-modal-scrollable-content>
    <footer>
      <ng-content select="[sheetAction]" />
      @if (hasCloseButton()) {
        <app-modal-footer (closeModal)="dialog.close()" />
      }
    </footer>
  `,
  styleUrl: './sheet.component.scss',
})
export class SheetComponent {
  readonly header = input<SheetHeader>();
  readonly justifyContent = input('flex-start');
  readonly hasCloseButton = input(true);
  /** The sheet has no words but the wallet's own. */
  readonly ownWords = input(false, { transform: booleanAttribute });
  /** Whether a swipe down closes the sheet. */
  readonly isSwipeable = input(true);

  protected readonly dialog = new DialogRef();

  private readonly body = viewChild.required<ElementRef<HTMLElement>>('body');

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const gestures = inject(GestureController);
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const sheet = host.closest<HTMLElement>('ion-modal > .ion-page');
      if (!sheet || !this.isSwipeable()) return;
      const gesture = addPullDownGesture(gestures, sheet, {
        leave: () => void this.dialog.close(),
        canStart: ({ event }) => !this.dialog.isSending && !this.body().nativeElement.contains(event.target as Node),
      });
      destroyRef.onDestroy(() => gesture.destroy());
    });
  }
}
