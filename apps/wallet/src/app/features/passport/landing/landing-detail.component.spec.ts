import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { of } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { readOf } from '../../../../../test/passport';
import { environment } from '../../../../environments/environment';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { PassportDetailsService } from '../passport-details.service';
import { PassportService } from '../passport.service';
import { LandingDetailComponent } from './landing-detail.component';

const { appType } = environment;

afterEach(() => {
  environment.appType = appType;
  vi.unstubAllGlobals();
});

interface Setting {
  appType?: 'app' | 'web';
  network?: Network;
  method?: string;
  isFlipOn?: boolean;
  displayDownloadButton?: boolean;
  isFullscreen?: boolean;
}

/** The texts of the footer's buttons on a phone, or "no footer". */
async function footerOf({ network = 'polygon', isFlipOn = true, ...setting }: Setting): Promise<string[] | string> {
  environment.appType = setting.appType ?? 'web';
  vi.stubGlobal('matchMedia', () => Object.assign(new EventTarget(), { matches: false }));
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: EventLoggerService, useValue: {} },
      { provide: FeatureFlipService, useValue: { $isFeatureFlipOnce: () => of(isFlipOn) } },
      { provide: PassportDetailsService, useValue: {} },
      { provide: PassportService, useValue: { target: { certificateId: '12', network, method: setting.method } } },
    ],
  });
  const landing = TestBed.createComponent(LandingDetailComponent);
  landing.componentRef.setInput('certificate', readOf());
  landing.componentRef.setInput('displayDownloadButton', setting.displayDownloadButton ?? true);
  landing.componentRef.setInput('isFullscreen', !!setting.isFullscreen);
  await landing.whenStable();
  const footer = (landing.nativeElement as HTMLElement).querySelector('footer');
  if (!footer) return 'no footer';
  await vi.waitFor(() => expect(footer.querySelector('ion-button')).not.toBeNull());
  return [...footer.querySelectorAll('ion-button')].map(({ textContent }) => textContent.trim());
}

const app = 'CertificateInfos.nftClaimButton';

it.each<[string, Setting, string[] | string]>([
  [
    'leads to the app, or another wallet where the contracts relay claims',
    {},
    [app, 'CertificateInfos.nonZerlinWallet'],
  ],
  ['leads to the app only on mainnet', { network: 'mainnet' }, [app]],
  ['leads to the app only on testnet', { network: 'testnet' }, [app]],
  ['promises no claim from a proof', { method: 'proof' }, ['CertificateInfos.GetApp']],
  ['leads to the app only while the flip is off', { isFlipOn: false }, [app]],
  ['makes room for a picture on the full screen', { isFullscreen: true }, 'no footer'],
  ['leaves it to a layout that has a button of its own', { displayDownloadButton: false }, 'no footer'],
  ['is missing in the phone app', { appType: 'app' }, 'no footer'],
])('the footer %s', async (_, setting, offer) => {
  expect(await footerOf(setting)).toEqual(offer);
});
