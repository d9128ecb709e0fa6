import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { otherAddress as to } from '../../../../../test/wallets';
import { CoinGeckoService } from '../signing/coingecko.service';
import { ConnectToWebsiteModalComponent } from './connect-to-website-modal.component';
import { SessionProposalModalComponent } from './session-proposal-modal.component';
import { WalletSignMessageModalComponent } from './wallet-sign-message-modal.component';
import { WalletSwitchChainModalComponent } from './wallet-switch-chain-modal.component';
import { WalletTransactionModalComponent } from './wallet-transaction-modal.component';

it.each<[string, Type<unknown>, Record<string, unknown>]>([
  ['to connect', ConnectToWebsiteModalComponent, {}],
  ['for a session', SessionProposalModalComponent, { canApprove: true }],
  ['for a signature', WalletSignMessageModalComponent, { message: 'Land ahoy!' }],
  ['for another chain', WalletSwitchChainModalComponent, { chainId: 137 }],
  ['for a transaction', WalletTransactionModalComponent, { payload: { params: [{ to, gas: 21_000 }] }, weiPerGas: 1n }],
])(
  'an app that asks %s gets a yes by the black button alone: not by the cross, nor by the back key',
  async (_, modal, inputs) => {
    const coins = { getCoinBySymbol: async () => undefined };
    TestBed.configureTestingModule({
      providers: [provideTranslateService(), { provide: CoinGeckoService, useValue: coins }],
    });
    const { view, dismiss } = await renderInModal(modal, inputs);
    const buttons = [...view.querySelectorAll('button')];
    for (const button of buttons) button.click();
    expect(dismiss.mock.calls).toEqual(buttons.map((button) => [button.matches('[color=primary]'), undefined]));
  },
);
