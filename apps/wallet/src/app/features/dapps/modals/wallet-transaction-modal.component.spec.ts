import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { stringToHex } from 'viem';
import { expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { otherAddress as to } from '../../../../../test/wallets';
import { CoinGeckoService } from '../signing/coingecko.service';
import { WalletTransactionModalComponent } from './wallet-transaction-modal.component';

async function show(transaction: object, { usd, ...inputs }: { usd?: number; [input: string]: unknown } = {}) {
  const coins = {
    getCoinBySymbol: vi.fn(async () => (usd === undefined ? undefined : { id: 'coin' })),
    getPrices: vi.fn(async () => ({ coin: { usd } })),
  };
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: CoinGeckoService, useValue: coins }],
  });
  const { view, dismiss } = await renderInModal(WalletTransactionModalComponent, {
    payload: { params: [transaction] },
    gasPrice: { fastest: 12.5 },
    symbol: 'POA',
    ...inputs,
  });
  const rows = [...view.querySelectorAll('dl > div')].map((row) => {
    const [label, amounts] = [...row.querySelectorAll('dt, dd')].map((it) => it.textContent.trim());
    return `${label!.split('.').pop()} ${amounts}`;
  });
  return { view, dismiss, rows, approve: view.querySelector<HTMLButtonElement>('[color=primary]')! };
}

const wei = 10n ** 18n;

it.each([
  [
    'the fee at the whole gwei next to the price of the station',
    { to, value: `0x${(wei + 1n).toString(16)}`, gas: 21_000, gasLimit: 1 },
    {},
    ['transaction 1.000000000000000001 POA', 'estimatedFee 0.000273 POA', 'total 1.000273000000000001 POA'],
  ],
  [
    'the fee at the exact price of the app',
    { to, gas: 1 },
    { weiPerGas: 7n },
    ['transaction 0 POA', 'estimatedFee 0.000000000000000007 POA', 'total 0.000000000000000007 POA'],
  ],
  ['no fee without gas', { to, value: 0 }, {}, ['transaction 0 POA']],
  [
    'the fee only in the total when it signs without sending',
    { to, gas: 1_000_000 },
    { signOnly: true },
    ['transaction 0 POA', 'total 0.013 POA'],
  ],
  [
    'dollars',
    { to, value: 2n.toString() + '0'.repeat(18), gas: '0xf4240' },
    { usd: 6.25 },
    ['transaction $12.50 2 POA', 'estimatedFee $0.08 0.013 POA', 'total $12.58 2.013 POA'],
  ],
  ['no dollars at a price of 0', { to }, { usd: 0 }, ['transaction 0 POA']],
])('shows %s', async (_, transaction, inputs, amounts) => {
  expect((await show(transaction, inputs)).rows).toEqual([`to ${to}`, ...amounts]);
});

it('tells that a contract is created', async () => {
  const { rows, view } = await show({ data: '0x6080' });
  expect(rows[0]).toBe('to WalletConnect.transaction.newContract');
  expect(view.querySelector('.data')!.textContent).toBe('0x6080');
});

it.each([
  ['that calls a contract', { to, data: `0x23b872dd${'00'.repeat(96)}` }, true],
  ['with a greeting', { to, data: stringToHex('Thank you') }, false],
  ['that is only a payment', { to, value: 1 }, false],
])('a transaction %s is said to be able to take products, or not', async (_, transaction, isWarned) => {
  const { view } = await show(transaction);
  expect(view.textContent.includes('WalletConnect.transaction.canTake')).toBe(isWarned);
});

it.each([
  ['makes no sense', { to, value: -1, gas: 21_000 }],
  ['has no gas, and so no fee', { to }],
])('can be refused, but not approved, when the transaction %s', async (_, transaction) => {
  const { approve, view, dismiss } = await show(transaction);
  expect(approve.disabled).toBe(true);
  view.querySelector<HTMLButtonElement>('.modal-close')!.click();
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(false, undefined);
});
