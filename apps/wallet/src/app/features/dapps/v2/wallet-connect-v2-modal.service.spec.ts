import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../../test/dialogs';
import { address } from '../../../../../test/wallets';
import { IsAuthGuard, type PinRequest } from '../../unlock/is-auth.guard';
import { WalletErrorModalComponent } from '../modals/wallet-error-modal.component';
import { WalletConnectV2ModalService } from './wallet-connect-v2-modal.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

const asker = { code: 'topic', peer: { name: 'Harbour', url: 'https://harbour.localhost' }, $ended: NEVER };
const readTransaction = vi.fn(async () => ({ to: address, value: 1n, chainId: 1 }) as const);

function setUp() {
  const dialogs = new FakeDialogs();
  const unlock = vi.fn(async (_request: PinRequest): Promise<boolean | undefined> => false);
  const guard = { unlock, isLocked: async () => true, pinPageClosed: async () => undefined };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      dialogs.provider,
      { provide: IsAuthGuard, useValue: guard },
      { provide: WalletConnectV2Utils, useValue: { verifiedSiteOf: async () => undefined } },
    ],
  });
  return { dialogs, unlock, modals: TestBed.inject(WalletConnectV2ModalService) };
}

it.each<[string, (modals: WalletConnectV2ModalService) => Promise<boolean>]>([
  ['a signature', (modals) => modals.askToSign(asker, 'Land ahoy!')],
  ['a signature of typed data', (modals) => modals.askToSign(asker, '{}', { isTypedData: true })],
  ['a sign-in', (modals) => modals.askToSignIn(asker, 'Land ahoy!')],
  ['a signed transaction', (modals) => modals.askForTransaction(asker, readTransaction, { signOnly: true })],
  ['a payment', (modals) => modals.askForTransaction(asker, readTransaction, { signOnly: false })],
])('%s is asked for after the PIN', async (_, ask) => {
  const { dialogs, unlock, modals } = setUp();
  dialogs.close(true);
  expect(await ask(modals)).toBe(false);
  expect(unlock.mock.lastCall![0].purpose).toBe('Pin.appAsks');
  expect([dialogs.modal, readTransaction].flatMap(({ mock }) => mock.calls)).toEqual([]);

  unlock.mockResolvedValueOnce(true);
  expect(await ask(modals)).toBe(true);
  expect(dialogs.modal).toHaveBeenCalledOnce();
  expect(unlock, 'The consent needs no other PIN').toHaveBeenCalledTimes(2);
});

it('whoever has entered the PIN learns that a payment can’t be shown', async () => {
  const { dialogs, unlock, modals } = setUp();
  unlock.mockResolvedValue(true);
  readTransaction.mockRejectedValueOnce(new Error('no price'));
  await expect(modals.askForTransaction(asker, readTransaction, { signOnly: false })).rejects.toThrow('no price');
  await expect.poll(() => dialogs.modal.mock.lastCall?.[0]).toBe(WalletErrorModalComponent);
});

it('whoever has given up the wait for a price is left alone when that fails', async () => {
  const { dialogs, unlock, modals } = setUp();
  unlock.mockResolvedValue(true);
  let fail!: (error: Error) => void;
  readTransaction.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  const asking = modals.askForTransaction(asker, readTransaction, { signOnly: false });
  const loader = TestBed.inject(LoaderService);
  await vi.waitFor(() => expect(loader.isVisible).toBe(true));
  loader.pressBack();
  expect(await asking).toBe(false);

  fail(new Error('no price'));
  await new Promise((resolve) => setTimeout(resolve, 50)); // time for a notice that must not open
  expect(dialogs.modal).not.toHaveBeenCalled();
});

it('nobody learns that a payment can’t be shown once its app has left', async () => {
  const { dialogs, unlock, modals } = setUp();
  unlock.mockResolvedValue(true);
  const $ended = new Subject<void>();
  readTransaction.mockImplementationOnce(async () => {
    $ended.next();
    throw new Error('execution reverted');
  });
  expect(await modals.askForTransaction({ ...asker, $ended }, readTransaction, { signOnly: false })).toBe(false);
  await new Promise((resolve) => setTimeout(resolve, 50)); // time for a notice that must not open
  expect(dialogs.modal).not.toHaveBeenCalled();
});

it('an app gets no token without an end by a sign-in whose message is one, too', async () => {
  const { dialogs, modals } = setUp();
  const domain = `harbour.${btoa('{"sub":"wallet"}')}`;
  await expect(modals.askToSignIn(asker, `${domain} wants you to sign in`)).rejects.toThrow('valid for too long');
  expect(dialogs.modal).not.toHaveBeenCalled();
});
