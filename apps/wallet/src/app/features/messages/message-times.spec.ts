import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AppResume } from '../../core/native/app-resume';
import { NavigationService } from '../../core/platform/navigation.service';
import { setDateLocale } from '../../core/helpers/date-locale';
import { TimeSinceMessagePipe } from './list/time-since-message.pipe';
import { ReceptionTimePipe } from './thread/reception-time.pipe';

const now = Date.parse('2023-03-10T12:00:00.000Z');

let currentRoute: Subject<string>;
let $resume: Subject<void>;

beforeEach(() => {
  vi.useFakeTimers({ now, toFake: ['Date'] });
  [currentRoute, $resume] = [new Subject(), new Subject()];
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang: 'en' }),
      { provide: NavigationService, useValue: { currentRoute } },
      { provide: AppResume, useValue: { $resume } },
    ],
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const ageOf = (time: string): string => TestBed.runInInjectionContext(() => new TimeSinceMessagePipe()).transform(time);

const speak = (language: string) => vi.spyOn(navigator, 'language', 'get').mockReturnValue(language);

it.each([
  [-5, 'now'],
  [59.9, 'now'],
  [60, '1m'],
  [3599, '59m'],
  [3600, '1h'],
  [86_399, '23h'],
  [86_400, '3/9'],
])('a message of %s seconds is of age "%s"', (seconds, age) => {
  speak('en-US');

  expect(ageOf(new Date(now - seconds * 1000).toISOString())).toBe(age);
});

it.each([
  ['en-GB', '3/4'],
  ['fr-CA', '4/3'],
  ['en-FR', '3/4'],
  ['de', '4/3'],
])('on a phone in %s the list shows the UTC date as %s', (language, date) => {
  speak(language);

  expect(ageOf('2023-03-04T23:30:00.000Z')).toBe(date);
});

it.each([
  ['en-US', 'at', 'March 5, 2023 at 3:07 PM'],
  ['fr-FR', 'à', '5 mars 2023 à 15:07'],
  ['ja-JP', '', '2023年3月5日 15:07'],
])('a thread in %s shows the local time', async (language, receivedAt, time) => {
  await setDateLocale(language);
  TestBed.inject(TranslateService).setTranslation('en', { Notification: { receivedAt } });
  const pipe = TestBed.runInInjectionContext(() => new ReceptionTimePipe());

  expect(pipe.transform(new Date(2023, 2, 5, 15, 7).toISOString())).toBe(time);
});

it('a young age is in the language of the app', () => {
  TestBed.inject(TranslateService).use('ko-KR');

  expect(ageOf(new Date(now - 300_000).toISOString())).toBe('5분');
});

it('a shown age is right again at each navigation and each resume', async () => {
  @Component({ imports: [TimeSinceMessagePipe], template: `{{ time | timeSinceMessage }}` })
  class RowComponent {
    readonly time = new Date(now).toISOString();
  }
  const row = TestBed.createComponent(RowComponent);
  const shown = async (): Promise<string | null> => {
    await row.whenStable();
    return (row.nativeElement as HTMLElement).textContent;
  };
  expect(await shown()).toBe('now');

  vi.setSystemTime(now + 120_000);
  currentRoute.next('/tab/noti');
  expect(await shown()).toBe('2m');

  vi.setSystemTime(now + 7_200_000);
  $resume.next();
  expect(await shown()).toBe('2h');
});
