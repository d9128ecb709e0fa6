import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi, type Mock } from 'vitest';
import { AppResume } from '../../../core/native/app-resume';
import { ListRechecks } from './list-rechecks';

let rechecks: ListRechecks;
let $resume: Subject<void>;
let due: Mock;

beforeEach(() => {
  vi.useFakeTimers();
  due = vi.fn();
  $resume = new Subject();
  rechecks = TestBed.configureTestingModule({
    providers: [{ provide: AppResume, useValue: { $resume } }],
  }).inject(ListRechecks);
  rechecks.$due.subscribe(due);
});
afterEach(() => vi.useRealTimers());

/** How many rechecks there were in so many minutes. */
function count(minutes: number): number {
  due.mockClear();
  vi.advanceTimersByTime(minutes * 60_000);
  return due.mock.calls.length;
}

it('reads a few times within ten minutes after news, and never without', () => {
  expect(count(60)).toBe(0);
  rechecks.start();
  expect(count(0.5)).toBe(2);
  expect(count(9.5)).toBe(3);
  expect(count(600)).toBe(0);
});

it('does not read more often for a flood of news', () => {
  for (let poll = 0; poll < 1000; poll++) {
    rechecks.start();
    expect(count(5 / 60)).toBe(0); // each poll with news reads the lists itself
  }
  expect(count(600)).toBe(5);
});

it('reads while the collection is in doubt, less and less often, but not for ever', () => {
  rechecks.setDoubt(true);
  expect([10, 10, 20, 40, 600].map(count)).toEqual([5, 1, 1, 1, 0]);

  rechecks.setDoubt(true); // as in a wallet that was imported meanwhile
  expect(count(10)).toBe(5);
  rechecks.setDoubt(false);
  expect(count(600)).toBe(5); // the messages about what was found can come later
  rechecks.setDoubt(false);
  expect(count(600)).toBe(0);
});

it.each([
  ['returns to the app', () => $resume.next()],
  ['is online again', () => window.dispatchEvent(new Event('online'))],
])('reads soon after the user %s', (_, back) => {
  back();
  expect(count(1 / 60)).toBe(1);
});
