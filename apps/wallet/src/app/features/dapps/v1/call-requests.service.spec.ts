import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../../test/dialogs';
import { address } from '../../../../../test/wallets';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import type { AskingApp } from '../modals/app-modals.service';
import { WalletErrorModalComponent } from '../modals/wallet-error-modal.component';
import { GasStationService } from '../signing/gas-station.service';
import { MaybeSentError } from '../signing/signer';
import { WalletConnectRequestHandlerService } from '../signing/wallet-connect-request-handler.service';
import { CallRequestsService } from './call-requests.service';
import type { Connector } from './connector';

const asker: AskingApp = { code: 'topic', website: 'Harbour', $ended: NEVER, disconnect: async () => undefined };

const guardFor = (knowsPin: boolean) => ({
  unlock: async () => knowsPin,
  isLocked: async () => true,
  pinPageClosed: async () => undefined,
});

it.each([
  ['before its request is carried out', { leavesEarly: true, signed: 0, customMsg: '' }],
  ['before a lost answer', { leavesEarly: false, signed: 1, customMsg: 'WalletConnect.error.maybeSent' }],
])('a user who has agreed learns of the failure when the app leaves %s', async (_, { leavesEarly, ...expected }) => {
  const app = { session: { chainId: 1 }, connected: true, asker, rejectRequest: vi.fn() };
  const dialogs = new FakeDialogs();
  const handleRequest = vi.fn(async () => {
    app.connected = false;
    throw new MaybeSentError('0x01');
  });
  const inTurn = (_chainId: number, carryOut: () => Promise<unknown>): Promise<unknown> => {
    app.connected = !leavesEarly;
    return carryOut();
  };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      dialogs.provider,
      { provide: IsAuthGuard, useValue: guardFor(true) },
      { provide: WalletConnectRequestHandlerService, useValue: { inTurn, handleRequest } },
    ],
  });
  dialogs.close(true);

  const request = { id: 1, method: 'personal_sign', params: ['Land ahoy!', address] };
  await TestBed.inject(CallRequestsService).callRequestHandler(app as unknown as Connector, request);
  await expect.poll(() => dialogs.modal.mock.lastCall?.[0]).toBe(WalletErrorModalComponent);
  expect(dialogs.modal.mock.lastCall![1]).toMatchObject({ inputs: { customMsg: expected.customMsg } });
  expect(handleRequest).toHaveBeenCalledTimes(expected.signed);
});

function connectApp({ knowsPin = true, inTurn = vi.fn() } = {}) {
  const app = { session: { chainId: 1 }, connected: true, asker, rejectRequest: vi.fn() };
  const dialogs = new FakeDialogs();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      dialogs.provider,
      { provide: GasStationService, useValue: { fetchGasStation: async () => ({ fastest: 30 }) } },
      { provide: IsAuthGuard, useValue: guardFor(knowsPin) },
      { provide: WalletConnectRequestHandlerService, useValue: { inTurn } },
    ],
  });
  return { app, dialogs, requests: TestBed.inject(CallRequestsService) };
}

it('an app can’t lock the user out by a flood of questions', async () => {
  const { app, dialogs, requests } = connectApp();

  for (let id = 1; id <= 12; id++) {
    const request = { id, method: 'personal_sign', params: ['Land ahoy!', address] };
    void requests.callRequestHandler(app as unknown as Connector, request);
  }
  await expect
    .poll(() => app.rejectRequest.mock.calls)
    .toEqual([
      [11, expect.stringContaining('too many')],
      [12, expect.stringContaining('too many')],
    ]);
  expect(dialogs.modal).toHaveBeenCalledTimes(10); // no notice on top of them either
});

const transaction = { from: address, to: address, gas: '0x5208' };
it.each([
  ['personal_sign', ['Land ahoy!', address]],
  ['eth_sign', [address, '0x61']],
  ['eth_signTypedData', [address, '{}']],
  ['eth_signTransaction', [transaction]],
  ['eth_sendTransaction', [transaction]],
])('nobody is asked for %s without the PIN', async (method, params) => {
  const inTurn = vi.fn();
  const { app, dialogs, requests } = connectApp({ knowsPin: false, inTurn });
  dialogs.close(true);

  await requests.callRequestHandler(app as unknown as Connector, { id: 1, method, params });
  expect(app.rejectRequest).toHaveBeenCalledExactlyOnceWith(1, 'Rejected by user');
  expect(dialogs.modal).not.toHaveBeenCalled();
  expect(inTurn).not.toHaveBeenCalled();
});

it.each([
  ['asks for a chain that the wallet has no node of', 'wallet_switchEthereumChain', { chainId: '0x5' }],
  ['sends what is no transaction', 'eth_sendTransaction', 'all'],
])('an app that %s again and again causes a few notices', async (_, method, ...params) => {
  const { app, dialogs, requests } = connectApp();
  dialogs.modal.mockResolvedValue(true);
  for (let id = 1; id <= 20; id++) {
    await requests.callRequestHandler(app as unknown as Connector, { id, method, params });
    await new Promise((resolve) => setTimeout(resolve)); // the user reads the notice, and closes it
  }
  expect(app.rejectRequest).toHaveBeenCalledTimes(20);
  expect(dialogs.modal).toHaveBeenCalledTimes(4);
});
