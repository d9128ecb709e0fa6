import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { SendFailure, Zerlin, type ZerlinWallet } from '@zerlin/zerlinjs';
import { UnconfirmedError } from '@zerlin/zerlinjs/unreachable';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { provideZerlin } from '../../../../../test/zerlin';
import { NotiOptionComponent } from './noti-option.component';
import { MessageSenderService } from './message-sender.service';
import { OptInOutModalComponent } from './opt-in-out-modal.component';

let sandbox: Sandbox;
let wallet: ZerlinWallet;
let certificateId: string;

beforeAll(async () => {
  sandbox = await startSandbox();
  wallet = (await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch })).fromRandomMnemonic();
  const brand = await sandbox.brand('testnet');
  certificateId = String((await brand.mint({ owner: wallet.address as `0x${string}` })).id);
});
afterAll(() => sandbox.stop());

const dialogs: [string, Type<unknown>, Record<string, unknown>][] = [
  ['the options', NotiOptionComponent, {}],
  ['the redesigned sheet', OptInOutModalComponent, { data: { title: 'Meridian 36' } }],
];

async function open([, component, inputs]: (typeof dialogs)[number]): Promise<HTMLElement> {
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), provideZerlin({ getWalletInstance: async () => wallet })],
  });
  return (await renderInModal(component, { certificateId, network: 'testnet', ...inputs })).view;
}

it.each([['Halden & Roe'], [''], [{ first: 'Halden' }]])('names a sender whose name is %j', async (name) => {
  const issuer = { identity: { address: '0xBrand', data: { name } } };
  const methods = { getCertificate: async () => ({ issuer, messageSenders: {} }) };
  TestBed.configureTestingModule({
    providers: [
      MessageSenderService,
      provideTranslateService(),
      provideZerlin({ getWalletInstance: async () => ({ methods }) }),
    ],
  });
  const senders = TestBed.inject(MessageSenderService);
  await senders.load('1', 'testnet');
  expect(senders.sender()?.name).toBe(name === 'Halden & Roe' ? name : '0xBrand');
});

it('tells that a change is not confirmed yet once the SDK gives up on it', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const methods = {
    getCertificate: async () => ({ issuer: { identity: { address: '0xBrand' } }, messageSenders: {} }),
    setMessageAuthorizationFor: () => Promise.reject(new SendFailure(new UnconfirmedError())),
  };
  TestBed.configureTestingModule({
    providers: [
      MessageSenderService,
      provideTranslateService(),
      provideZerlin({ getWalletInstance: async () => ({ methods }) }),
    ],
  });
  const toast = vi.spyOn(TestBed.inject(ToasterService), 'toastMessage').mockReturnValue();
  const senders = TestBed.inject(MessageSenderService);
  await senders.load('1', 'testnet');
  await senders.change('1', 'testnet', { checked: false });
  expect(toast).toHaveBeenCalledWith('DeclareMissing.unconfirmed');
});

it.each(dialogs)('%s: a failed read shows an error, and offers another try', async (...dialog) => {
  const { front } = await sandbox.chain('testnet');
  front.fail('*', new Error('down'));
  const view = await open(dialog);

  await vi.waitFor(() => expect(view.textContent).toContain('Generic.checkConnection'), 20_000);
  expect(view.querySelector('ion-toggle')).toBeNull();

  front.heal();
  [...view.querySelectorAll<HTMLElement>('ion-button, button')]
    .find(({ textContent }) => textContent.includes('Generic.tryAgain'))!
    .click();
  await vi.waitFor(() => expect(view.querySelector('ion-toggle:not([disabled])')).not.toBeNull(), 4000);
  expect(view.textContent).not.toContain('Generic.checkConnection');
});

it.each(dialogs)('%s: blocks and unblocks a brand, and resets the toggle when that fails', async (...dialog) => {
  const view = await open(dialog);
  const toggle = await vi.waitFor(() => {
    const toggle = view.querySelector('ion-toggle');
    expect(toggle?.disabled).toBe(false);
    return toggle!;
  }, 4000);
  const isAllowed = async (): Promise<boolean[]> => {
    const { messageSenders } = await wallet.methods.getCertificate(certificateId, '', { messageSenders: true });
    return Object.values(messageSenders!);
  };
  const settled = () => vi.waitFor(() => expect(toggle.disabled).toBe(false), 4000);
  expect(toggle.checked).toBe(true);

  toggle.click();
  await vi.waitFor(async () => expect(await isAllowed()).toEqual([false]), 4000);
  await settled();
  expect(toggle.checked).toBe(false);

  vi.spyOn(console, 'error').mockReturnValue();
  const { front } = await sandbox.chain('testnet');
  front.fail('eth_sendRawTransaction', new Error('out of gas'));
  toggle.click();
  expect(toggle.checked).toBe(true);
  await vi.waitFor(() => expect(toggle.checked).toBe(false), 4000);
  await settled();
  front.heal();

  toggle.click();
  await vi.waitFor(async () => expect(await isAllowed()).toEqual([true]), 4000);
  expect(toggle.checked).toBe(true);
});
