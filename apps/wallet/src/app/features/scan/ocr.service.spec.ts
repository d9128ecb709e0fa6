import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../../../environments/environment';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { OcrService } from './ocr.service';

function scan() {
  const logEvent = vi.fn();
  const toastMessage = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: EventLoggerService, useValue: { logEvent } },
      { provide: ToasterService, useValue: { toastMessage } },
    ],
  });
  const takeSnapshot = vi.fn(async () => new Blob(['photo'], { type: 'image/jpeg' }));
  const results: (string | undefined)[] = [];
  const scanning = TestBed.inject(OcrService)
    .scan({ takeSnapshot })
    .subscribe((result) => results.push(result));
  const uploadsAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time);
    return TestBed.inject(HttpTestingController).match(environment.ocrUrl);
  };
  return { logEvent, results, scanning, toastMessage, uploadsAfter };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('uploads photos until one shows a serial number', async () => {
  const { logEvent, results, uploadsAfter } = scan();

  const [first] = await uploadsAfter(0);
  expect((first!.request.body as FormData).get('file')).toMatchObject({ type: 'image/jpeg' });
  first!.flush({});
  (await uploadsAfter(0))[0]!.flush({ deeplink: 'https://mainnet.localhost/1,a' });

  expect(await uploadsAfter(5000)).toEqual([]);
  expect(results).toEqual([undefined, 'https://mainnet.localhost/1,a']);
  expect(logEvent).toHaveBeenCalledExactlyOnceWith('scan_ocr');
});

it.each([
  ['a failure', {}, 500],
  ['nonsense', { deeplink: 7 }, 200],
])('pauses after %s, and stops when it is left', async (_case, body, status) => {
  const { scanning, uploadsAfter } = scan();

  (await uploadsAfter(0))[0]!.flush(body, { status, statusText: 'Status' });
  expect(await uploadsAfter(999)).toEqual([]);
  const [next] = await uploadsAfter(1);
  scanning.unsubscribe();

  expect(next!.cancelled).toBe(true);
  expect(await uploadsAfter(5000)).toEqual([]);
});

it('tells once in each outage that nobody answers', async () => {
  const { toastMessage, uploadsAfter } = scan();
  const fail = async () => (await uploadsAfter(1000))[0]!.error(new ProgressEvent('error'));

  await fail();
  await fail();
  expect(toastMessage.mock.calls).toEqual([['Generic.checkConnection']]);

  (await uploadsAfter(1000))[0]!.flush({});
  await fail();
  expect(toastMessage).toHaveBeenCalledTimes(2);
});
