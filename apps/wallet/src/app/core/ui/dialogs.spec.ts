import { Component, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject, firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, expectTypeOf, it, vi } from 'vitest';
import { Dialogs } from './dialogs';

@Component({ template: '<button [id]="colour()" (click)="dialog.close(colour())">{{ label() }}</button>' })
class PickComponent {
  readonly colour = input.required<string>();
  readonly label = signal('Pick');
  readonly dialog = new DialogRef<string>();
}

@Component({ template: '<button id="send" (click)="send()">Send</button>' })
class SendComponent {
  readonly work = input.required<() => Promise<boolean>>();
  readonly dialog = new DialogRef<string>();

  async send(): Promise<void> {
    const isSent = await this.dialog.during(this.work()).catch(() => false);
    if (isSent) await this.dialog.close('sent');
  }
}

@Component({ selector: 'app-plain', template: '' })
class PlainComponent {}

let dialogs: Dialogs;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideIonicAngular({ useSetInputAPI: true, animated: false }),
      provideTranslateService({ lang: 'en' }),
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en', { sure: 'Sure?', ZerlinAction: { Ok: 'OK', Cancel: 'No' } });
  dialogs = TestBed.inject(Dialogs);
});

/** Ionic asks for the handlers of a press of the back key, and calls the one of the highest priority. */
const register = (_priority: number, handler: () => void): void => handler();

const shown = <E extends HTMLElement>(selector: string): Promise<E> =>
  vi.waitUntil(() => document.querySelector<E>(selector), 10_000);

it('a component gets its inputs and closes its own modal with the answer, also under another one', async () => {
  const lower = dialogs.modal(PickComponent, { inputs: { colour: 'red' } });
  await shown('#red');
  const upper = dialogs.modal(PickComponent, { inputs: { colour: 'blue' } });
  await shown('#blue');

  (await shown('#red')).click();
  expect(await lower).toBe('red');

  await (await shown('#blue')).closest('ion-modal')!.dismiss(undefined, 'backdrop');
  expect(await upper).toBeUndefined();
});

it.each([
  ['OK', true],
  ['No', false],
  ['the backdrop', false],
])('a question answered by %s gives %s', async (choice, answer) => {
  const asked = dialogs.confirm({ message: 'sure' });
  const alert = (await shown('ion-alert:not(.overlay-hidden) button')).closest('ion-alert')!;
  expect(alert.textContent).toContain('Sure?');

  const button = [...alert.querySelectorAll('button')].find(({ textContent }) => textContent === choice);
  if (button) button.click();
  else await alert.dismiss(undefined, 'backdrop');

  expect(await asked).toBe(answer);
});

describe.each(['modal', 'popover'] as const)('a %s that sends something', (kind) => {
  async function open(closeOn?: Subject<void>) {
    const work = new Subject<boolean>();
    const closed = vi.fn();
    const inputs = { work: () => firstValueFrom(work) };
    void dialogs[kind](SendComponent, { inputs, closeOn, resolveEarly: true }).then(closed);
    const button = await shown('#send');
    const overlay = button.closest<HTMLElement>('ion-modal, ion-popover')!;
    await vi.waitUntil(() => !overlay.matches('.overlay-hidden'));
    button.click();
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
    await new Promise((resolve) => setTimeout(resolve));
    work.error(new Error('refused'));
    await new Promise((resolve) => setTimeout(resolve));
    expect(closed).not.toHaveBeenCalled();

    press(overlay);
    await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce());
  });

  it.each([
    ['with its answer', true, 'sent'],
    ['also without one', false, undefined],
  ])('closes afterwards if its page was left meanwhile, %s', async (_, isSent, answer) => {
    const $left = new Subject<void>();
    const { closed, work } = await open($left);
    $left.next();
    await new Promise((resolve) => setTimeout(resolve));
    expect(closed).not.toHaveBeenCalled();

    work.next(isSent);
    await vi.waitFor(() => expect(closed).toHaveBeenCalledExactlyOnceWith(answer));
  });
});

/** Never called: the type check of `npm run check` is the test. */
export function wrongInputsDoNotCompile(): void {
  // @ts-expect-error -- misspelt
  void dialogs.modal(PickComponent, { inputs: { color: 'red' } });
  // @ts-expect-error -- of another type
  void dialogs.popover(PickComponent, { inputs: { colour: 1 } });
  // @ts-expect-error -- a signal, but no input
  void dialogs.modal(PickComponent, { inputs: { label: 'Take' } });
  // @ts-expect-error -- the component has no inputs
  void dialogs.modal(PlainComponent, { inputs: { colour: 'red' } });
  expectTypeOf(dialogs.modal(PickComponent)).toEqualTypeOf<Promise<string | undefined>>();
}
