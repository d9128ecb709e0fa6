/*
 * Checks that the dialog for destroying a certificate answers with what really became of it. The
 * dialog and the owner's actions run for real on a stub wallet: a tap sends the destruction, and
 * if that fails, the certificate's owner on the chain settles the answer. A test sets both
 * replies, then reads the answer from `dismiss` and the messages from `told`.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { SendFailure } from '@zerlin/zerlinjs';
import { UnconfirmedError } from '@zerlin/zerlinjs/unreachable';
import { confirmationTimeout } from '@zerlinprivate/wallet-shared-components/confirmation';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { address } from '../../../../../test/wallets';
import { burnAddress } from '../../certificates/sending/burn-address';
import { MissingStolenService } from '../missing-stolen.service';
import { OwnerActionsService } from '../owner-actions.service';
import { PassportDetailsService } from '../passport-details.service';
import { PassportService } from '../passport.service';
import { DeletePassportComponent } from './delete-passport.component';

/**
 * Succeeds unless a test says otherwise, as does the owner check below, which by default still
 * finds the certificate with this wallet.
 */
const destroyCertificate = vi.fn(async (_id: number): Promise<unknown> => ({}));
const ownerOf = vi.fn(async () => address);

const wallet = {
  configuration: { networkName: 'norelle' },
  contracts: { smartAssetContract: { methods: { ownerOf: () => ({ call: ownerOf }) } } },
  methods: { destroyCertificate },
};
/**
 * The id is handed over as the string `'12'`, whereas the SDK is expected to be called with the
 * number 12.
 */
const withWallet: PassportService['withWallet'] = async (work) =>
  work(wallet as never, { certificateId: '12', network: 'norelle' });

/** What the user was told. */
let told: string[];

beforeEach(() => {
  told = [];
  vi.clearAllMocks();
  // Clearing the mocks keeps their replies, so an owner set by the test before would otherwise
  // last.
  ownerOf.mockResolvedValue(address);
  vi.spyOn(console, 'warn').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      OwnerActionsService,
      provideTranslateService(),
      { provide: MissingStolenService, useValue: {} },
      { provide: PassportDetailsService, useValue: {} },
      { provide: PassportService, useValue: { withWallet } },
    ],
  });
  // Toasts and alerts end up in one list. Comparing it as a whole also shows that nothing further
  // was said.
  const toaster = TestBed.inject(ToasterService);
  vi.spyOn(toaster, 'toastMessage').mockImplementation((message) => void told.push(message));
  toaster.alert$.subscribe(({ message }) => told.push(String(message)));
});
afterEach(() => void vi.useRealTimers());

/** Opens the dialog and taps one of its buttons, twice. */
async function choose(name: string) {
  // The method is taken off its service and given to the dialog as a plain function, so it has to
  // work without `this`.
  const { deletePassport } = TestBed.inject(OwnerActionsService);
  const { view, dismiss } = await renderInModal(DeletePassportComponent, { destroy: deletePassport });
  const button = [...view.querySelectorAll('ion-button')].find(({ textContent }) => textContent.includes(name))!;
  button.click();
  // The second tap comes while the first is still being handled. It must join that one, not send
  // another destruction.
  if (name === 'DeletePassport.confirm') button.click();
  return dismiss;
}

/**
 * A function, so that the rejection arises when the wallet is called and not while the file loads,
 * where nobody would handle it.
 */
const lost = () => Promise.reject(new Error('lost'));
/** What the SDK answers after some twelve minutes. */
const givenUp = () => Promise.reject(new SendFailure(new UnconfirmedError()));

// The second and third rows fail alike and differ only in the owner: at the burn address the
// certificate is gone and the answer is true, with this wallet it is false and an error shows.
// Cancelling answers undefined, which is not the same as a failed try.
it.each([
  ['a confirmation', 'confirm', async () => ({}), address, true, []],
  ['a confirmation that got lost', 'confirm', lost, burnAddress, true, []],
  ['an error, which is shown', 'confirm', lost, address, false, ['Error.GenericMessage']],
  ['no confirmation for long', 'confirm', givenUp, address, false, ['DeletePassport.unconfirmed']],
  ['no consent', 'cancel', undefined, address, undefined, []],
])(
  'with %s, the dialog answers whether the certificate is destroyed',
  async (_, button, send, owner, answer, texts) => {
    if (send) destroyCertificate.mockImplementationOnce(send);
    ownerOf.mockResolvedValue(owner);
    const dismiss = await choose(`DeletePassport.${button}`);

    await vi.waitFor(() => expect(dismiss).toHaveBeenCalledExactlyOnceWith(answer, undefined));
    expect(destroyCertificate.mock.calls).toEqual(send ? [[12]] : []);
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
    expect(told).toEqual(texts);
  },
);

it('a slow deletion is not called a failure, and another try waits for it', async () => {
  // Only intervals are faked; other timers stay real, so that the dialog can still render.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  let mine!: (receipt: object) => void;
  destroyCertificate.mockReturnValueOnce(new Promise((resolve) => (mine = resolve)));
  const first = await choose('DeletePassport.confirm');
  await vi.advanceTimersByTimeAsync(confirmationTimeout);
  await vi.waitFor(() => expect(first).toHaveBeenCalledExactlyOnceWith(false, undefined));
  expect(told).toEqual(['DeletePassport.unconfirmed']);

  // The first transaction is still open when the user tries again. The second dialog must wait for
  // that one, and its late receipt makes the answer true after a single sending.
  const second = await choose('DeletePassport.confirm');
  mine({});
  await vi.waitFor(() => expect(second).toHaveBeenCalledExactlyOnceWith(true, undefined));
  expect(destroyCertificate).toHaveBeenCalledOnce();
});
