import { TestBed } from '@angular/core/testing';
import { NEVER } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../../test/dialogs';
import { address } from '../../../../../test/wallets';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { WalletConnectV2ModalService } from './wallet-connect-v2-modal.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

const asker = { code: 'topic', peer: { name: 'Harbour', url: 'https://harbour.localhost' }, $ended: NEVER };
const transaction = { to: address, value: 1n, chainId: 1 } as const;

function setUp() {
  const dialogs = new FakeDialogs();
  const unlock = vi.fn(async () => false);
  TestBed.configureTestingModule({
    providers: [
      dialogs.provider,
      { provide: IsAuthGuard, useValue: { unlock } },
      { provide: WalletConnectV2Utils, useValue: { verifiedSiteOf: async () => undefined } },
    ],
  });
  return { dialogs, unlock, modals: TestBed.inject(WalletConnectV2ModalService) };
}

it.each<[string, (modals: WalletConnectV2ModalService) => Promise<boolean>]>([
  ['a signature', (modals) => modals.askToSign(asker, 'Land ahoy!')],
  ['a signature of typed data', (modals) => modals.askToSign(asker, '{}', { isTypedData: true })],
  ['a sign-in', (modals) => modals.askToSignIn(asker, 'Land ahoy!')],
  ['a signed transaction', (modals) => modals.askForTransaction(asker, transaction, { signOnly: true })],
  ['a payment', (modals) => modals.askForTransaction(asker, transaction, { signOnly: false })],
])('%s takes the PIN after the user’s consent', async (_, ask) => {
  const { dialogs, unlock, modals } = setUp();
  const answer = ask(modals);
  await vi.waitFor(() => expect(dialogs.modal).toHaveBeenCalledOnce(), { timeout: 20_000 });
  expect(unlock).not.toHaveBeenCalled();
  dialogs.close(true);
  expect(await answer).toBe(false);
  unlock.mockResolvedValueOnce(true);
  expect(await ask(modals)).toBe(true);
});

it('an app gets no token without an end by a sign-in whose message is one, too', async () => {
  const { dialogs, modals } = setUp();
  const domain = `harbour.${btoa('{"sub":"wallet"}')}`;
  await expect(modals.askToSignIn(asker, `${domain} wants you to sign in`)).rejects.toThrow('valid for too long');
  expect(dialogs.modal).not.toHaveBeenCalled();
});
