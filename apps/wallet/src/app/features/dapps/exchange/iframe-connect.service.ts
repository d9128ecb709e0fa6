import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IframeConnectHost } from '@zerlin/iframe-connect';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { NavigationService } from '../../../core/platform/navigation.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { SessionService } from '../../unlock/session.service';
import { GasStationService } from '../signing/gas-station.service';

/** A web app that asks again after each closed PIN page would keep the user on its own page. */
const mostClosings = 3;

interface Frame {
  targetWindow: Window;
  /** The only origin that may use the wallet. By default any page in the window may. */
  targetDomain?: string | null;
  enableDebugLogs?: boolean;
}

/** Lends the wallet to a web app in a frame, on the edition's own network. */
@Injectable({ providedIn: 'root' })
export class IframeConnectService {
  private readonly gasStation = inject(GasStationService);
  private readonly guard = inject(IsAuthGuard);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);
  private readonly zerlin = inject(ZerlinService);
  private readonly $isShown = inject(NavigationService).isShown('/tab/exchange');
  private closings = 0;

  /** Call the host's `init` to connect it with the web app. */
  async getHost({ targetWindow, targetDomain = null, enableDebugLogs = false }: Frame): Promise<IframeConnectHost> {
    const wallet = await this.zerlin.waitForWallet(environment.network);
    const { url, getChainId, getGasPrice, getTransactionCount, request, gweiToWei } = wallet.web3;
    const chainId = await getChainId();
    return new IframeConnectHost({
      chain: {
        url: new URL(url, document.baseURI).href, // the web app has another base
        getChainId,
        getGasPrice,
        getTransactionCount,
        // What the web app sends must not get the nonce of the wallet's own next transaction.
        request: (call) =>
          call.method === 'eth_sendRawTransaction'
            ? wallet.walletservice.queueTransaction(() => request(call))
            : request(call),
      },
      signer: this.signerOf(wallet),
      gasPricer: async () => gweiToWei((await this.gasStation.fetchGasStation(chainId)).fastest.toFixed(9)),
      targetWindow,
      targetDomain,
      debug: enableDebugLogs,
    });
  }

  /** Asks for the PIN if somebody else may hold the phone, but not on top of another page. Calls share a PIN page. */
  private readonly unlock = singleFlight(async () => {
    if (!(await this.isLocked()) || this.closings >= mostClosings || !(await firstValueFrom(this.$isShown))) return;
    this.closings = (await this.guard.isAuth()) ? 0 : this.closings + 1;
  });

  /** Asks for the PIN if need be. Call it when the user comes or returns to the page. */
  async welcome(): Promise<void> {
    this.closings = 0;
    await this.unlock();
  }

  private async isLocked(): Promise<boolean> {
    return this.session.mayBeInOtherHands && this.guard.isLocked();
  }

  /** False also while another page is about to open: the PIN may just have been given for that. */
  private async isShown(): Promise<boolean> {
    return !this.router.currentNavigation() && firstValueFrom(this.$isShown);
  }

  private signerOf({ address, privateKey, configuration, walletservice }: ZerlinWallet) {
    /**
     * Refuses a request while the wallet is locked, or while another page hides what the web app does. The PIN that is
     * then asked for only opens the next request: whoever enters it has not seen this one.
     */
    const checkUnlocked = async (): Promise<void> => {
      if (!(await this.isLocked()) && (await this.isShown())) return;
      void this.unlock();
      throw new Error('The wallet is locked');
    };
    return {
      address: privateKey ? address : '', // a wallet whose phrase can't be read has the address zero
      checkUnlocked,
      sign: async (text: string) => {
        await checkUnlocked();
        return walletservice.sign(text);
      },
      signTransaction: async (transaction: Record<string, unknown>) => {
        // The signer would sign for its own chain, whatever the transaction says.
        if (Number(transaction['chainId']) !== configuration.chainId) {
          throw new Error(`This wallet signs for the chain ${configuration.chainId} only`);
        }
        await checkUnlocked();
        return walletservice.signTransaction(transaction);
      },
    };
  }
}
