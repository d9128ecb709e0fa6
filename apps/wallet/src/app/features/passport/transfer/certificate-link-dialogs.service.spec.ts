import { TestBed } from '@angular/core/testing';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { BehaviorSubject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { SharingService } from '../../../core/platform/sharing.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { SessionService } from '../../unlock/session.service';
import { CertificateLinkDialogs } from './certificate-link-dialogs.service';

it('shows a code again, unless its link was sent or another phrase was imported since', async () => {
  let count = 0;
  const methods = {
    createCertificateRequestOwnershipLink: async () => ({ passphrase: '', link: `https://links.example/${++count}` }),
  };
  const passphrases = { isPassphraseCurrent: async () => true };
  const wallet = { address, configuration: { networkName: 'mainnet' }, methods, passphrases };
  const $address = new BehaviorSubject(address);
  const shareLink = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideZerlin({ $address, getWalletInstance: async () => wallet }),
      { provide: SharingService, useValue: { shareLink } },
      [EventLoggerService, SessionService].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  const dialogs = TestBed.inject(CertificateLinkDialogs);
  const certificate = { certificateId: 12 } as CertificateSummary;
  const open = async () => (await dialogs.linkCreation('transfer', { certificate, network: 'mainnet' })()).link;

  const first = await open();
  expect(await open()).toBe(first);

  dialogs.shareLink('subject', 'message', first);
  expect(shareLink).toHaveBeenCalledExactlyOnceWith('subject', 'message', first);
  const second = await open();
  expect(second).not.toBe(first);

  $address.next(otherAddress);
  expect(await open()).not.toBe(second);
});
