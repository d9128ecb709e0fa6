import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Platform, type AlertButton, type AlertOptions } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { describe, expect, it, vi } from 'vitest';
import { environment } from '../../environments/environment';
import { AppVersion } from '../core/native/app-version';
import { BrowserService } from '../core/platform/browser.service';
import { WalletVersionService, type VersionVerdict } from './wallet-version.service';

const openBrowserSystem = vi.fn();

function setUp(version = '2.316.0', platform = 'ios') {
  openBrowserSystem.mockClear();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService(),
      { provide: AppVersion, useValue: { installed: async () => ({ version, build: '1' }) } },
      { provide: BrowserService, useValue: { openBrowserSystem } },
      { provide: Platform, useValue: { ready: async () => 'dom', is: (name: string) => name === platform } },
    ],
  });
  const alerts: AlertOptions[] = [];
  TestBed.inject(ToasterService).alert$.subscribe((alert) => alerts.push(alert));
  return { service: TestBed.inject(WalletVersionService), alerts };
}

async function answer(file: unknown): Promise<void> {
  await Promise.resolve(); // the service waits for the platform first
  TestBed.inject(HttpTestingController)
    .expectOne(environment.walletVersionUrl)
    .flush(file as object);
}

const requirements = (required: string, recommended: string) => ({ version: { required, recommended } });

describe('The version check', () => {
  it.each([
    ['2.316.0', '2.316.0', 'same'],
    ['2.316', '2.316.0', 'older'],
    ['2.316.0', '2.316', 'newer'],
    ['2.316.0', '2.4.9', 'newer'],
    ['2.4.9', '2.316.0', 'older'],
    ['2.316.0-beta', '2.316.0', 'notValid'],
    ['2.316.0', '', 'notValid'],
  ])('finds that %s against %s is %s', (version, other, result) => {
    expect(setUp().service.versionCompare(version, other)).toBe(result);
  });

  it.each<[VersionVerdict, string, string, string[]]>([
    ['ok', '2.0.0', '2.316.0', []],
    ['isOlderThanRecommended', '2.316.0', '2.317.0', ['VersionApp.ok', 'VersionApp.later']],
    ['isOlderThanRequired', '3.0.0', '3.0.0', ['VersionApp.ok']],
    ['ok', 'soon', 'later', []],
  ])('says %s when %s is required and %s recommended', async (verdict, required, recommended, buttons) => {
    const { service, alerts } = setUp();

    const checked = service.check();
    await answer({ ios: requirements(required, recommended), android: requirements('9.0', '9.0') });

    expect(await checked).toBe(verdict);
    expect(alerts.flatMap((alert) => alert.buttons).map((button) => (button as AlertButton).text)).toEqual(buttons);
    if (verdict === 'isOlderThanRequired') expect(alerts[0]!.backdropDismiss).toBe(false);
  });

  it('waits until the phone is online', async () => {
    const { service } = setUp();
    const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);

    const checked = service.check();
    await Promise.resolve();
    TestBed.inject(HttpTestingController).expectOne(environment.walletVersionUrl).error(new ProgressEvent('offline'));
    await new Promise((resolve) => setTimeout(resolve));
    onLine.mockRestore();
    window.dispatchEvent(new Event('online'));
    await answer({ ios: requirements('2.0.0', '2.0.0') });

    expect(await checked).toBe('ok');
  });

  it('leads to the store of the phone, and stays', async () => {
    const { service, alerts } = setUp('1.0', 'android');

    const checked = service.check();
    await answer({ android: requirements('2.0', '2.0') });
    await checked;

    expect((alerts[0]!.buttons![0] as AlertButton).handler!(undefined)).toBe(false);
    expect(openBrowserSystem).toHaveBeenCalledWith(environment.appURL.playStore);
  });

  it('fails on a file without this phone, and says nothing', async () => {
    const { service, alerts } = setUp();

    const checked = service.check();
    await Promise.all([answer({ android: requirements('9.0', '9.0') }), expect(checked).rejects.toThrow()]);

    expect(alerts).toEqual([]);
  });
});
