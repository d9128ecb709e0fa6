import { ElementRef, inject } from '@angular/core';

/** Marks a dialog that stays open. Its own close buttons hide meanwhile. */
const sending = 'is-sending';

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

  /** Whether something keeps the dialog open. */
  get isSending(): boolean {
    return !!this.overlay()?.classList.contains(sending);
  }

  /** Closes this very dialog. Ionic's controllers would close the topmost one, which may be another. */
  async close(answer?: Answer, role?: string): Promise<void> {
    await this.overlay()?.dismiss(answer, role);
  }

  /**
   * Keeps the dialog open while the work sends something, since closing looks like cancelling. Until it has ended, the
   * back key, the Escape key and a tap beside the dialog do nothing, and what else closes it takes effect afterwards.
   */
  async during<T>(work: () => Promise<T>): Promise<T> {
    const overlay = this.overlay();
    if (!overlay || this.isSending) return work();
    const { dismiss } = overlay;
    overlay.classList.add(sending);
    const result = work().finally(() => {
      overlay.classList.remove(sending);
      overlay.dismiss = dismiss;
    });
    const ended = result.catch(() => undefined);
    // Every way to close it calls this method. Ionic's `canDismiss` exists only for modals.
    overlay.dismiss = async (answer?: unknown, role?: string) => {
      // The component may close it first, with the answer to which the work has led.
      if (role !== 'backdrop') void ended.then(() => setTimeout(() => void overlay.dismiss(answer, role)));
      return false;
    };
    return result;
  }

  private overlay(): HTMLIonModalElement | HTMLIonPopoverElement | null {
    return this.host.closest('ion-modal, ion-popover');
  }
}
