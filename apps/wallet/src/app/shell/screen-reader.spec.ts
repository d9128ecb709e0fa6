import { afterEach, expect, it, vi } from 'vitest';
import { announcePagesToScreenReader } from './screen-reader';

announcePagesToScreenReader(document);

afterEach(() => vi.useRealTimers());

const page = (): HTMLElement => document.querySelector('main')!;

it.for<[string, () => unknown, string]>([
  ['takes the focus', () => undefined, 'Messages'],
  ['leaves it where the user has moved it', () => document.querySelector('a')!.focus(), 'Help'],
  ['leaves a user alone who types', () => document.body.dispatchEvent(new KeyboardEvent('keydown')), 'Notif'],
  ['leaves a user alone who taps', () => document.body.click(), 'Notif'],
  ['leaves a dialog alone that covers the page', () => (page().ariaHidden = 'true'), 'Notif'],
  ['is ignored once the page is left', () => page().dispatchEvent(new Event('ionViewWillLeave')), 'Notif'],
  ['is ignored after ten seconds', () => vi.advanceTimersByTime(10_000), 'Notif'],
])('a heading that comes after its page %s', ([, meanwhile, focused]) => {
  vi.useFakeTimers();
  document.body.innerHTML = '<main></main><button>Notif</button><a href="#">Help</a>';
  document.querySelector('button')!.focus();
  page().dispatchEvent(new Event('ionViewDidEnter'));
  vi.advanceTimersByTime(1000);

  meanwhile();
  page().innerHTML = '<h1>Messages</h1>';
  vi.advanceTimersByTime(1000);

  expect(document.activeElement!.textContent).toBe(focused);
  expect(vi.getTimerCount()).toBe(0);
});
