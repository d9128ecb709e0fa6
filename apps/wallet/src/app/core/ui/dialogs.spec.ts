import { Component, EnvironmentInjector, createEnvironmentInjector, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter, type NavigationBehaviorOptions } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import type { Doubt } from '@zerlinprivate/wallet-shared-components/display';
import { AuthorDoubt, DialogRef, LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { AuthorDoubtComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { beforeEach, expect, expectTypeOf, it, vi } from 'vitest';
import { Dialogs, type OverlayOptions } from './dialogs';
import { pageDialogs } from './page-dialogs';

@Component({ template: '<button [id]="colour()" (click)="dialog.close(colour())">{{ label() }}</button>' })
class PickComponent {
  readonly colour = input.required<string>();
  readonly label = signal('Pick');
  readonly dialog = new DialogRef<string>();
}

@Component({ selector: 'app-plain', template: '' })
class PlainComponent {}

@Component({ imports: [AuthorDoubtComponent], template: '<lib-author-doubt />' })
class FrameComponent {}

let dialogs: Dialogs;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideIonicAngular({ useSetInputAPI: true, animated: false }),
      provideRouter([{ path: '**', component: PlainComponent }]),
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
  ['modal', () => dialogs.modal(PlainComponent)],
  ['question', () => dialogs.confirm({ message: 'sure' })],
])('a %s after a wait appears before the loader has gone', async (_kind, open) => {
  const loader = TestBed.inject(LoaderService);
  await loader.during(() => new Promise((resolve) => setTimeout(resolve, 400)));
  const wasShown = new Promise((resolve) =>
    document.addEventListener('willPresent', () => resolve(loader.isVisible), { capture: true, once: true }),
  );
  const closed = open();

  expect(await wasShown).toBe(true);
  await vi.waitFor(() => expect(loader.isVisible).toBe(false));
  await (await shown<HTMLIonModalElement>('ion-modal, ion-alert')).dismiss();
  await closed;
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

/** A dialog on the watch's page, from which `leave` has led on. */
async function openThenLeave(open: () => Promise<unknown>, leave: () => Promise<unknown>) {
  await TestBed.inject(Router).navigateByUrl('/watch');
  const answer = open();
  const overlay = await shown('ion-alert:not(.overlay-hidden), ion-modal:not(.overlay-hidden)');
  await leave();
  return { answer, overlay };
}

const goTo = (url: string, extras?: NavigationBehaviorOptions) => TestBed.inject(Router).navigateByUrl(url, extras);

it.each<[string, () => Promise<unknown>, unknown]>([
  ['modal', () => dialogs.modal(PlainComponent), undefined],
  ['question', () => dialogs.confirm({ message: 'sure', backdropDismiss: false }), false],
])('a %s closes without an answer when a link opens another page', async (_, open, unanswered) => {
  const { answer } = await openThenLeave(open, () => goTo('/bag'));
  expect(await answer).toBe(unanswered);
});

it('a dialog closes also when its page, opened anew, gives way to the one that had taken its place', async () => {
  await goTo('/watch');
  await goTo('/real-watch', { replaceUrl: true });
  const { answer } = await openThenLeave(
    () => dialogs.modal(PlainComponent),
    () => goTo('/real-watch'),
  );
  expect(await answer).toBeUndefined();
});

it.each<[string, OverlayOptions, () => Promise<unknown>]>([
  ['it waits for an answer on any page', { staysOpen: true }, () => goTo('/bag')],
  ['only the query changes', {}, () => goTo('/watch?step=2')],
  ['the page gets another address', {}, () => goTo('/real-watch', { replaceUrl: true })],
])('a dialog stays open when %s', async (_, options, leave) => {
  const { answer, overlay } = await openThenLeave(() => dialogs.modal(PlainComponent, options), leave);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(overlay.isConnected && !overlay.classList.contains('overlay-hidden')).toBe(true);
  await (overlay as HTMLIonModalElement).dismiss();
  await answer;
});

it('a page’s dialog still opens when the page has a new address, and not once it was left', async () => {
  await goTo('/watch');
  const page = createEnvironmentInjector([pageDialogs], TestBed.inject(EnvironmentInjector));
  const ofWatch = page.get(Dialogs);
  await goTo('/real-watch', { replaceUrl: true });
  const answer = ofWatch.modal(PlainComponent);
  await shown('ion-modal:not(.overlay-hidden)');
  await goTo('/bag');
  await answer;

  expect(await ofWatch.modal(PlainComponent)).toBeUndefined();
  expect(document.querySelector('ion-modal, ion-alert')).toBeNull();
});

it('a dialog tells its page’s doubt about an author, while there is one, or that of another author', async () => {
  const doubt = signal<Doubt | undefined>({ verdict: 'unknown', text: 'Unchecked' });
  const providers = [pageDialogs, { provide: AuthorDoubt, useValue: doubt }];
  const ofPage = createEnvironmentInjector(providers, TestBed.inject(EnvironmentInjector)).get(Dialogs);
  const textOf = async (open: () => Promise<unknown>): Promise<string | undefined> => {
    const closed = open();
    const modal = await shown<HTMLIonModalElement>('ion-modal:not(.overlay-hidden)');
    const text = modal.querySelector('[role="alert"]')?.textContent;
    doubt.set(undefined);
    await vi.waitFor(() => expect(modal.textContent).not.toContain('Unchecked'));
    await modal.dismiss();
    await closed;
    return text;
  };

  expect(await textOf(() => ofPage.modal(FrameComponent))).toBe('Unchecked');
  const forged = () => ({ verdict: 'notGenuine', text: 'Forged' }) as const;
  expect(await textOf(() => ofPage.modal(FrameComponent, { doubt: forged }))).toBe('Forged');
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
