import { Component, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { beforeEach, expect, expectTypeOf, it, vi } from 'vitest';
import { Dialogs } from './dialogs';

@Component({ template: '<button [id]="colour()" (click)="dialog.close(colour())">{{ label() }}</button>' })
class PickComponent {
  readonly colour = input.required<string>();
  readonly label = signal('Pick');
  readonly dialog = new DialogRef<string>();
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
