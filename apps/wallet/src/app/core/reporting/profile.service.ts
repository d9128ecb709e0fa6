import { Injectable, inject } from '@angular/core';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import {
  catchError,
  combineLatest,
  defer,
  first,
  map,
  of,
  retry,
  shareReplay,
  startWith,
  switchMap,
  type Observable,
} from 'rxjs';
import { environment } from '../../../environments/environment';
import { UserService } from '../account/user.service';
import { ZerlinService } from '../account/zerlin.service';
import { AppVersion } from '../native/app-version';

/** The properties of an installation that are attached to analytics and error reports. */
export interface AnalyticsProfile {
  baidu: boolean;
  appType: string;
  network: string;
  name: string;
  production: boolean;
  environment: string;
  hasPinCode: boolean;
  hasOnboarded: boolean;
  hasDevTool: boolean;
  backupCloud: boolean;
  backupManual: boolean;
  buildNb: string;
  versionCode: string | number;
  numberOfAppLaunch: number;
  /** A hash of the wallet's address. */
  publicKey: string;
  numberOfMessages: number;
  numberOfCertificates: number;
}

@Injectable({ providedIn: 'root' })
export class ProfileService {
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);
  private readonly appVersion = inject(AppVersion);

  // Shared by all subscribers of `getProfile`.
  private readonly version = defer(() => this.appVersion.installed()).pipe(shareReplay(1));
  private readonly numberOfMessages = this.count(({ methods }) => methods.getAllMyMessageIds());
  private readonly numberOfCertificates = this.count(({ methods }) => methods.getCertificatesId());

  /** Emits once all parts are known, and again whenever one changes. */
  getProfile(): Observable<AnalyticsProfile> {
    // Wait for the wallet: reading the secure store sooner would load the word list during the first screen.
    return this.zerlin.$address.pipe(
      first(),
      switchMap(() => this.followParts()),
    );
  }

  private followParts(): Observable<AnalyticsProfile> {
    return combineLatest({
      network: this.zerlin.$walletInitialize,
      hasPinCode: this.user.$pinCodeStored.pipe(
        startWith(undefined),
        switchMap(() => orFalse(this.user.hasPinCode)),
      ),
      hasOnboarded: orFalse(this.user.hasOnboarded()),
      hasDevTool: this.user.$devToolStorage.get(),
      backups: this.user.$backup.get(),
      version: this.version,
      numberOfAppLaunch: this.user.$numberOfAppLaunch.get(),
      publicKey: this.zerlin.$address.pipe(switchMap((address) => defer(() => hashOf(address)).pipe(retryLater))),
      numberOfMessages: this.numberOfMessages,
      numberOfCertificates: this.numberOfCertificates,
    }).pipe(
      map(({ backups, version, ...known }) => ({
        baidu: environment.isBaidu,
        appType: environment.appType,
        network: known.network,
        name: environment.name,
        production: environment.production,
        environment: environment.environment,
        hasPinCode: known.hasPinCode,
        hasOnboarded: known.hasOnboarded,
        hasDevTool: String(known.hasDevTool) === 'true', // older versions stored a string
        backupCloud: backups.some(({ type }) => type === 'google' || type === 'icloud'),
        backupManual: backups.some(({ type }) => type === 'manual'),
        buildNb: version.version,
        versionCode: version.build,
        numberOfAppLaunch: known.numberOfAppLaunch,
        publicKey: known.publicKey,
        numberOfMessages: known.numberOfMessages,
        numberOfCertificates: known.numberOfCertificates,
      })),
    );
  }

  private count(list: (wallet: ZerlinWallet) => Promise<readonly unknown[] | undefined>): Observable<number> {
    if (environment.appType === 'web') return of(0);
    return this.zerlin.$walletInitialize.pipe(
      switchMap((network) => defer(async () => list(await this.zerlin.waitForWallet(network))).pipe(retryLater)),
      map((found) => found?.length ?? 0),
      shareReplay({ bufferSize: 1, refCount: true }),
    );
  }
}

/** For a part without which there is no profile, and so no analytics and no error reports. */
const retryLater = <T>(part: Observable<T>): Observable<T> => part.pipe(retry({ delay: 30_000 }));

/** A failed read of the secure store must not end the profile stream. */
const orFalse = (flag: Observable<boolean>): Observable<boolean> => flag.pipe(catchError(() => of(false)));

async function hashOf(address: string): Promise<string> {
  const { sha256 } = await import('@noble/hashes/sha2.js'); // comes with the SDK, after the first screen
  return bytesToHex(sha256(utf8ToBytes(address)));
}
