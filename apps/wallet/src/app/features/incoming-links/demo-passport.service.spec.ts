import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { of, throwError, type Observable } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { DemoPassportService } from './demo-passport.service';
import { HandleLinkService } from './handle-link.service';

const link = { certificateId: 12, passphrase: 'a/b', method: 'requestOwnership' };
const offer = (): Response => Response.json({ deeplink: 'a link' });

afterEach(() => vi.unstubAllGlobals());

/** Taps the demo button twice. */
async function askForDemo(reply: () => Response, handled: Observable<unknown>) {
  const fetch = vi.fn(async () => reply());
  vi.stubGlobal('fetch', fetch);
  const [navigateForward, alert] = [vi.fn(), vi.fn()];
  const events: string[] = [];
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideTranslateService(),
      { provide: EventLoggerService, useValue: { logEvent: (name: string) => events.push(name) } },
      { provide: HandleLinkService, useValue: { handleLink: () => handled, untilNext: <T>(request: T) => request } },
      { provide: NavController, useValue: { navigateForward } },
      { provide: ToasterService, useValue: { alert } },
    ],
  });
  const demo = TestBed.inject(DemoPassportService);
  await Promise.all([demo.getDemoPassport(), demo.getDemoPassport()]);
  expect(fetch).toHaveBeenCalledExactlyOnceWith('/sandbox/demo/certificate/demo', expect.anything());
  return { navigateForward, alert, events };
}

it.each([
  ['polygon', { ...link, network: 'polygon' }],
  ['mainnet', link],
])('opens one demo passport, on %s', async (network, handled) => {
  const { navigateForward, events } = await askForDemo(offer, of(handled));

  expect(navigateForward.mock.calls).toEqual([[`/tab/brand-list/product-detail/${network}/12/a%2Fb/requestOwnership`]]);
  expect(events).toEqual(['DemoPassportRequest', 'DemoPassportSuccess']);
});

const noneLeft = 'Scan.noDemoPassport';
const noConnection = 'Generic.checkConnection';
const webPage = '<!DOCTYPE html><title>Log in to the network</title>';
const cutOff = (): never => {
  throw new TypeError('Failed to fetch');
};
const refusedFor = (cause: string) => throwError(() => new Error('Scan.notReadable', { cause }));

it.each<[string, () => Response, string, Observable<unknown>?]>([
  ['a reply without a link', () => Response.json({}), noneLeft],
  ['a refusal', () => Response.json({ error: 'Sold out' }, { status: 404 }), noneLeft],
  ['no reply', cutOff, noConnection],
  ['a server’s failure', () => Response.json({}, { status: 500 }), noConnection],
  ['a web page', () => new Response(webPage), noConnection],
  ['a web page with an error', () => new Response(webPage, { status: 403 }), noConnection],
  ['a link that is refused', offer, noneLeft, refusedFor('Scan.notReadable')],
  ['a link that can’t be checked', offer, noConnection, refusedFor('Scan.notChecked')],
])('after %s it tells why, and logs the failure once that is closed', async (_, reply, message, handled = of(link)) => {
  const { navigateForward, alert, events } = await askForDemo(reply, handled);

  expect(navigateForward).not.toHaveBeenCalled();
  expect(alert.mock.calls).toMatchObject([[{ message }]]);
  expect(events).toEqual(['DemoPassportRequest']);
  alert.mock.calls[0]![0].buttons[0].handler();
  expect(events.at(-1)).toBe('DemoPassportFail');
});
