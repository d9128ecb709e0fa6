import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService } from '../account/user.service';
import { AppVersion } from '../native/app-version';
import { ProfileService, type AnalyticsProfile } from './profile.service';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('describes the installation, though a service or the store fails for a moment', async () => {
  const getCertificatesId = vi.fn(async () => [1, 2]).mockRejectedValueOnce(new Error('offline'));
  const methods = { getCertificatesId, getAllMyMessageIds: async () => undefined };
  const cell = <T>(value: T) => ({ get: () => of(value) });
  const launches = new BehaviorSubject(1);
  TestBed.configureTestingModule({
    providers: [
      { provide: AppVersion, useValue: { installed: async () => ({ version: '7.8.9', build: '4711' }) } },
      provideZerlin({
        $address: of('0xAb'),
        getWalletInstance: async () => ({ methods }),
      }),
      {
        provide: UserService,
        useValue: {
          $pinCodeStored: of(),
          hasPinCode: throwError(() => new Error('keystore is busy')),
          hasOnboarded: () => of(true),
          $devToolStorage: cell('true'),
          $backup: cell([{ type: 'icloud', address: 'another', isBackedUp: false }]),
          $numberOfAppLaunch: { get: () => launches },
        },
      },
    ],
  });
  const profiles: AnalyticsProfile[] = [];
  TestBed.inject(ProfileService)
    .getProfile()
    .subscribe((profile) => profiles.push(profile));

  await vi.advanceTimersByTimeAsync(100);
  expect(profiles).toEqual([]);
  await vi.advanceTimersByTimeAsync(30_000);
  launches.next(2);

  expect(profiles.map(({ numberOfAppLaunch }) => numberOfAppLaunch)).toEqual([1, 2]);
  expect(profiles[1]).toMatchObject({
    hasPinCode: false,
    hasOnboarded: true,
    hasDevTool: true,
    backupCloud: true,
    backupManual: false,
    buildNb: '7.8.9',
    versionCode: '4711',
    publicKey: 'b49273ec8e9b702a45ad82104fb5539b3a0292ce6ede8cba453b4dfd5a0f3901',
    numberOfCertificates: 2,
    numberOfMessages: 0,
  });
});
