import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { LaunchLinks, type DeepLinkLaunchData } from '../../core/native/launch-links';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { DUMMY_LINK } from '../dapps/wallet-connect-link';
import { HandleLaunchLinkService } from './handle-launch-link.service';
import { HandleLinkService } from './handle-link.service';

const carried = { '+clicked_branch_link': true, deeplink: 'https://norelle.example/12,a' };
const plain = 'com.zerlin.wallet://item/12';

/** The calls that the service made to its neighbours, in order. */
let asked: string[];
let sessions: Subject<DeepLinkLaunchData>;
let ownLinks: Subject<string>;
const openCertificate = vi.fn<HandleLinkService['openCertificate']>();

beforeEach(() => {
  asked = [];
  sessions = new Subject();
  ownLinks = new Subject();
  const note =
    (operation: string) =>
    (...options: unknown[]): void =>
      void asked.push([operation, ...options.map((option) => JSON.stringify(option))].join(' '));
  openCertificate.mockReset().mockImplementation(async (link) => note('handle')(link));
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ErrorHandler, useValue: { handleError: () => void asked.push('report') } },
      { provide: EventLoggerService, useValue: { init: note('analytics'), logEvent: note('log') } },
      { provide: HandleLinkService, useValue: { openCertificate } },
      { provide: LaunchLinks, useValue: { $session: sessions, $ownLink: ownLinks } },
    ],
  });
  TestBed.inject(HandleLaunchLinkService).init();
});

it.each([
  ['deeplink_branchio', carried.deeplink, () => sessions.next(carried)],
  ['deeplink_native', plain, () => ownLinks.next(plain)],
])('a link is handled at once (%s)', async (event, link, open) => {
  open();
  await vi.dynamicImportSettled();
  expect(asked.slice(-2)).toEqual([`log "${event}" {"link":"${link}"}`, `handle "${link}"`]);
});

it('a link is handled also when it comes in a later session', async () => {
  sessions.next({ '+clicked_branch_link': false });
  expect(asked).toEqual(['analytics ', 'log "appStart"']);
  asked = [];
  sessions.next(carried);
  await vi.dynamicImportSettled();
  expect(asked).toEqual([
    'analytics ',
    'log "deeplink_branchio" {"link":"https://norelle.example/12,a"}',
    'handle "https://norelle.example/12,a"',
  ]);
});

it('a link that the deep-link service did not carry opens after a moment', async () => {
  ownLinks.next(plain);
  await vi.dynamicImportSettled();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const open = vi.fn();
  openCertificate.mock.calls[0]![1]!.subscribe(open);
  vi.advanceTimersByTime(249);
  expect(open).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(open).toHaveBeenCalled();
});

it('the wake-up link does no more than wake the wallet', async () => {
  sessions.next({ '+clicked_branch_link': false, '+non_branch_link': DUMMY_LINK });
  await vi.dynamicImportSettled();
  expect(asked.join()).not.toContain('handle');
});

it.each([
  [new Error('Scan.notReadable'), false],
  [new Error('This is no encrypted text'), true],
])('a failed link is reported if it failed by a fault of the app (%s: %s)', async (refusal, isReported) => {
  openCertificate.mockRejectedValue(refusal);
  sessions.next(carried);
  await vi.dynamicImportSettled();
  expect(asked.at(-1) === 'report').toBe(isReported);
});
