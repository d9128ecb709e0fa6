import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, resource } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { formatEther, parseGwei } from 'viem';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { CoinGeckoService } from '../signing/coingecko.service';
import { readTransaction } from '../signing/dapp-transaction';
import { characterPerByte } from './readable-text';
import { RefusalCrossComponent } from './refusal-cross.component';
import { RequestNoticeComponent } from './request-notice.component';
import { RequestTextComponent } from './request-text.component';
import { siteLine, siteLogo } from './site';

/** Shows a transaction that a site wants signed or sent, with its costs, and asks for consent. */
@Component({
  selector: 'app-wallet-transaction-modal',
  imports: [
    ModalHeaderComponent,
    NgTemplateOutlet,
    RefusalCrossComponent,
    RequestNoticeComponent,
    RequestTextComponent,
    TranslatePipe,
  ],
  templateUrl: './wallet-transaction-modal.component.html',
  styleUrl: './wallet-transaction-modal.component.scss',
})
export class WalletTransactionModalComponent {
  readonly logo = input('');
  readonly website = input('');
  /** What the app calls itself. */
  readonly appName = input('');
  readonly isVerified = input(false);
  /** The request as it will be carried out. Without gas, no fee is shown, and nobody can agree. */
  readonly payload = input.required<{ params: readonly unknown[] }>();
  /** The gas station's prices, in gwei. Without `weiPerGas` the fee is shown for the whole gwei next to `fastest`. */
  readonly gasPrice = input<{ fastest: number }>();
  /** The exact price that will be paid. */
  readonly weiPerGas = input<bigint>();
  readonly signOnly = input(false);
  readonly symbol = input('ETH');

  readonly dialog = new DialogRef<boolean>();

  private readonly coins = inject(CoinGeckoService);

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: siteLogo(this.logo()),
    title: this.signOnly() ? 'WalletConnect.transaction.signTx' : 'WalletConnect.transaction.sendTx',
    subtitle: siteLine(this.website(), this.isVerified(), this.appName()),
  }));

  /** Undefined if it can't be read, and so can't be signed. */
  protected readonly transaction = computed(() => {
    try {
      return readTransaction(this.payload().params[0]);
    } catch {
      return undefined;
    }
  });

  /** In wei. Undefined as long as the gas or its price is not known. */
  private readonly fee = computed(() => {
    const gas = this.transaction()?.gas;
    const price = this.weiPerGas() ?? wholeGwei(this.gasPrice()?.fastest);
    return gas === undefined || price === undefined ? undefined : gas * price;
  });

  private readonly price = resource({
    params: () => this.symbol(),
    loader: ({ params: symbol, abortSignal }) => this.dollarsPer(symbol, abortSignal),
  });

  protected readonly value = computed(() => formatEther(this.transaction()?.value ?? 0n));
  protected readonly estimatedFees = computed(() => (this.fee() === undefined ? undefined : formatEther(this.fee()!)));
  /** Includes the fee also where that is not shown. */
  protected readonly total = computed(() => {
    const fee = this.fee();
    return fee === undefined ? undefined : formatEther((this.transaction()?.value ?? 0n) + fee);
  });
  protected readonly valueDollars = computed(() => this.inDollars(this.value()));
  protected readonly estimatedFeesDollars = computed(() => this.inDollars(this.estimatedFees()));
  protected readonly totalDollars = computed(() => this.inDollars(this.total()));

  protected readonly data = computed(() => characterPerByte(this.transaction()?.data ?? '0x'));
  /** The amount can be 0 all the same: a product is given away by a call of its contract. */
  protected readonly isContractCall = computed(() => {
    const { to, data } = this.transaction() ?? {};
    return !!to && data === this.data();
  });

  private inDollars(coins = '0'): string | null {
    const price = this.price.hasValue() ? this.price.value() : undefined;
    return price ? (Number(coins) * price).toFixed(2) : null;
  }

  private async dollarsPer(symbol: string, closed: AbortSignal): Promise<number | undefined> {
    const coin = await this.coins.getCoinBySymbol(symbol, closed);
    return coin && (await this.coins.getPrices([coin.id]))[coin.id]?.['usd'];
  }
}

const wholeGwei = (price?: number): bigint | undefined =>
  price === undefined ? undefined : parseGwei(String(Math.round(price)));
