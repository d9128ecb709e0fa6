import { Component, input, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ModalController, PopoverController, provideIonicAngular } from '@ionic/angular';
import { Subject, firstValueFrom } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { DialogRef } from './dialog-ref';

@Component({ template: '<button (click)="send()">Send</button>' })
class SendComponent {
  readonly work = input.required<() => Promise<boolean>>();
  readonly dialog = new DialogRef<string>();

  async send(): Promise<void> {
    const isSent = await this.dialog.during(this.work()).catch(() => false);
    if (isSent) await this.dialog.close('sent');
  }
}

/** Ionic asks for the handlers of a press of the back key, and calls the one of the highest priority. */
const register = (_priority: number, handler: () => void): void => handler();
const settled = () => new Promise((resolve) => setTimeout(resolve));

describe.each<[string, Type<ModalController | PopoverController>]>([
  ['modal', ModalController],
  ['popover', PopoverController],
])('a %s that sends something', (_kind, controller) => {
  async function open() {
    TestBed.configureTestingModule({ providers: [provideIonicAngular({ useSetInputAPI: true, animated: false })] });
    const work = new Subject<boolean>();
    const componentProps = { work: () => firstValueFrom(work) };
    const overlay = await TestBed.inject(controller).create({ component: SendComponent, componentProps });
    const closed = vi.fn();
    void overlay.onWillDismiss().then(({ data }) => closed(data));
    await overlay.present();
    overlay.querySelector('button')!.click();
    return { overlay, closed, work };
  }

  it.each<[string, (overlay: HTMLElement) => unknown]>([
    ['the back key', () => document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }))],
    ['the Escape key', () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))],
    ['a tap beside it', (overlay) => overlay.dispatchEvent(new CustomEvent('ionBackdropTap'))],
  ])('can be closed by %s only afterwards', async (_, press) => {
    const { overlay, closed, work } = await open();
    press(overlay);
    press(overlay);
    await settled();
    work.error(new Error('refused'));
    await settled();
    expect(closed).not.toHaveBeenCalled();

    press(overlay);
    await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce());
  });

  it.each([
    ['with its answer', true, 'sent'],
    ['also without one', false, undefined],
  ])('closes afterwards if its host wants that meanwhile, %s', async (_, isSent, answer) => {
    const { overlay, closed, work } = await open();
    await overlay.dismiss();
    await settled();
    expect(closed).not.toHaveBeenCalled();

    work.next(isSent);
    await vi.waitFor(() => expect(closed).toHaveBeenCalledExactlyOnceWith(answer));
  });
});
