import { provideHttpClient } from '@angular/common/http';
import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap, provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components';
import { ReplaySubject, of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi, type MockInstance } from 'vitest';
import { FakeServer, failure } from '../../../../../test/fake-server';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { OwnerConsent } from '../../unlock/owner-consent';
import { ExportMnemonicHomeComponent } from './export-mnemonic-home.component';

const callback = 'https://partner.localhost/callback';

let server: FakeServer;
let $address: ReplaySubject<string>;
let alert: MockInstance<ToasterService['alert']>;
let page: ComponentFixture<ExportMnemonicHomeComponent>;

/** The user taps "Connect" while the phone is offline and the wallet has not opened yet. */
beforeEach(async () => {
  vi.useFakeTimers();
  server = new FakeServer();
  $address = new ReplaySubject(1);
  const queryParamMap = of(convertToParamMap({ jwt: 'a.b.c', address: '0xa', callback }));
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      server.provider,
      provideRouter([]),
      provideTranslateService(),
      { provide: ActivatedRoute, useValue: { queryParamMap } },
      { provide: UserService, useValue: { getMnemonic: () => of('some words') } },
      { provide: OwnerConsent, useValue: { isOwnersTap: async () => true } },
      provideZerlin({ $address }),
    ],
  });
  alert = vi.spyOn(TestBed.inject(ToasterService), 'alert');
  page = TestBed.createComponent(ExportMnemonicHomeComponent);
  await vi.advanceTimersByTimeAsync(0);
  (page.nativeElement as HTMLElement).querySelector('ion-button')!.click();
});
afterEach(() => void vi.useRealTimers());

it.each([5000, 60_000])('hands nothing over once the user has left, and says nothing: after %i ms', async (time) => {
  page.destroy();
  await vi.advanceTimersByTimeAsync(time);
  $address.next('0xa');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(server.requests).toEqual([]);
  expect(alert).not.toHaveBeenCalled();
});

it('does not let the user wait forever for the wallet', async () => {
  await vi.advanceTimersByTimeAsync(30_000);
  expect(alert).toHaveBeenCalledOnce();
  expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  $address.next('0xa');
  await vi.advanceTimersByTimeAsync(0);
  expect(server.requests).toEqual([]);
});

it('refuses a link for another wallet once, though the user tapped before the wallet had opened', async () => {
  $address.next('0xb');
  await vi.advanceTimersByTimeAsync(60_000);

  expect(alert.mock.calls).toMatchObject([[{ message: 'ExportMnemonics.notRightWallet.description' }]]);
  expect(server.requests).toEqual([]);
});

describe('says that the wallet', () => {
  const [refused, failed, hotspot] = [() => failure(401), () => failure(500), () => failure(403, '<html>')];
  const lost = () => failure(0);
  const silent = () => new Promise(() => undefined);
  const stored = () => ({ address: '0xA' });
  const isCallback = (url: string) => url.startsWith(callback);

  /** `replies` are those of the service, in turn. */
  const connect = async (replies: (() => unknown)[], partnersStatus = 200) => {
    const partnersReply = () => (partnersStatus === 200 ? silent() : failure(partnersStatus));
    server.status = (url) => (isCallback(url) ? partnersStatus : 200);
    server.reply = (url) => (isCallback(url) ? partnersReply() : replies.shift()!());
    $address.next('0xa');
    await vi.advanceTimersByTimeAsync(5000);
    expect(replies).toEqual([]);
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
    return alert.mock.calls.map(([{ message }]) => message);
  };

  it.each([
    ['at once', [stored]],
    ['though the first reply got lost', [lost, stored]],
  ])('is connected %s', async (_, replies) => {
    expect(await connect(replies)).toEqual([]);
    expect(server.urls.filter(isCallback)).toHaveLength(1);
  });

  it.each([
    ['no reply came', [lost, lost]],
    ['the service is silent', [lost, silent]],
    ['the service fails', [failed, failed]],
    ['the service refuses the phrase only when it comes again', [lost, refused]],
    ['a hotspot answered', [hotspot, hotspot]],
    ['the reply is nonsense', [() => 'OK', () => []]],
    ['the service names another wallet', [() => ({ address: '0xb' })]],
  ])('may be connected when %s', async (_, replies) => {
    expect(await connect(replies)).toEqual(['ExportMnemonics.unconfirmed']);
    expect(server.urls.filter(isCallback)).toEqual([]);
  });

  it('is not connected when the service refuses', async () => {
    expect(await connect([refused])).toEqual(['ExportMnemonics.notConnected']);
  });

  it.each([
    ['refuses', 401],
    ['gives no reply', 0],
  ])('is connected when only the partner’s callback %s', async (_, status) => {
    expect(await connect([stored], status)).toEqual(['ExportMnemonics.unannounced']);
  });
});
