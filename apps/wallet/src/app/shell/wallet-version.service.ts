import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { AlertButton } from '@ionic/angular';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { defer, firstValueFrom, fromEvent, retry, throwError, type Observable } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../environments/environment';
import { AppVersion } from '../core/native/app-version';
import { BrowserService } from '../core/platform/browser.service';
import { fetchReply } from '../core/platform/requests';

/** An invalid entry counts as missing, so that it does not break the other platform's. */
const PlatformRequirements = v.fallback(
  v.optional(v.looseObject({ version: v.looseObject({ required: v.string(), recommended: v.string() }) })),
  undefined,
);

/** The file in which the maker sets the minimum versions of the app. */
const Requirements = v.looseObject({ ios: PlatformRequirements, android: PlatformRequirements });
export type WalletVersionRequirements = v.InferOutput<typeof Requirements>;

export type VersionVerdict = 'ok' | 'isOlderThanRequired' | 'isOlderThanRecommended';

/** Asks users of an old version to update, and blocks the app if the version is below the required one. */
@Injectable({ providedIn: 'root' })
export class WalletVersionService {
  private readonly appVersion = inject(AppVersion);
  private readonly browser = inject(BrowserService);
  private readonly http = inject(HttpClient);
  private readonly platform = inject(Platform);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  async check(): Promise<VersionVerdict> {
    await this.platform.ready();
    const requirements = await firstValueFrom(this.walletVersionRequirements());
    const version = requirements[this.platform.is('ios') ? 'ios' : 'android']?.version;
    if (!version) throw new Error('The version file has no valid entry for this platform');

    if (await this.isVersionOlderThan(version.required)) {
      this.toaster.alert({
        message: 'VersionApp.olderThanRequired',
        backdropDismiss: false,
        buttons: [this.storeButton()],
      });
      return 'isOlderThanRequired';
    }
    if (await this.isVersionOlderThan(version.recommended)) {
      this.toaster.alert({
        message: 'VersionApp.olderThanrecommended',
        buttons: [this.storeButton(), { ...this.button('VersionApp.later'), role: 'cancel' }],
      });
      return 'isOlderThanRecommended';
    }
    return 'ok';
  }

  /** Waits for a network: the wallet opens without one. */
  walletVersionRequirements(): Observable<WalletVersionRequirements> {
    return defer(() =>
      fetchReply(Requirements, this.http.get(environment.walletVersionUrl, { cache: 'no-cache' })),
    ).pipe(
      retry({ delay: (error) => (navigator.onLine ? throwError(() => error as Error) : fromEvent(window, 'online')) }),
    );
  }

  async isVersionOlderThan(version: string): Promise<boolean> {
    return this.versionCompare((await this.appVersion.installed()).version, version) === 'older';
  }

  /** Compares the first version with the other. A missing part is not a zero: "2.316" is older than "2.316.0". */
  versionCompare(version: string, other: string): 'older' | 'newer' | 'same' | 'notValid' {
    const [parts, others] = [version.split('.'), other.split('.')];
    if (![...parts, ...others].every((part) => /^\d+$/.test(part))) return 'notValid';
    for (const [index, part] of parts.entries()) {
      const difference = Number(part) - Number(others[index] ?? -1);
      if (difference) return difference > 0 ? 'newer' : 'older';
    }
    return others.length > parts.length ? 'older' : 'same';
  }

  /**
   * No role "cancel": Ionic always closes the alert for such a button, and also runs its handler on other dismissals.
   */
  private storeButton(): AlertButton {
    const { appleStore, playStore } = environment.appURL;
    return {
      ...this.button('VersionApp.ok'),
      handler: () => {
        void this.browser.openBrowserSystem(this.platform.is('ios') ? appleStore : playStore);
        return false; // keeps the alert open
      },
    };
  }

  private button(key: string): AlertButton {
    return { text: this.translate.instant(key) as string, cssClass: 'secondary' };
  }
}
