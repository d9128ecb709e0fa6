import { ElementRef, inject } from '@angular/core';

/**
 * The modal or popover in which a component is shown. Declare it as `readonly dialog = new DialogRef<Answer>()`:
 * whoever opens the component then gets an answer of that type.
 */
export class DialogRef<Answer = void> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** False when the component is shown as a routed page. */
  get exists(): boolean {
    return !!this.overlay();
  }

  /** Closes this very dialog. Ionic's controllers would close the topmost one, which may be another. */
  async close(answer?: Answer, role?: string): Promise<void> {
    await this.overlay()?.dismiss(answer, role);
  }

  private overlay(): HTMLIonModalElement | HTMLIonPopoverElement | null {
    return this.host.closest('ion-modal, ion-popover');
  }
}
