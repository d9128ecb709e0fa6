import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { formatEther, parseGwei } from 'viem';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { siteLine, siteLogo } from './site';

/** Shows a transaction that a site wants signed or sent, with its costs, and asks for consent. */
@Component({
  selector: 'app-wallet-transaction-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  templateUrl: './wallet-transaction-modal.component.html',
  styleUrl: './wallet-transaction-modal.component.scss',
})
export class WalletTransactionModalComponent {
  readonly logo = input('');
  readonly website = input('');
  readonly isVerified = input(false);
  /** The request as it will be carried out. */
  readonly payload = input.required<{ params: unknown }>();
  /** The gas station's prices, in gwei. */
  readonly gasPrice = input<{ fastest: number }>();
  /** The price that the site itself asks for. It goes before the gas station's. */
  readonly weiPerGas = input<bigint>();
  readonly signOnly = input(false);
  readonly symbol = input('ETH');

  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: siteLogo(this.logo()),
    title: this.signOnly() ? 'WalletConnect.transaction.signTx' : 'WalletConnect.transaction.sendTx',
    subtitle: siteLine(this.website(), this.isVerified()),
  }));

  protected readonly transaction = computed(() => (this.payload().params as Record<string, never>[])[0]!);

  protected readonly rows = computed(() => {
    const { value, gas, gasLimit } = this.transaction();
    const amount = BigInt(value || 0);
    const limit = gas || gasLimit;
    const fee = limit && this.pricePerGas() !== undefined ? BigInt(limit) * this.pricePerGas()! : undefined;
    const rows = [{ label: 'WalletConnect.transaction.transaction', wei: amount }];
    if (fee === undefined) return rows;
    if (!this.signOnly()) rows.push({ label: 'WalletConnect.transaction.estimatedFee', wei: fee });
    return [...rows, { label: 'WalletConnect.transaction.total', wei: amount + fee }];
  });

  private readonly pricePerGas = computed(
    () => this.weiPerGas() ?? parseGwei(String(Math.round(this.gasPrice()?.fastest ?? 0))),
  );

  protected readonly inWholeUnits = formatEther;
}
