import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { of, throwError, type Observable } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { DemoPassportService } from './demo-passport.service';
import { HandleLinkService } from './handle-link.service';

const link = { certificateId: 12, passphrase: 'a/b', method: 'requestOwnership' };

/** Taps the demo button twice. */
async function askForDemo(reply: object, handled: Observable<unknown>) {
  const [navigateForward, alert] = [vi.fn(), vi.fn()];
  const events: string[] = [];
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService(),
      { provide: EventLoggerService, useValue: { logEvent: (name: string) => events.push(name) } },
      { provide: HandleLinkService, useValue: { handleLink: () => handled } },
      { provide: NavController, useValue: { navigateForward } },
      { provide: ToasterService, useValue: { alert } },
    ],
  });
  const demo = TestBed.inject(DemoPassportService);
  const taps = [demo.getDemoPassport(), demo.getDemoPassport()];
  TestBed.inject(HttpTestingController).expectOne('/sandbox/demo/certificate/demo').flush(reply);
  await Promise.all(taps);
  expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  return { navigateForward, alert, events };
}

it.each([
  ['polygon', { ...link, network: 'polygon' }],
  ['mainnet', link],
])('opens one demo passport, on %s', async (network, handled) => {
  const { navigateForward, events } = await askForDemo({ deeplink: 'a link' }, of(handled));

  expect(navigateForward.mock.calls).toEqual([[`/tab/brand-list/product-detail/${network}/12/a%2Fb/requestOwnership`]]);
  expect(events).toEqual(['DemoPassportRequest', 'DemoPassportSuccess']);
});

it.each([
  ['a reply without a link', {}, of(link)],
  ['a link that is refused', { deeplink: 'a link' }, throwError(() => new Error('Scan.notReadable'))],
])('alerts after %s, and logs the failure once the alert is closed', async (_, reply, handled) => {
  const { navigateForward, alert, events } = await askForDemo(reply, handled);

  expect(navigateForward).not.toHaveBeenCalled();
  expect(alert.mock.calls).toMatchObject([[{ message: 'Scan.noDemoPassport' }]]);
  expect(events).toEqual(['DemoPassportRequest']);
  alert.mock.calls[0]![0].buttons[0].handler();
  expect(events.at(-1)).toBe('DemoPassportFail');
});
