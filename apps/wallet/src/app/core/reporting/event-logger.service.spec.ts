import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ReplaySubject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import * as client from './analytics-client';
import { EventLoggerService } from './event-logger.service';
import { ProfileService, type AnalyticsProfile } from './profile.service';

vi.mock('./analytics-client', async (original) => {
  let userId: string | undefined;
  return {
    ...(await original<typeof client>()),
    init: async () => undefined,
    getUserId: () => userId,
    setUserId: (id?: string) => (userId = id),
    identify: vi.fn(),
    track: vi.fn(),
  };
});

vi.mock('../platform/first-screen', () => ({ firstScreenShown: async () => undefined }));

@Component({ template: '' })
class AnyPage {}

const profile = new ReplaySubject<AnalyticsProfile>(1);
const sent = () => vi.mocked(client.track).mock.calls.map(([name, properties]) => [name, properties]);

async function startAt(url: string): Promise<EventLoggerService> {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: AnyPage }]),
      { provide: ProfileService, useValue: { getProfile: () => profile } },
    ],
  });
  await TestBed.inject(Router).navigateByUrl(url);
  return TestBed.inject(EventLoggerService);
}

beforeEach(() => {
  client.setUserId(undefined);
  vi.mocked(client.track).mockClear();
});

it('keeps events until it knows the installation, then sends them in order', async () => {
  const logger = await startAt('/?b=3');
  const { logEvent, logScreen } = logger; // they must work unbound
  await logger.init();
  logEvent('AppStart');
  logScreen('brand-list', { a: 1 });
  expect(sent()).toEqual([]);

  profile.next({ versionCode: 1 } as AnalyticsProfile);

  await vi.waitFor(() => {
    expect(sent()).toEqual([
      ['AppStart', { b: '3' }],
      ['SCREEN_brand-list', { b: '3', a: 1 }],
    ]);
  });
  expect(vi.mocked(client.track).mock.lastCall![2]).toEqual({ app_version: '1' });
});

it('sends the page’s query under the event’s own parameters, and no secret', async () => {
  const logger = await startAt(`/?a=2&b=3&jwt=x.y.z&symKey=${'5e'.repeat(32)}&sessionTopic=7f6e`);
  await logger.init();
  await vi.waitFor(() => expect(client.identify).toHaveBeenCalled());
  await vi.waitFor(() => {
    logger.logEvent('deeplink_native', { a: 1, link: 'https://norelle.example/12,sesame' });
    const masked = { link: 'https://norelle.example/12,***', symKey: '***', sessionTopic: '***' };
    expect(sent()[0]).toEqual(['deeplink_native', { a: 1, b: '3', ...masked }]);
  });
});

it('keeps the user id that the client knows', async () => {
  const logger = await startAt('/');

  await logger.init();
  const first = logger.getUserId();
  expect(first).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);

  await logger.init('from-a-link');
  expect([logger.getUserId(), client.getUserId()]).toEqual(['from-a-link', first]);

  await logger.init();
  expect(logger.getUserId()).toBe(first);
});
