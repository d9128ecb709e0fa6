import { ErrorHandler, Injectable, Injector, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { concatMap, filter, firstValueFrom } from 'rxjs';
import { singleFlight } from '../../core/helpers/single-flight';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { farewellKey, sessionKey } from './v1/stored-keys';
import type { WalletConnectService } from './v1/wallet-connect.service';
import { parseUri } from './wallet-connect-link';

/** Loading the client and reaching the relay, in ms. The client itself would try for ever. */
const pairingTimeout = 15_000;
/** The relay delivers the request of a fresh code at once. */
const requestTimeout = 6000;
/** Version 1 gives up by itself a little earlier, unless a newer code has taken its place. */
const firstVersionTimeout = 15_000;

/** What the library says to a URI that has expired or was used. */
const advice = 'Please try again with a new connection URI';

/** In ms. If the link with the code has only just started the app, the server's time is not known yet. */
const clockTimeout = 5000;

/** The library goes by the device's clock, and codes hold for five minutes. */
async function isClockWrong(): Promise<boolean> {
  await withTimeout(clockTimeout, serverClock.learned).catch(() => undefined);
  return serverClock.error > 60_000;
}

/** The way in for apps that connect to the wallet, by either version of WalletConnect. */
@Injectable({ providedIn: 'root' })
export class ConnectedApps {
  private readonly errorHandler = inject(ErrorHandler);
  private readonly featureFlips = inject(FeatureFlipService);
  private readonly injector = inject(Injector);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  private isSecondVersionStarted = false;

  /** Resumes the sessions of earlier runs. Those of version 2 wait for its flip. */
  start(): void {
    const report = (error: unknown): void => this.errorHandler.handleError(error);
    const hasToResume = [sessionKey, farewellKey].some((key) => localStorage.getItem(key));
    if (hasToResume) void this.firstVersion().catch(report);
    this.featureFlips
      .$isFeatureFlip('walletConnectV2')
      .pipe(
        filter(Boolean),
        concatMap(() => this.initSecondVersion().catch(report)),
      )
      .subscribe();
  }

  /** Resolves with false if the URI has expired or was used, or its app stays silent. The user knows of it. */
  connect(uri: string): Promise<boolean> {
    return parseUri(uri).version === 1 ? this.connectFirstVersion(uri) : this.connectSecondVersion(uri);
  }

  /** Its first use resumes a stored session. */
  async firstVersion(): Promise<WalletConnectService> {
    const { WalletConnectService } = await import('./v1/wallet-connect.service');
    return this.injector.get(WalletConnectService);
  }

  private async connectFirstVersion(uri: string): Promise<boolean> {
    const service = await this.firstVersion();
    const asked = new Promise<boolean>((resolve) => {
      service.handleLink(uri, ({ shutdownCamera }) => resolve(shutdownCamera));
    });
    return withTimeout(firstVersionTimeout, asked).catch(() => false);
  }

  /** A link can come twice, and its handling starts anew when the user returns. The library refuses a used code. */
  private readonly connectSecondVersion = singleFlight(async (uri: string): Promise<boolean> => {
    const hasAsked = await this.hasAsked(uri).catch(async (error: unknown) => {
      if (!(await isClockWrong())) throw error;
      return false;
    });
    if (hasAsked) return true;
    const reason = (await isClockWrong()) ? 'clockError' : 'handshakeError';
    const text = this.translate.instant(`WalletConnect.${reason}.button`) as string;
    this.toaster.alert({ message: `WalletConnect.${reason}.text`, buttons: [{ text }] });
    return false;
  }, String);

  private async hasAsked(uri: string): Promise<boolean> {
    try {
      const { asked } = await withTimeout(pairingTimeout, this.pair(uri));
      return await withTimeout(requestTimeout, asked).then(
        () => true,
        () => false,
      );
    } catch (error) {
      if (String(error).includes(advice)) return false;
      throw error;
    }
  }

  private async pair(uri: string): Promise<{ asked: Promise<unknown> }> {
    const isOn = await firstValueFrom(this.featureFlips.$isFeatureFlipOnce('walletConnectV2'));
    if (!isOn && !this.isSecondVersionStarted) throw new Error('WalletConnect 2 is switched off');
    await this.initSecondVersion();
    const [{ WalletConnectV2Utils }, { pair }] = await Promise.all([
      import('./v2/wallet-connect-v2-utils.service'),
      import('./v2/pair'),
    ]);
    return pair(await this.injector.get(WalletConnectV2Utils).getClient(), uri);
  }

  private async initSecondVersion(): Promise<void> {
    if (this.isSecondVersionStarted) return;
    const { WalletConnectV2Init } = await import('./v2/wallet-connect-v2-init.service');
    await this.injector.get(WalletConnectV2Init).init();
    this.isSecondVersionStarted = true;
  }
}
