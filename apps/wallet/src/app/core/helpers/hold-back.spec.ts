import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { OverlayControllers } from '../ui/overlay-controllers';
import { followBackButton, holdBack } from './hold-back';

/** What the router would take for a visit. */
const visits = vi.fn();
let closed: string[];
let release: Record<string, () => void>;

const open = (...names: string[]): void => {
  for (const name of names) release[name] = holdBack(() => void closed.push(name));
};
const close = (...names: string[]): void => {
  for (const name of names) release[name]!();
};
const heldEntries = (): unknown => (history.state as { held?: number }).held ?? 0;

let stepsUnderWay = 0;
const go = history.go.bind(history);
history.go = (delta) => (stepsUnderWay++, go(delta));
addEventListener('popstate', () => stepsUnderWay--, { capture: true });
const settled = (): Promise<void> => vi.waitFor(() => expect(stepsUnderWay).toBe(0));
const goBack = (): Promise<void> => (history.go(-1), settled());

beforeAll(async () => {
  history.replaceState({ page: 1 }, '');
  for (const held of [1, 2]) history.pushState({ page: 1, held }, ''); // of the page before its reload
  followBackButton();
  await settled();
  addEventListener('popstate', visits);
});

beforeEach(() => {
  closed = [];
  release = {};
  visits.mockClear();
});

afterEach(() => expect(history.state).toEqual({ page: 1 }));

it.each<[string, () => void, string[]]>([
  ['opened one over the other', () => open('a', 'b', 'c'), ['c', 'b', 'a']],
  ['of which the lower one was closed', () => (open('a', 'b'), close('a')), ['b']],
  ['of which two were closed at once', () => (open('a', 'b', 'c'), close('c', 'a')), ['b']],
  ['opened at the moment when another closed', () => (open('a', 'b'), close('b'), open('c')), ['c', 'a']],
  ['closed at once', () => (open('a'), close('a'), open('b'), close('b', 'b')), []],
])('the back button closes, from the top, layers %s', async (_, use, closing) => {
  use();
  await settled();
  for (const [index] of closing.entries()) {
    expect(heldEntries()).toBe(closing.length - index);
    await goBack();
    expect(closed).toEqual(closing.slice(0, index + 1));
  }
  expect(visits).not.toHaveBeenCalled();
});

it('a page that was opened from a layer stays, and one step back leads to the page before', async () => {
  open('a');
  history.pushState({ page: 2 }, '');
  close('a');
  expect(history.state).toEqual({ page: 2 });

  await goBack();
  expect(visits).toHaveBeenCalledOnce();
});

it('the back button closes a message, but not one that only its button closes', async () => {
  TestBed.configureTestingModule({ providers: [provideIonicAngular({ animated: false })] });
  const { alerts } = TestBed.inject(OverlayControllers);
  const stubborn = await alerts.create({ message: 'Try again', backdropDismiss: false });
  await stubborn.present();
  expect(heldEntries()).toBe(0);
  await stubborn.dismiss();

  const alert = await alerts.create({ message: 'Copied', buttons: ['OK'] });
  await alert.present();
  const closing = alert.onDidDismiss();
  await goBack();
  expect((await closing).role).toBe('backdrop');
});
